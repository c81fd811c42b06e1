#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>

#include "ComputerMatch.h"
#include "pool/EightBallVsRule.h"
#include "pool/PoolRandom.h"
#include "pool/PoolTable.h"

// Measures how long the game waits for the pool engine. The player never notices it if a break takes less
// than 0.5 ms, an average shot less than 0.2 ms, and the computer's longest decision less than 4 ms.

using namespace pool;

namespace {

/// Lets the other player continue when the rules say so.
struct TurnListener : RuleListener {
  PoolTable& table;
  explicit TurnListener(PoolTable& t) : table(t) {}
  void SwitchPlayer() override { table.roundstate.SwitchPlayer(); }
};

struct Bench {
  EightBallVsRule rule;
  PoolTable table;
  TurnListener listener{table};

  Bench() {
    rule.random = PoolRandom(1);
    rule.SetListener(&listener);
    table.setRule(&rule);
    table.reset();
  }
};

void Break(benchmark::State& state) {
  Bench b;
  PoolRandom random(2);
  for (auto _ : state) {
    state.PauseTiming();
    b.table.reset();
    state.ResumeTiming();
    benchmark::DoNotOptimize(b.table.clickAndGetResult(12000, 0, 0, random.Between(-1, 1)));
  }
}
BENCHMARK(Break)->Unit(benchmark::kMicrosecond);

// Shots as in a match: from the position after the previous shot, with any strength and a little spin.
void Shot(benchmark::State& state) {
  Bench b;
  PoolRandom random(3);
  for (auto _ : state) {
    if (b.table.roundstate.state == PoolRule::STATE_END || b.table.getAvailableBallCount() < 5) {
      state.PauseTiming();
      b.table.reset();
      b.table.clickAndGetResult(12000, 0, 0, 0);
      state.ResumeTiming();
    }
    b.table.clickAndGetResult(random.Between(500, 9000), 0, random.Between(-0.5f, 0.5f),
                              random.Between(0, 360));
  }
  state.counters["shots/s"] =
      benchmark::Counter(static_cast<double>(state.iterations()), benchmark::Counter::kIsRate);
}
BENCHMARK(Shot)->Unit(benchmark::kMicrosecond);

// The longest decision of the computer in whole matches at the best level, at which it examines the most
// shots. The longest time counts, because the computer decides within a single frame.
template <class Match>
void Thought(benchmark::State& state) {
  const bool inHand = state.range(0);
  for (auto _ : state) {
    double longest = 0, sum = 0;
    int thoughts = 0;
    for (int seed = 0; seed < 40; seed++) {
      Match match(seed, 4, 4);
      while (!match.IsOver()) {
        match.state.isFreeBall |= inHand;
        // Takes the fastest of three runs, because other programs slow down some of them.
        double best = 1;
        for (int run = 0; run < 3; run++) {
          const auto start = std::chrono::steady_clock::now();
          match.Think();
          best =
              std::min(best, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
        }
        longest = std::max(longest, best);
        sum += best;
        thoughts++;
        match.PlayTurn();
      }
    }
    state.SetIterationTime(longest);
    state.counters["mean_us"] = sum / thoughts * 1e6;
    state.counters["thoughts"] = thoughts;
  }
}
BENCHMARK(Thought<EightBallMatch>)
    ->ArgName("in_hand")
    ->Arg(0)
    ->Arg(1)
    ->UseManualTime()
    ->Iterations(1)
    ->Unit(benchmark::kMillisecond);
BENCHMARK(Thought<NineBallMatch>)
    ->ArgName("in_hand")
    ->Arg(0)
    ->Arg(1)
    ->UseManualTime()
    ->Iterations(1)
    ->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
