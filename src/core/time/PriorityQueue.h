#pragma once
#include <functional>
#include <utility>
#include <vector>

/// A binary heap, smallest priority first. Don't change the algorithm: it decides the order of values with
/// the same priority, and so the order of timers that are due at the same time. Three such values are popped
/// in the order third, first, second.
template <class TPriority, class TValue>
class PriorityQueue {
 public:
  using Pair = std::pair<TPriority, TValue>;

  void Push(TPriority priority, TValue value) {
    pairs_.emplace_back(priority, std::move(value));
    SiftUp(pairs_.size() - 1);
  }
  const Pair& Top() const { return pairs_.front(); }
  Pair Pop() {
    Pair top = std::move(pairs_.front());
    RemoveAt(0);
    return top;
  }
  size_t Count() const { return pairs_.size(); }
  void Clear() { pairs_.clear(); }
  /// Removes all values with this priority for which `shouldRemove` returns true. Returns false if there were
  /// none.
  bool RemoveAtPriority(TPriority priority, const std::function<bool(const TValue&)>& shouldRemove) {
    bool removed = false;
    for (size_t i = 0; i < pairs_.size();) {
      if (pairs_[i].first == priority && shouldRemove(pairs_[i].second)) {
        RemoveAt(i);
        removed = true;
        i = 0;  // other values may have moved to the front
      } else {
        ++i;
      }
    }
    return removed;
  }

 private:
  void RemoveAt(size_t i) {
    if (i + 1 != pairs_.size()) pairs_[i] = std::move(pairs_.back());
    pairs_.pop_back();
    if (i >= pairs_.size()) return;
    if (i > 0 && pairs_[i].first < pairs_[(i - 1) / 2].first)
      SiftUp(i);
    else
      SiftDown(i);
  }
  void SiftUp(size_t i) {
    while (i > 0 && !(pairs_[(i - 1) / 2].first < pairs_[i].first)) {
      std::swap(pairs_[i], pairs_[(i - 1) / 2]);
      i = (i - 1) / 2;
    }
  }
  void SiftDown(size_t i) {
    for (;;) {
      const size_t left = 2 * i + 1, right = left + 1;
      if (left >= pairs_.size()) return;
      const size_t child = right >= pairs_.size() || pairs_[left].first < pairs_[right].first ? left : right;
      if (pairs_[i].first < pairs_[child].first) return;
      std::swap(pairs_[i], pairs_[child]);
      i = child;
    }
  }

  std::vector<Pair> pairs_;
};
