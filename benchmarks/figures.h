// The figures that ./bench prints, one a line: name, value, unit. A room adds its own in a file of
// this folder.
//
// A time is a Google Benchmark under the figure's name:
//
//   void Layout(benchmark::State& state) {
//     Label label = LongLabel();
//     for (auto _ : state) label.Relayout();
//   }
//   BENCHMARK(Layout)->Name("layout_1000")->Unit(benchmark::kMillisecond);
//
// Anything else is measured by a function:
//
//   FIGURE(idle_cpu, "%") { return ShareOfOneCore(); }
#pragma once

#include <benchmark/benchmark.h>

#include <functional>
#include <vector>

struct Figure {
  const char* name;
  const char* unit;
  double (*measure)();  // throws when it can't be measured
};

bool AddFigure(const Figure& figure);

#define FIGURE(name, unit)                                                                    \
  static double Measure_##name();                                                             \
  [[maybe_unused]] static const bool added_##name = AddFigure({#name, unit, Measure_##name}); \
  static double Measure_##name()

double MillisecondsOf(const std::function<void()>& work);
double Median(std::vector<double> values);

// How much longer one thing takes than another. The best of many runs by turns, so that both meet
// the same machine.
double Ratio(const std::function<void()>& one, const std::function<void()>& other);
