#include <gtest/gtest.h>

#include "FullSearch.h"
#include "TableSetup.h"
#include "pool/PoolRandom.h"

using namespace pool;

namespace {

// Two tables get the same shots, one after the other from whatever position the last one left. One searches for the next
// contact the quick way, the other the long way.
template <class Rule>
void CompareShots(int matches, int shotsPerMatch, uint64_t seed) {
  PoolRandom chance(seed);
  for (int m = 0; m < matches; m++) {
    Match<Rule> quick, full;
    for (size_t i = 0; i < quick.table.balls.size(); i++) full.table.balls[i].Update(quick.table.balls[i]);
    for (int shot = 0; shot < shotsPerMatch && quick.table.roundstate.state != PoolRule::STATE_END; shot++) {
      const float strength = chance.Between(100, 14000), angle = chance.Between(0, 360);
      const float px = chance.Between(-1, 1), py = chance.Between(-1, 1);
      full.table.click(strength, px, py, angle);
      quick.table.click(strength, px, py, angle);
      FullSearch search(full.table);
      int step = 0;
      while (full.table.roundstate.state == PoolRule::STATE_RUNNING) {
        search.Step();
        quick.table.tick(PoolTable::fixedTimeSpan);
        ASSERT_EQ(Bits(quick.table), Bits(full.table))
            << "match " << m << ", shot " << shot << ", step " << step << ", strength " << strength << ", angle " << angle;
        step++;
      }
      // A rack after an illegal break is drawn by chance.
      for (size_t i = 0; i < quick.table.balls.size(); i++) full.table.balls[i].Update(quick.table.balls[i]);
    }
  }
}

}  // namespace

TEST(Exactness, QuickSearchGivesTheBitsOfTheFullOne) {
  CompareShots<EightBallVsRule>(12, 12, 1);
  CompareShots<NineBallVsRule>(12, 12, 2);
}
