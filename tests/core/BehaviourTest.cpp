#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/behaviour/BevTree.h"
#include "core/state/PropertyMachine.h"
#include "engine/base/Random.h"

using namespace CBehaviorTree;

namespace {

/// Who wants what, and what was done: a letter for each step of an action, with + and - around.
struct Agent {
  std::string wants = "abcd", log;
  std::string Take() { return std::exchange(log, ""); }
};

struct Act : BevNodeTerminal<Agent> {
  Act(char name, int steps) : name(name), steps(steps) {
    SetNodePrecondition(
        holds<Agent>([name](Agent& agent) { return agent.wants.find(name) != std::string::npos; }));
  }
  void _DoEnter(Agent& agent) override { agent.log += std::string("+") + name, left = steps; }
  BevRunningStatus _DoExecute(Agent& agent) override {
    agent.log += name;
    return --left > 0 ? k_BRS_Executing : k_BRS_Finish;
  }
  void _DoExit(Agent& agent, BevRunningStatus how) override {
    agent.log += how == k_BRS_ERROR_Transition ? "!" : "-";
    agent.log += name;
  }
  char name;
  int steps, left = 0;
};

class Behaviour : public testing::Test {
 protected:
  template <class Node>
  Node& Root(int a = 1, int b = 1, int c = 1) {
    Node* root = tree.SetRoot(std::make_unique<Node>());
    if constexpr (!std::is_same_v<Node, BevNodeWeightedRandomSelector<Agent>>) {
      root->AddChildNode(std::make_unique<Act>('a', a));
      root->AddChildNode(std::make_unique<Act>('b', b));
      root->AddChildNode(std::make_unique<Act>('c', c));
    }
    return *root;
  }
  std::string Step(const char* wants = "abcd") {
    agent.wants = wants;
    tree.Update();
    return agent.Take();
  }
  Agent agent;
  BevTree<Agent> tree{agent};
};

TEST_F(Behaviour, TheFirstThatMayTakesOverOrLetsFinish) {
  Root<BevNodePrioritySelector<Agent>>(9, 9);
  EXPECT_EQ(Step("b"), "+bb");
  EXPECT_EQ(Step("ab"), "!b+aa") << "an earlier one takes over";
  EXPECT_EQ(Step(""), "") << "a tree whose root may not run leaves its leaf as it is";
  EXPECT_EQ(Step("a"), "a");

  Root<BevNodeNonePrioritySelector<Agent>>(9, 2);
  EXPECT_EQ(Step("b"), "+bb");
  EXPECT_EQ(Step("ab"), "b-b");
}

TEST_F(Behaviour, ASequenceTakesAStepForEach) {
  Root<BevNodeSequence<Agent>>();
  for (const char* step : {"+aa-a", "+bb-b", "+cc-c", "+aa-a"}) EXPECT_EQ(Step(), step);
}

TEST_F(Behaviour, AParallelEndsWithTheFirstOrWithAll) {
  Root<BevNodeParallel<Agent>>(1, 3, 2).SetFinishCondition(k_PFC_AND);
  EXPECT_EQ(Step(), "+aa-a+bb+cc");
  EXPECT_EQ(Step(), "bc-c") << "who has finished rests until all have";
  EXPECT_EQ(Step(), "b-b");
  EXPECT_EQ(Step(), "+aa-a+bb+cc") << "and then all begin anew";

  Root<BevNodeParallel<Agent>>(3, 2, 3);
  EXPECT_EQ(Step(), "+aa+bb+cc");
  EXPECT_EQ(Step(), "ab-b!a!c") << "the others are abandoned, not forgotten";
  EXPECT_EQ(Step("bc"), "") << "one that may not run counts as done";
}

TEST_F(Behaviour, ChanceGoesByWeightAndPassesWhoMayNot) {
  auto& root = Root<BevNodeWeightedRandomSelector<Agent>>();
  root.AddChildNode(std::make_unique<Act>('a', 1), 1);
  root.AddChildNode(std::make_unique<Act>('b', 1), 3);
  root.AddChildNode(std::make_unique<Act>('c', 1), 0);
  chance().seed(5);
  int b = 0;
  for (int i = 0; i < 400; ++i) b += Step() == "+bb-b";
  EXPECT_NEAR(b, 300, 40);
  for (int i = 0; i < 20; ++i) EXPECT_EQ(Step("a"), "+aa-a");
  EXPECT_EQ(Step("c"), "") << "without a weight nothing is drawn";
}

TEST_F(Behaviour, ANodeHasRoomForSixteen) {
  BevNodeSequence<Agent> node;
  for (int i = 0; i < 16; ++i) EXPECT_TRUE(BevTreeFactory<Agent>::CreateSequenceNode(node, "child"));
  EXPECT_FALSE(BevTreeFactory<Agent>::CreateSequenceNode(node, "one too many"));
  EXPECT_EQ(node.ChildCount(), 16);
}

TEST(PropertyMachine, RunsSideBySideAndEndsOnce) {
  struct Glow : Property<std::string> {
    explicit Glow(char name) : name(name) {}
    void Enter(std::string& log) override { log += std::string("+") + name; }
    void Execute(std::string& log) override {
      log += name;
      if (machine) std::exchange(machine, nullptr)->RemoveProperty(*this);
    }
    void Exit(std::string& log) override { log += std::string("-") + name; }
    char name;
    PropertyMachine<std::string>* machine = nullptr;
  };
  std::string log;
  PropertyMachine<std::string> machine(log);
  Glow a('a'), b('b');
  machine.AddProperty(a);
  machine.AddProperty(b);
  machine.AddProperty(a);
  b.machine = &machine;
  machine.Update();
  EXPECT_EQ(std::exchange(log, ""), "+a+b+aab-b") << "entered twice, run once; b ends itself";
  machine.RemoveProperty(a);
  machine.RemoveProperty(a);
  machine.Update();
  machine.Update();
  EXPECT_EQ(std::exchange(log, ""), "a-a") << "asked for between two steps, and twice";
  machine.AddProperty(a);
  machine.RemoveProperty(a);
  machine.AddProperty(a);
  machine.Update();
  machine.Update();
  EXPECT_EQ(std::exchange(log, ""), "+a+aaa") << "wanted again before it could end";
  machine.RemoveAllProperty();
  machine.AddProperty(a);
  machine.RemoveAllProperty();
  EXPECT_EQ(log, "+a") << "all at once: nobody is told";
}
}  // namespace
