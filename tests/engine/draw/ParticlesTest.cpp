/*
 * Steps the loop and counts the flying particles of an emitter and of a second one on a child
 * node, which starts later and repeats. Only the parent is told to play and stop, so the child's
 * changes show that these calls are passed on.
 */
#include "engine/ui/Particles.h"

#include "engine/base/Loop.h"
#include "engine/draw/DrawingStage.h"

class Sparks : public DrawingStage {
 protected:
  /// Adds an emitter that starts with 10 particles and adds 20 per second, for half a second. Each particle
  /// flies for one second.
  Particles& addEmitter(Node& parent) {
    Particles& particles = put<Particles>(parent, {0, 0}, {0, 0});
    particles.duration = 0.5f;
    particles.burst = 10;
    particles.rate = 20;
    particles.life = 1;
    return particles;
  }
  static void stepSeconds(float seconds) {
    // The cast cuts off decimals, so adding 0.5 rounds to the nearest step.
    for (int i = 0; i < int(seconds * 60 + 0.5f); ++i) loop().step();
  }
};

TEST_F(Sparks, ChildEmittersPlayAndStopWithTheirParent) {
  Node& ui = interface("MUI");
  Particles& parent = addEmitter(ui);
  Particles& child = addEmitter(parent.node());
  child.delay = 0.25f;
  child.loop = true;
  parent.play();
  stepSeconds(0.2f);
  EXPECT_GE(parent.flyingCount(), 13u) << "10 at the start, and up to 4 in 0.2 s";
  EXPECT_EQ(child.flyingCount(), 0u);
  stepSeconds(0.2f);
  EXPECT_GE(child.flyingCount(), 12u) << "10 at the start, and up to 3 in the 0.15 s after the delay";
  // At 1.9 s, the parent's last particles are gone: they start by 0.5 s and fly for 1 s.
  stepSeconds(1.5f);
  EXPECT_FALSE(parent.playing());
  EXPECT_EQ(parent.flyingCount(), 0u);
  EXPECT_TRUE(child.playing()) << "the child repeats its emission";
  parent.stop();
  EXPECT_GT(child.flyingCount(), 0u) << "flying particles must finish";
  stepSeconds(1.1f);
  EXPECT_EQ(child.flyingCount(), 0u);
  parent.play();
  stepSeconds(0.1f);
  parent.node().setActive(false);
  EXPECT_EQ(parent.flyingCount(), 0u) << "particles of a hidden node must disappear";
}
