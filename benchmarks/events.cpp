/*
 * Times one event sent to a hundred listeners on the same bus, with the listeners and the
 * arguments made before the timed loop, so that only the sending counts.
 */
#include <vector>

#include "benchmarks/figures.h"
#include "framework/core/event_bus.h"

namespace {

class Listener : public Object {
 public:
  void Hear(const Args& args) { heard += args.size(); }
  size_t heard = 0;
};

void EmitToHundred(benchmark::State& state) {
  EventBus bus;
  std::vector<Ref<Listener>> listeners;
  for (int i = 0; i < 100; ++i) {
    listeners.push_back(Make<Listener>());
    bus.OnEvent("next_round", {listeners.back(), &Listener::Hear});
  }
  const Args args{1, "text"};
  for (auto _ : state) bus.EmitEvent("next_round", args);
}
BENCHMARK(EmitToHundred)->Name("emit_100");

}  // namespace
