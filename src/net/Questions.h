#pragma once
#include <deque>
#include <optional>
#include <utility>

#include "engine/base/Loop.h"
#include "net/DealMgr.h"

/// What was asked for and has no answer yet. An answer doesn't say whose it is, but they come in the order of
/// their questions: so one that is late is not taken for that of the next question.
///   asked_.Ask(keyword);
///   if (asked_.Answered() != keyword) return;  // of the search before
template <class T>
class Questions {
 public:
  void Ask(T what) { asked_.push_back({std::move(what), clockNow().real}); }

  /// An answer has come: what it is about. Nothing when the line was lost since.
  std::optional<T> Answered() {
    while (!asked_.empty() && clockNow().real - asked_.front().at > DealMgr::PATIENCE) asked_.pop_front();
    if (asked_.empty()) return {};
    T what = std::move(asked_.front().what);
    asked_.pop_front();
    return what;
  }
  void Forget() { asked_.clear(); }  ///< the line is lost, and the answers with it

 private:
  struct Question {
    T what;
    double at;  ///< real time: a server may have forgotten it
  };
  std::deque<Question> asked_;
};
