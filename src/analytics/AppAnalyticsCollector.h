#pragma once
#include <deque>
#include <nlohmann/json.hpp>
#include <string>

#include "analytics/AnalyticsSdk.h"
#include "engine/base/Loop.h"

/// The pipe to the collector service. Events wait in a file until the service has taken them, so none is lost
/// when the game ends. They go in batches of ten; fewer wait a few seconds for more. Nothing in them tells
/// who plays: the user id is drawn at random on this device and belongs to no account.
class AppAnalyticsCollector : public Alive {
 public:
  static constexpr size_t MaxPending = 1024, BatchMaxCount = 10;

  /// `url` is https; without one events only wait. What the last run has left goes first.
  explicit AppAnalyticsCollector(std::string url);

  void CollectEvent(const std::string& name, const EventMembers& members);
  bool IsTestData = false;  ///< marks the events from now on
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
  std::deque<std::string> pending_;  // one event each, as JSON; the oldest first
  int64_t first_ = 0;                // the number of the first of them, counted since the start
  Handle flush_;
  bool uploading_ = false, retryAfterFailure_ = false, saving_ = false, complained_ = false;
  double lastFlushTime_;  // seconds of real time
};
