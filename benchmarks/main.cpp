/*
 * Measures what the command line asks for and prints a line for each result. The words given there
 * choose by name; without any, everything runs. The benchmarks of the library come first and
 * report through Lines, then the functions that AddFigure has collected are called one by one.
 * Both ways end in Print or Fail, whose counters decide the exit status: 0 only if something was
 * printed and nothing failed.
 */
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <exception>
#include <ostream>
#include <string>
#include <vector>

#include "benchmarks/figures.h"

namespace {

// FIGURE calls AddFigure while the static variables of other files are initialised, in an order
// that C++ leaves open between files. A static inside a function exists from the first call on,
// whichever file comes first.
std::vector<Figure>& Figures() {
  static std::vector<Figure> figures;
  return figures;
}

int printed = 0;
int failed = 0;

void Print(const std::string& name, double value, const char* unit) {
  std::printf("%s %.4g %s\n", name.c_str(), value, unit);
  // Shows each line at once even when the output goes to a pipe, as the next figure may take
  // seconds.
  std::fflush(stdout);
  printed++;
}

void Fail(const std::string& name, const std::string& reason) {
  std::fprintf(stderr, "%s: %s\n", name.c_str(), reason.c_str());
  failed++;
}

// Empty: it was measured. Newer versions of the library have another name for it.
template <class Run>
const std::string& FaultOf(const Run& run) {
  if constexpr (requires { run.skip_message; }) {
    return run.skip_message;
  } else {
    return run.error_message;
  }
}

class Lines : public benchmark::BenchmarkReporter {
 public:
  // With false the library would run no benchmark at all.
  bool ReportContext(const Context&) override { return true; }

  void ReportRuns(const std::vector<Run>& runs) override {
    for (const Run& run : runs) {
      const std::string name = run.run_name.function_name;
      if (const std::string& fault = FaultOf(run); !fault.empty()) {
        Fail(name, fault);
      } else if (run.run_type == Run::RT_Aggregate && run.aggregate_name == "median") {
        Print(name, run.GetAdjustedRealTime(), benchmark::GetTimeUnitString(run.time_unit));
      }
    }
  }
};

// A regular expression for all names that contain one of the words.
std::string Filter(const std::vector<std::string>& words) {
  // "map" and "path" give "map|path"; no words give ".", which fits every name.
  std::string filter;
  for (const std::string& word : words) filter += (filter.empty() ? "" : "|") + word;
  return filter.empty() ? "." : filter;
}

}  // namespace

// The result only lets FIGURE make the call as the initialiser of a static variable.
bool AddFigure(const Figure& figure) {
  Figures().push_back(figure);
  return true;
}

double MillisecondsOf(const std::function<void()>& work) {
  const auto begin = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - begin)
      .count();
}

double Median(std::vector<double> values) {
  std::ranges::sort(values);
  // With an even count this is the upper of the middle two: 3 for 1, 2, 3, 4. An empty list makes
  // at() throw.
  return values.at(values.size() / 2);
}

double Ratio(const std::function<void()>& one, const std::function<void()>& other) {
  // In milliseconds, and larger than any run should take. Best times of 6 and 2 give a ratio of 3.
  double best = 1e9, otherBest = 1e9;
  for (int i = 0; i < 30; ++i) {
    best = std::min(best, MillisecondsOf(one));
    otherBest = std::min(otherBest, MillisecondsOf(other));
  }
  return best / otherBest;
}

int main(int count, char** arguments) {
  const std::vector<std::string> words(arguments + 1, arguments + count);

  // The median of five runs: one disturbed run doesn't count.
  char program[] = "bench", repetitions[] = "--benchmark_repetitions=5",
       time[] = "--benchmark_min_time=0.1";
  // The library gets these options instead of the program's own arguments, which are words to
  // search for. It may change the array, hence no constants.
  char* options[] = {program, repetitions, time, nullptr};
  int optionCount = 3;
  benchmark::Initialize(&optionCount, options);
  Lines lines;
  std::ostream nowhere(nullptr);  // takes the complaint that no time has such a name: a figure may
  lines.SetErrorStream(&nowhere);
  benchmark::RunSpecifiedBenchmarks(&lines, Filter(words));

  for (const Figure& figure : Figures()) {
    const std::string name = figure.name;
    if (!words.empty() && std::none_of(words.begin(), words.end(), [&](const std::string& word) {
          return name.find(word) != std::string::npos;
        })) {
      continue;
    }
    // A figure that throws is counted as failed, and the rest are still measured.
    try {
      Print(name, figure.measure(), figure.unit);
    } catch (const std::exception& fault) {
      Fail(name, fault.what());
    }
  }
  if (printed + failed == 0) std::fprintf(stderr, "No figure has such a name.\n");
  return printed == 0 || failed != 0;
}
