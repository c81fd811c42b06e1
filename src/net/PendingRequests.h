#pragma once
#include <deque>
#include <map>
#include <memory>
#include <string>
#include <string_view>

/// A request that the server answers.
struct PendingRequest {
  int api = 0;
  std::string body;   ///< without values that may differ when the request is repeated
  int number = 0;     ///< later requests have higher numbers
  double sentAt = 0;  ///< s, real time
};

/// The requests that have no answer yet. An answer doesn't contain the number of its request. But requests
/// with the same code are answered in the order in which they were sent. So each answer that arrives before
/// the timeout (`DealMgr::ANSWER_TIMEOUT`) finds its request.
class PendingRequests {
 public:
  /// Adds a request. Does nothing for a request that the server doesn't answer.
  void Add(PendingRequest pendingRequest);
  /// Removes and returns the request that a message with this code answers; null if there is none.
  std::shared_ptr<const PendingRequest> TakeAnswered(int api);
  /// Returns a request with this code and body that still waits for its answer and hasn't timed out, or null.
  const PendingRequest* Find(int api, std::string_view body) const;
  /// A message that TakeAnswered couldn't assign may be the late answer to a request that has timed out.
  /// Removes and returns the number of the oldest such request for this code; 0 if there is none.
  int TakeTimedOut(int api);
  /// Call after a login on a new connection: the older requests no longer get an answer.
  void Clear() { *this = {}; }

 private:
  struct Entry {
    int answerApi;  ///< the answer's code
    std::shared_ptr<const PendingRequest> pendingRequest;
  };
  std::deque<Entry> entries_;         ///< the oldest first
  std::multimap<int, int> timedOut_;  ///< numbers of the requests that have timed out, by the answer's code
};
