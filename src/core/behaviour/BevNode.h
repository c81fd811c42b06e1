#pragma once
#include <array>
#include <memory>
#include <numeric>
#include <string>
#include <utility>
#include <vector>

#include "core/log/Debuger.h"
#include "core/util/MathUtil.h"

/// Behaviour trees, which decide in each step what an agent does. To run a node for one step, call its
/// `Evaluate`, which chooses the child to run. If it returns true, call `Tick`. `Transition` stops the
/// running children. T is the agent, or any other type that the tree reads and changes.
namespace CBehaviorTree {

enum class BevRunningStatus {
  k_BRS_Executing = 0,
  k_BRS_Finish = 1,
  k_BRS_ERROR_Transition = -1,  ///< interrupted by `Transition`
};
using enum BevRunningStatus;

/// Decides whether a node may run.
template <class T>
class BevNodePrecondition {
 public:
  virtual ~BevNodePrecondition() = default;
  virtual bool ExternalCondition(T& agent) = 0;
};

template <class T>
class BevNode {
 public:
  static constexpr int k_BLimited_MaxChildNodeCnt = 16;
  static constexpr int k_BLimited_InvalidChildNodeIndex = k_BLimited_MaxChildNodeCnt;  ///< no child
  using Status = BevRunningStatus;

  virtual ~BevNode() = default;

  /// Adds a child, which belongs to this node from now on. Returns null and logs an error if there are
  /// sixteen children already.
  template <class Child>
  Child* AddChildNode(std::unique_ptr<Child> child) {
    if (ChildCount() == k_BLimited_MaxChildNodeCnt) {
      Debuger::LogError(name_, "The number of child nodes is up to 16");
      return nullptr;
    }
    Child* added = child.get();
    added->parent_ = this;
    children_.push_back(std::move(child));
    return added;
  }
  BevNode& SetNodePrecondition(std::unique_ptr<BevNodePrecondition<T>> condition) {
    condition_ = std::move(condition);
    return *this;
  }
  BevNode& SetDebugName(std::string name) {
    name_ = std::move(name);
    return *this;
  }
  const std::string& GetDebugName() const { return name_; }
  int ChildCount() const { return int(children_.size()); }

  bool Evaluate(T& agent) {
    return (!condition_ || condition_->ExternalCondition(agent)) && _DoEvaluate(agent);
  }
  void Transition(T& agent) { _DoTransition(agent); }
  Status Tick(T& agent) { return _DoTick(agent); }

  /// Returns the leaf that is running below this node, or null.
  BevNode* oGetActiveNode() const { return active_; }
  /// Returns the leaf that was active before the last call of `SetActiveNode`, or null. A running leaf calls
  /// `SetActiveNode` in each step.
  BevNode* oGetLastActiveNode() const { return lastActive_; }

 protected:
  virtual bool _DoEvaluate(T& agent) { return true; }
  virtual void _DoTransition(T& agent) {}
  virtual Status _DoTick(T& agent) { return k_BRS_Finish; }

  bool _bCheckIndex(int index) const { return 0 <= index && index < ChildCount(); }
  BevNode& Child(int index) { return *children_[size_t(index)]; }
  void SetActiveNode(BevNode* leaf) {
    for (BevNode* node = this; node; node = node->parent_) {
      node->lastActive_ = node->active_;
      node->active_ = leaf;
    }
  }

 private:
  std::vector<std::unique_ptr<BevNode>> children_;
  BevNode *parent_ = nullptr, *active_ = nullptr, *lastActive_ = nullptr;
  std::unique_ptr<BevNodePrecondition<T>> condition_;
  std::string name_ = "UNNAMED";
};

/// A leaf: an action. `_DoExit` is called once for each `_DoEnter`.
template <class T>
class BevNodeTerminal : public BevNode<T> {
 protected:
  virtual void _DoEnter(T& agent) {}
  virtual BevRunningStatus _DoExecute(T& agent) { return k_BRS_Finish; }
  virtual void _DoExit(T& agent, BevRunningStatus result) {}

  void _DoTransition(T& agent) override { EndAction(agent, k_BRS_ERROR_Transition); }
  BevRunningStatus _DoTick(T& agent) override {
    if (!running_) {
      _DoEnter(agent);
      running_ = true;
    }
    const BevRunningStatus result = _DoExecute(agent);
    this->SetActiveNode(this);
    if (result != k_BRS_Executing) EndAction(agent, result);
    return result;
  }

 private:
  void EndAction(T& agent, BevRunningStatus result) {
    if (std::exchange(running_, false)) _DoExit(agent, result);
    this->SetActiveNode(nullptr);
  }
  bool running_ = false;
};

/// In each step, runs the first child that may run. So an earlier child interrupts a later one.
template <class T>
class BevNodePrioritySelector : public BevNode<T> {
 protected:
  static constexpr int kNoChild = BevNode<T>::k_BLimited_InvalidChildNodeIndex;

  bool _DoEvaluate(T& agent) override {
    for (selectedChild_ = 0; selectedChild_ < this->ChildCount(); ++selectedChild_)
      if (this->Child(selectedChild_).Evaluate(agent)) return true;
    selectedChild_ = kNoChild;
    return false;
  }
  void _DoTransition(T& agent) override {
    if (this->_bCheckIndex(runningChild_)) this->Child(runningChild_).Transition(agent);
    runningChild_ = kNoChild;
  }
  BevRunningStatus _DoTick(T& agent) override {
    if (this->_bCheckIndex(selectedChild_) && selectedChild_ != runningChild_) {
      _DoTransition(agent);
      runningChild_ = selectedChild_;
    }
    if (!this->_bCheckIndex(runningChild_)) return k_BRS_Finish;
    const BevRunningStatus result = this->Child(runningChild_).Tick(agent);
    if (result != k_BRS_Executing) runningChild_ = kNoChild;
    return result;
  }
  int selectedChild_ = kNoChild;  // chosen by the last `Evaluate`
  int runningChild_ = kNoChild;
};

/// Stays with the current child as long as it may run.
template <class T>
class BevNodeNonePrioritySelector : public BevNodePrioritySelector<T> {
 protected:
  bool _DoEvaluate(T& agent) override {
    if (this->_bCheckIndex(this->selectedChild_) && this->Child(this->selectedChild_).Evaluate(agent))
      return true;
    return BevNodePrioritySelector<T>::_DoEvaluate(agent);
  }
};

/// Chooses a random child by weight. When the child has finished, chooses again. This node itself never
/// finishes.
template <class T>
class BevNodeWeightedRandomSelector : public BevNode<T> {
 public:
  template <class Child>
  Child* AddChildNode(std::unique_ptr<Child> child, float weight) {
    if (this->ChildCount() == this->k_BLimited_MaxChildNodeCnt) {
      Debuger::LogWarning(this->GetDebugName(), "too much children");
      return nullptr;
    }
    weightList_.push_back(std::max(weight, 0.0f));
    return BevNode<T>::AddChildNode(std::move(child));
  }

 protected:
  static constexpr int kNoChild = BevNode<T>::k_BLimited_InvalidChildNodeIndex;

  bool _DoEvaluate(T& agent) override {
    if (this->_bCheckIndex(pickedChild_)) {
      if (this->Child(pickedChild_).Evaluate(agent)) return true;
      _DoTransition(agent);
    }
    // Draw a child by weight. If the child may not run, remove it and draw again.
    for (std::vector<float> weights = weightList_;;) {
      const float sum = std::accumulate(weights.begin(), weights.end(), 0.0f);
      if (sum <= 0) return false;
      std::vector<float> chances = weights;
      for (float& chance : chances) chance /= sum;
      const int drawn = MathUtil::getRandomByProbability(chances);
      if (!this->_bCheckIndex(drawn)) return false;
      if (this->Child(drawn).Evaluate(agent)) {
        pickedChild_ = drawn;
        return true;
      }
      weights[size_t(drawn)] = 0;
    }
  }
  void _DoTransition(T& agent) override {
    if (this->_bCheckIndex(pickedChild_)) this->Child(pickedChild_).Transition(agent);
    pickedChild_ = kNoChild;
  }
  BevRunningStatus _DoTick(T& agent) override {
    if (!this->_bCheckIndex(pickedChild_)) return k_BRS_Executing;
    const BevRunningStatus result = this->Child(pickedChild_).Tick(agent);
    if (result != k_BRS_Executing) pickedChild_ = kNoChild;
    return result == k_BRS_Finish ? k_BRS_Executing : result;
  }

 private:
  std::vector<float> weightList_;
  int pickedChild_ = kNoChild;
};

/// Runs the children one after the other. Each takes at least one step.
template <class T>
class BevNodeSequence : public BevNode<T> {
 protected:
  static constexpr int kNoChild = BevNode<T>::k_BLimited_InvalidChildNodeIndex;

  bool _DoEvaluate(T& agent) override {
    const int next = currentChild_ == kNoChild ? 0 : currentChild_;
    return this->_bCheckIndex(next) && this->Child(next).Evaluate(agent);
  }
  void _DoTransition(T& agent) override {
    if (this->_bCheckIndex(currentChild_)) this->Child(currentChild_).Transition(agent);
    currentChild_ = kNoChild;
  }
  BevRunningStatus _DoTick(T& agent) override {
    if (currentChild_ == kNoChild) currentChild_ = 0;
    if (!this->_bCheckIndex(currentChild_)) return k_BRS_Finish;
    const BevRunningStatus result = this->Child(currentChild_).Tick(agent);
    if (result == k_BRS_Finish && ++currentChild_ < this->ChildCount()) return k_BRS_Executing;
    if (result != k_BRS_Executing) currentChild_ = kNoChild;
    return result;
  }

 private:
  int currentChild_ = kNoChild;
};

enum class E_ParallelFinishCondition { k_PFC_OR = 1, k_PFC_AND = 2 };
using enum E_ParallelFinishCondition;

/// Runs all children at the same time, until one child (OR) or all children (AND) have finished. A child that
/// may not run counts as finished. Children that are still running at the end are stopped.
template <class T>
class BevNodeParallel : public BevNode<T> {
 public:
  BevNodeParallel() { mayRun_.fill(true); }
  BevNodeParallel& SetFinishCondition(E_ParallelFinishCondition condition) {
    condition_ = condition;
    return *this;
  }

 protected:
  bool _DoEvaluate(T& agent) override {
    bool anyMayRun = false;
    for (int i = 0; i < this->ChildCount(); ++i) {
      mayRun_[size_t(i)] = this->Child(i).Evaluate(agent);
      anyMayRun |= mayRun_[size_t(i)];
    }
    return anyMayRun;
  }
  void _DoTransition(T& agent) override {
    finished_.fill(false);
    for (int i = 0; i < this->ChildCount(); ++i) this->Child(i).Transition(agent);
  }
  BevRunningStatus _DoTick(T& agent) override {
    // A node without children finishes at once.
    const int neededCount = condition_ == k_PFC_OR ? std::min(1, this->ChildCount()) : this->ChildCount();
    int finishedCount = 0;
    for (int i = 0; i < this->ChildCount(); ++i) {
      bool& finished = finished_[size_t(i)];
      if (!finished && mayRun_[size_t(i)]) finished = this->Child(i).Tick(agent) != k_BRS_Executing;
      finishedCount += finished || !mayRun_[size_t(i)];
      if (finishedCount > 0 && condition_ == k_PFC_OR) break;
    }
    if (finishedCount < neededCount) return k_BRS_Executing;
    _DoTransition(agent);
    return k_BRS_Finish;
  }

 private:
  E_ParallelFinishCondition condition_ = k_PFC_OR;
  std::array<bool, BevNode<T>::k_BLimited_MaxChildNodeCnt> finished_{}, mayRun_{};
};

}  // namespace CBehaviorTree
