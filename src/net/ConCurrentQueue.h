#pragma once
#include <deque>
#include <mutex>
#include <optional>

/// Passes items from one thread to another, first in, first out. No function waits: for an empty queue,
/// Dequeue and Peek return nothing.
template <class T>
class ConCurrentQueue {
 public:
  void Enqueue(T item) {
    const std::lock_guard lock(lock_);
    queue_.push_back(std::move(item));
  }
  std::optional<T> Dequeue() {
    const std::lock_guard lock(lock_);
    if (queue_.empty()) return {};
    std::optional<T> head = std::move(queue_.front());
    queue_.pop_front();
    return head;
  }
  std::optional<T> Peek() const {
    const std::lock_guard lock(lock_);
    return queue_.empty() ? std::optional<T>() : queue_.front();
  }
  size_t Count() const {
    const std::lock_guard lock(lock_);
    return queue_.size();
  }
  void Clear() {
    const std::lock_guard lock(lock_);
    queue_.clear();
  }

 private:
  mutable std::mutex lock_;
  std::deque<T> queue_;
};
