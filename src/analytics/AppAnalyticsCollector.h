#pragma once
#include <deque>
#include <nlohmann/json.hpp>
#include <string>

#include "analytics/AnalyticsSdk.h"
#include "engine/base/Loop.h"

/// Sends events to the collector service. Events are stored in a file until the service has received them, so
/// that none is lost when the game ends. They are sent in batches of ten. A smaller batch is sent some
/// seconds after the last request, or directly after a request that has succeeded. The events don't identify
/// the player: their user id is a random number of this device, and not connected with an account.
class AppAnalyticsCollector : public Alive {
 public:
  static constexpr size_t MaxPending = 1024, BatchMaxCount = 10;

  /// `url` must begin with https; otherwise the events are only stored. Events from the last run are sent
  /// first.
  explicit AppAnalyticsCollector(std::string url);

  void CollectEvent(const std::string& name, const EventMembers& members);
  bool IsTestData = false;  ///< true: the next events are marked as test data
  size_t PendingCount() const { return pending_.size(); }

 private:
  void LoadPendingFromDisk();
  void TrimPendingToLimit();
  void SavePending();
  void ScheduleFlush();
  bool CanUpload() const;
  Wait Flush();
  void PostBatch();
  void AckBatch(int64_t end);

  std::string url_;
  std::deque<std::string> pending_;  // events as JSON, the oldest first
  int64_t firstNumber_ = 0;          // number of the first event in pending_, counted since the start
  Handle flush_;
  bool uploading_ = false, retryAfterFailure_ = false, isSaveScheduled_ = false, hasWarned_ = false;
  // End of the last request: seconds of real time. If the next request must not wait, an earlier time is
  // stored.
  double lastFlushTime_;
};
