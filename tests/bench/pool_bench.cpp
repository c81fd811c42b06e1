#include <benchmark/benchmark.h>

#include "pool/EightBallVsRule.h"
#include "pool/PoolRandom.h"
#include "pool/PoolTable.h"

// How long a player waits for the pool engine. Nobody should ever notice: a break in under 0.5 ms, an average
// shot in under 0.2 ms, the computer's longest thought in under 4 ms.

using namespace pool;

namespace {

struct Turns : RuleListener {
  PoolTable& table;
  explicit Turns(PoolTable& t) : table(t) {}
  void SwitchPlayer() override { table.roundstate.SwitchPlayer(); }
};

struct Bench {
  EightBallVsRule rule;
  PoolTable table;
  Turns turns{table};

  Bench() {
    rule.random = PoolRandom(1);
    rule.SetListener(&turns);
    table.setRule(&rule);
    table.reset();
  }
};

void Break(benchmark::State& state) {
  Bench b;
  PoolRandom chance(2);
  for (auto _ : state) {
    state.PauseTiming();
    b.table.reset();
    state.ResumeTiming();
    benchmark::DoNotOptimize(b.table.clickAndGetResult(12000, 0, 0, chance.Between(-1, 1)));
  }
}
BENCHMARK(Break)->Unit(benchmark::kMicrosecond);

// Shots as matches have them: from wherever the last one left the balls, at every strength, with a little
// spin.
void Shot(benchmark::State& state) {
  Bench b;
  PoolRandom chance(3);
  for (auto _ : state) {
    if (b.table.roundstate.state == PoolRule::STATE_END || b.table.getAvailableBallCount() < 5) {
      state.PauseTiming();
      b.table.reset();
      b.table.clickAndGetResult(12000, 0, 0, 0);
      state.ResumeTiming();
    }
    b.table.clickAndGetResult(chance.Between(500, 9000), 0, chance.Between(-0.5f, 0.5f),
                              chance.Between(0, 360));
  }
  state.counters["shots/s"] =
      benchmark::Counter(static_cast<double>(state.iterations()), benchmark::Counter::kIsRate);
}
BENCHMARK(Shot)->Unit(benchmark::kMicrosecond);

}  // namespace

BENCHMARK_MAIN();
