// Reading the shipped tables at the start, and looking up rows ever after.
#include "benchmarks/figures.h"
#include "framework/data/config_system.h"

namespace {

Ref<ConfigSystem> LoadedTables() {
  const Ref<ConfigSystem> tables = Make<ConfigSystem>();
  engine::TaskOwner owner;
  // The owner is gone when this function returns, so the reading has to be finished within this
  // call; the benchmark of the tables checks that with Prepared().
  owner.StartTask(tables->Prepare());
  return tables;
}

void Tables(benchmark::State& state) {
  for (auto _ : state) {
    if (!LoadedTables()->Prepared()) state.SkipWithError("the tables cannot be read");
  }
}
BENCHMARK(Tables)->Name("tables")->Unit(benchmark::kMillisecond);

void RowLookup(benchmark::State& state) {
  const Ref<ConfigSystem> tables = LoadedTables();
  int id = 3000;
  for (auto _ : state) {
    // Asks for 3007 and 3003 by turns, so no lookup repeats the one before it. The 3000 at the
    // start is never looked up.
    id = id == 3007 ? 3003 : 3007;
    benchmark::DoNotOptimize(tables->GetJson("lang", id));
  }
}
BENCHMARK(RowLookup)->Name("row_lookup");

}  // namespace
