/*
 * Tests the simulated couple by the lines it logs, and the message dispatcher by an entity that
 * records the numbers it receives. Both tests move the simulation on by calling world.Update().
 * The delivery test also steps the stage first, because a delayed message needs time to pass
 * before an update can deliver it.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/base/Log.h"
#include "engine/play/Stage.h"
#include "workbench/world/ManAndWomen.h"

namespace {

class World : public testing::Test {
 protected:
  void SetUp() override {
    // The sink captures this, so TearDown must replace it before the fixture and its lines are
    // destroyed.
    setLogSink([this](LogLevel, std::string_view, std::string_view text) { lines.emplace_back(text); });
  }
  void TearDown() override { setLogSink({}); }
  std::vector<std::string> lines;
  Stage stage;
};

TEST_F(World, TheCoupleRepeatsItsDayThreeTimes) {
  BaseWorld world;
  Man man(world);
  Women women(world);
  world.entityManager.registerEntity(man);
  world.entityManager.registerEntity(women);

  for (int i = 0; i < 200; ++i) world.Update();
  EXPECT_TRUE(lines.empty()) << "the man must still be at work";
  const std::vector<std::string> day = {"man----EndWork",
                                        "send message to women----GoHome",
                                        "women end rest",
                                        "women start boilWater",
                                        "women send message to man------ boilWater over",
                                        "man bath",
                                        "man----StartSleep",
                                        "women end boilWater",
                                        "women start rest",
                                        "man----EndSleep",
                                        "send message to women----GoOut",
                                        "women end rest",
                                        "women start cook",
                                        "women send message to man------ cook over",
                                        "man eat food",
                                        "man----StartWork",
                                        "women end cook",
                                        "women start rest"};
  for (int i = 0; i < 3; ++i) {
    lines.clear();
    // Stops as soon as 18 lines have arrived. The limit of 2000 updates turns a stuck simulation
    // into a failed comparison instead of an endless loop. The next round goes on where this one
    // stopped, so the days must follow each other without extra lines.
    for (int step = 0; step < 2000 && lines.size() < day.size(); ++step) world.Update();
    EXPECT_EQ(lines, day) << "day " << i + 1;
  }
}

struct Receiver : BaseGameEntity {
  using BaseGameEntity::BaseGameEntity;
  void handleMessage(const Message& message) override {
    // The cast throws std::bad_any_cast unless extraInfo holds exactly an int, so senders in this
    // test must pass an int.
    numbers.push_back(std::any_cast<int>(message.extraInfo));
  }
  std::vector<int> numbers;
};

TEST_F(World, MessagesArriveWhenTheyAreDue) {
  BaseWorld world;
  constexpr int kReceiverId = 3;
  Receiver receiver(kReceiverId);
  world.entityManager.registerEntity(receiver);
  const auto send = [&](double delay, int number) {
    world.messageDispatcher.DispatchMessage(delay, /*sender=*/0, kReceiverId, MessageType::MSG_WORK, number);
  };
  send(5, 5);  // a later message must not delay the others
  send(1, 1);
  send(1, 2);
  send(1, 3);
  // With delay 0 the message arrives within the call: the next check expects it before any update.
  send(0, 0);
  EXPECT_EQ(receiver.numbers, std::vector{0});
  stage.steps(59);  // nearly a second
  world.Update();
  EXPECT_EQ(receiver.numbers, std::vector{0});
  // Makes 61 steps in all, just over a second. The three messages with delay 1 must now arrive in
  // the order they were sent, while the one with delay 5 still waits.
  stage.steps(2);
  world.Update();
  EXPECT_EQ(receiver.numbers, (std::vector{0, 1, 2, 3}));

  world.entityManager.removeEntity(receiver);
  EXPECT_EQ(world.GetEnity(kReceiverId), nullptr);
  testing::internal::CaptureStderr();
  // Delay 0 again, so that the failed delivery is reported inside the call, while stderr is being
  // captured.
  send(0, 4);
  EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr("no entity has the id 3"));
}
}  // namespace
