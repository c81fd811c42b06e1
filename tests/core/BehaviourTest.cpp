/*
 * Checks the nodes of the behaviour tree and the property machine by the order in which they call
 * their parts. The actions write letters into the log of one shared `Agent`, and `Step` sets who
 * may run, updates the tree once and takes the log. So each expected string is all that happened
 * in one step, and an empty one means that nothing ran. The property machine is tested in the same
 * way, with a plain string as its log.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/behaviour/BevTree.h"
#include "core/state/PropertyMachine.h"
#include "engine/base/Random.h"

using namespace CBehaviorTree;

namespace {

/// `mayRun`: the names of the actions that may run, a letter each. `log` gets "+a" when action a starts, "a"
/// for each of its steps, and "-a" when it has finished ("!a" when it was interrupted).
struct Agent {
  std::string mayRun, log;
  // Empties the log as it returns it, so that no step sees the letters of an earlier one.
  std::string TakeLog() { return std::exchange(log, ""); }
};

/// An action that runs for `steps` steps.
struct Act : BevNodeTerminal<Agent> {
  Act(char name, int steps) : name(name), steps(steps) {
    // `mayRun` is read whenever the condition is evaluated, so a test can allow or forbid an
    // action between two steps.
    SetNodePrecondition(
        MakeCondition<Agent>([name](Agent& agent) { return agent.mayRun.find(name) != std::string::npos; }));
  }
  void _DoEnter(Agent& agent) override {
    agent.log += std::string("+") + name;
    // Refilled at every start, so an action can run again in full after it has finished or was
    // interrupted.
    stepsLeft = steps;
  }
  BevRunningStatus _DoExecute(Agent& agent) override {
    agent.log += name;
    // Counts down before it compares: with `steps` 1 the first call finishes, which gives "+aa-a"
    // in a single update; with 2 the first call continues and the second finishes.
    return --stepsLeft > 0 ? k_BRS_Executing : k_BRS_Finish;
  }
  void _DoExit(Agent& agent, BevRunningStatus result) override {
    agent.log += result == k_BRS_ERROR_Transition ? "!" : "-";
    agent.log += name;
  }
  char name;
  int steps, stepsLeft = 0;
};

class Behaviour : public testing::Test {
 protected:
  /// Creates the tree: a root with the actions a, b and c, which run for this number of steps. A random
  /// selector gets no actions, because the test adds them with weights.
  template <class Node>
  Node& Root(int a = 1, int b = 1, int c = 1) {
    // The tree owns the node, and the pointer is only used to add children. A second call in the
    // same test gives the tree a new root, while the agent stays.
    Node* root = tree.SetRoot(std::make_unique<Node>());
    if constexpr (!std::is_same_v<Node, BevNodeWeightedRandomSelector<Agent>>) {
      root->AddChildNode(std::make_unique<Act>('a', a));
      root->AddChildNode(std::make_unique<Act>('b', b));
      root->AddChildNode(std::make_unique<Act>('c', c));
    }
    return *root;
  }
  std::string Step(const char* mayRun = "abc") {
    agent.mayRun = mayRun;
    tree.Update();
    return agent.TakeLog();
  }
  Agent agent;
  // Is built with `agent` and keeps working on it, so `agent` must be declared before it.
  BevTree<Agent> tree{agent};
};

TEST_F(Behaviour, OnlyThePrioritySelectorInterruptsARunningNode) {
  // Nine steps are more than this part of the test makes, so a and b can't finish by themselves.
  Root<BevNodePrioritySelector<Agent>>(9, 9);
  EXPECT_EQ(Step("b"), "+bb");
  EXPECT_EQ(Step("ab"), "!b+aa") << "an earlier node interrupts a later one";
  EXPECT_EQ(Step(""), "")
      << "when no action may run, the running action must neither continue nor be interrupted";
  // There is no "+", so a was only paused in the step before and goes on where it was.
  EXPECT_EQ(Step("a"), "a");

  Root<BevNodeNonePrioritySelector<Agent>>(9, 2);
  EXPECT_EQ(Step("b"), "+bb");
  // a may run now but has to wait, while b makes the second of its 2 steps and finishes.
  EXPECT_EQ(Step("ab"), "b-b");
}

TEST_F(Behaviour, ASequenceRunsOneNodePerStep) {
  Root<BevNodeSequence<Agent>>();
  // The fourth step begins again with a, because the sequence has ended with c.
  for (const char* step : {"+aa-a", "+bb-b", "+cc-c", "+aa-a"}) EXPECT_EQ(Step(), step);
}

TEST_F(Behaviour, AParallelNodeEndsWithItsFirstChildOrWithAll) {
  // The children need 1, 3 and 2 steps, so a ends in the first step, c in the second and b in the
  // third, which ends the node.
  Root<BevNodeParallel<Agent>>(1, 3, 2).SetFinishCondition(k_PFC_AND);
  EXPECT_EQ(Step(), "+aa-a+bb+cc");
  EXPECT_EQ(Step(), "bc-c") << "a finished child must wait for the others";
  EXPECT_EQ(Step(), "b-b");
  EXPECT_EQ(Step(), "+aa-a+bb+cc") << "when all children have finished, they must start again";

  // Without `SetFinishCondition` the first child to finish ends the node: here b, after 2 steps,
  // while a and c still have one to go.
  Root<BevNodeParallel<Agent>>(3, 2, 3);
  EXPECT_EQ(Step(), "+aa+bb+cc");
  EXPECT_EQ(Step(), "ab-b!a!c") << "the other children must be interrupted";
  EXPECT_EQ(Step("bc"), "") << "child a may not run, so it counts as finished and ends the node";
}

TEST_F(Behaviour, TheRandomSelectorFollowsTheWeights) {
  auto& root = Root<BevNodeWeightedRandomSelector<Agent>>();
  root.AddChildNode(std::make_unique<Act>('a', 1), 1);
  root.AddChildNode(std::make_unique<Act>('b', 1), 3);
  root.AddChildNode(std::make_unique<Act>('c', 1), 0);
  // A fixed seed gives the same draws in every run.
  randomNumbers().seed(5);
  int countOfB = 0;
  for (int i = 0; i < 400; ++i) countOfB += Step() == "+bb-b";
  // The weights are 1, 3 and 0, so 400 * 3/4 = 300 is expected. The standard deviation is about
  // 8.7, so 40 leaves ample room for chance.
  EXPECT_NEAR(countOfB, 300, 40) << "b has three quarters of the weights";
  // Only children that may run take part in the draw, so a is chosen each time in spite of its
  // smaller weight.
  for (int i = 0; i < 20; ++i) EXPECT_EQ(Step("a"), "+aa-a");
  EXPECT_EQ(Step("c"), "") << "a node with weight 0 was chosen";
}

TEST_F(Behaviour, ANodeTakesAtMostSixteenChildren) {
  BevNodeSequence<Agent> node;
  for (int i = 0; i < 16; ++i) EXPECT_TRUE(BevTreeFactory<Agent>::CreateSequenceNode(node, "child"));
  EXPECT_FALSE(BevTreeFactory<Agent>::CreateSequenceNode(node, "one too many"));
  EXPECT_EQ(node.ChildCount(), 16);
}

TEST(PropertyMachine, PropertiesRunTogetherAndEndOnce) {
  struct Glow : Property<std::string> {
    explicit Glow(char name) : name(name) {}
    void Enter(std::string& log) override { log += std::string("+") + name; }
    void Execute(std::string& log) override {
      log += name;
      // The pointer is cleared before the call, so the property leaves only once. It does so in
      // the middle of the machine's update, which must cope with that.
      if (machineToLeave) std::exchange(machineToLeave, nullptr)->RemoveProperty(*this);
    }
    void Exit(std::string& log) override { log += std::string("-") + name; }
    char name;
    PropertyMachine<std::string>* machineToLeave = nullptr;  // in the next `Execute`
  };
  std::string log;
  PropertyMachine<std::string> machine(log);
  Glow a('a'), b('b');
  machine.AddProperty(a);
  machine.AddProperty(b);
  machine.AddProperty(a);
  b.machineToLeave = &machine;
  machine.Update();
  // `AddProperty` calls `Enter` at once, which gives "+a+b+a". The update adds "ab", and then "-b"
  // for the property that left during it.
  EXPECT_EQ(std::exchange(log, ""), "+a+b+aab-b") << "a enters twice but runs once, and b removes itself";
  machine.RemoveProperty(a);
  machine.RemoveProperty(a);
  machine.Update();
  machine.Update();
  // A removal takes effect in the next update: a runs once more and then exits. The second update
  // adds nothing.
  EXPECT_EQ(std::exchange(log, ""), "a-a") << "a was removed twice between two steps, and ends once";
  machine.AddProperty(a);
  machine.RemoveProperty(a);
  machine.AddProperty(a);
  machine.Update();
  machine.Update();
  // Adding a again cancels the pending removal but calls `Enter` a second time, hence "+a+a", then
  // one "a" for each update and no "-a".
  EXPECT_EQ(std::exchange(log, ""), "+a+aaa") << "a was added again before it could end";
  machine.RemoveAllProperty();
  machine.AddProperty(a);
  machine.RemoveAllProperty();
  EXPECT_EQ(log, "+a") << "RemoveAllProperty must not call Exit";
}
}  // namespace
