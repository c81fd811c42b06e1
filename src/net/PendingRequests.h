#pragma once
#include <deque>
#include <map>
#include <memory>
#include <string>
#include <string_view>

/// A request that the server answers.
struct PendingRequest {
  int api = 0;
  std::string body;
  int number = 0;  ///< a later request has a higher one
  double at = 0;   ///< when it was sent: seconds, real time
};

/// The requests without an answer so far. An answer doesn't name its request. But requests of one kind are
/// answered in the order in which they were sent, so each answer finds its request, however late it is.
class PendingRequests {
 public:
  /// Adds a request. Ignores it if the schema has no answer for it.
  void Ask(PendingRequest pendingRequest);
  /// Removes and returns the request that a message with this code answers; null if there is none.
  std::shared_ptr<const PendingRequest> TakeAnswered(int api);
  /// Returns an identical request whose answer may still arrive, or null.
  const PendingRequest* Find(int api, std::string_view body) const;
  /// Returns the number of a request that was given up, and whose answer with this code may have come after
  /// all; 0 if there is none. Each is returned once, the oldest first.
  int TakeTimedOut(int api);
  void Forget() { *this = {}; }  ///< the connection was lost, and the answers with it

 private:
  struct Open {
    int answer;  ///< the answer's code
    std::shared_ptr<const PendingRequest> pendingRequest;
  };
  std::deque<Open> open_;             ///< the oldest first
  std::multimap<int, int> timedOut_;  ///< numbers of requests, by the answer's code
};
