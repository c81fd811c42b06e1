#pragma once
#include <functional>

#include "core/behaviour/BevNode.h"

namespace CBehaviorTree {

// ---- preconditions, which can be combined

template <class T>
using Condition = std::unique_ptr<BevNodePrecondition<T>>;

/// A precondition that passes the agent to a function.
template <class T>
class BevNodePreconditionOf : public BevNodePrecondition<T> {
 public:
  explicit BevNodePreconditionOf(std::function<bool(T&)> test) : test_(std::move(test)) {}
  bool ExternalCondition(T& agent) override { return test_(agent); }

 private:
  std::function<bool(T&)> test_;
};
/// Returns a precondition that is true when `test` returns true for the agent.
template <class T, class F>
Condition<T> MakeCondition(F&& test) {
  return std::make_unique<BevNodePreconditionOf<T>>(std::forward<F>(test));
}

template <class T>
struct BevNodePreconditionTRUE : BevNodePrecondition<T> {
  bool ExternalCondition(T&) override { return true; }
};
template <class T>
struct BevNodePreconditionFALSE : BevNodePrecondition<T> {
  bool ExternalCondition(T&) override { return false; }
};
template <class T>
struct BevNodePreconditionNOT : BevNodePrecondition<T> {
  explicit BevNodePreconditionNOT(Condition<T> lhs) : m_lhs(std::move(lhs)) {}
  bool ExternalCondition(T& agent) override { return !m_lhs->ExternalCondition(agent); }
  Condition<T> m_lhs;
};
template <class T>
struct BevNodePreconditionPair : BevNodePrecondition<T> {
  BevNodePreconditionPair(Condition<T> lhs, Condition<T> rhs)
      : m_lhs(std::move(lhs)), m_rhs(std::move(rhs)) {}
  Condition<T> m_lhs, m_rhs;
};
/// AND and OR evaluate the right side only if the left side doesn't decide the result.
template <class T>
struct BevNodePreconditionAND : BevNodePreconditionPair<T> {
  using BevNodePreconditionPair<T>::BevNodePreconditionPair;
  bool ExternalCondition(T& agent) override {
    return this->m_lhs->ExternalCondition(agent) && this->m_rhs->ExternalCondition(agent);
  }
};
template <class T>
struct BevNodePreconditionOR : BevNodePreconditionPair<T> {
  using BevNodePreconditionPair<T>::BevNodePreconditionPair;
  bool ExternalCondition(T& agent) override {
    return this->m_lhs->ExternalCondition(agent) || this->m_rhs->ExternalCondition(agent);
  }
};
template <class T>
struct BevNodePreconditionXOR : BevNodePreconditionPair<T> {
  using BevNodePreconditionPair<T>::BevNodePreconditionPair;
  bool ExternalCondition(T& agent) override {
    return this->m_lhs->ExternalCondition(agent) != this->m_rhs->ExternalCondition(agent);
  }
};

// ---- the tree

/// The behaviour tree of an agent. Call `Update` in each step.
template <class T>
class BevTree {
 public:
  explicit BevTree(T& agent) : owner(agent) {}

  template <class Node>
  Node* SetRoot(std::unique_ptr<Node> node) {
    Node* added = node.get();
    root = std::move(node);
    return added;
  }
  BevNode<T>* Root() const { return root.get(); }
  void Update() {
    if (root && root->Evaluate(owner)) root->Tick(owner);
  }

 private:
  T& owner;
  std::unique_ptr<BevNode<T>> root;
};

/// Creates nodes below a parent, with a name for the log. Returns null if the parent has sixteen children
/// already.
template <class T>
struct BevTreeFactory {
  static BevNodeParallel<T>* CreateParallelNode(BevNode<T>& parent, E_ParallelFinishCondition condition,
                                                std::string name) {
    auto* node = Create<BevNodeParallel<T>>(parent, std::move(name));
    if (node) node->SetFinishCondition(condition);
    return node;
  }
  static BevNodePrioritySelector<T>* CreatePrioritySelectorNode(BevNode<T>& parent, std::string name) {
    return Create<BevNodePrioritySelector<T>>(parent, std::move(name));
  }
  static BevNodeNonePrioritySelector<T>* CreateNonePrioritySelectorNode(BevNode<T>& parent,
                                                                        std::string name) {
    return Create<BevNodeNonePrioritySelector<T>>(parent, std::move(name));
  }
  static BevNodeSequence<T>* CreateSequenceNode(BevNode<T>& parent, std::string name) {
    return Create<BevNodeSequence<T>>(parent, std::move(name));
  }

 private:
  template <class Node>
  static Node* Create(BevNode<T>& parent, std::string name) {
    auto node = std::make_unique<Node>();
    node->SetDebugName(std::move(name));
    return parent.AddChildNode(std::move(node));
  }
};

}  // namespace CBehaviorTree
