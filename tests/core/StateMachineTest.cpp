/*
 * Drives a state machine with states that write each of their calls to the player's log, so that
 * one string shows which calls were made and in what order.
 */
#include <gtest/gtest.h>

#include "core/state/StateMachine.h"

namespace {
struct Player {
  std::string log;  // "+a": state a was entered, "-a": left, "a": executed
  StateMachine<Player> machine;
};
struct Named : State<Player> {
  explicit Named(char name) : name(name) {}
  void Enter(Player& p) override { p.log += std::string("+") + name; }
  void Exit(Player& p) override { p.log += std::string("-") + name; }
  void Execute(Player& p) override {
    p.log += name;
    // `next` is emptied before the change, so that a later `Execute` doesn't repeat it.
    if (next) p.machine.ChangeState(std::exchange(next, nullptr));
  }
  char name;
  State<Player>* next = nullptr;
};

TEST(StateMachine, AChangeByTheGlobalStateTakesEffectInTheSameStep) {
  Player p;
  Named a('a'), b('b'), global('g');
  const auto take = [&] { return std::exchange(p.log, ""); };
  p.machine.Init(p, &a, /*previous=*/nullptr, &global);
  p.machine.Update();
  EXPECT_EQ(take(), "ga") << "Init must not call Enter";
  global.next = &b;
  p.machine.Update();
  // The global state runs first and changes the state: `a` is left, `b` is entered, and `b` is
  // executed in the same update.
  EXPECT_EQ(take(), "g-a+bb");
  p.machine.ChangeState(&b);
  EXPECT_EQ(take(), "-b+b");
  EXPECT_EQ(p.machine.PreState(), &b);
  p.machine.SetState(&a);
  EXPECT_EQ(take(), "");
  p.machine.RevertToPreState();
  EXPECT_EQ(take(), "-a+b");
}
}  // namespace
