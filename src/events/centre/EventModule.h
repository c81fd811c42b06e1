#pragma once
#include <memory>
#include <optional>

#include "core/module/BusinessModule.h"
#include "dialogs/rewards/RewardItem1.h"
#include "proto/activities.fwd.h"

/// The event centre: daily tasks, tiers of prizes for today's wins, and events that last some weeks. This
/// class sends the requests and handles the answers; `EventModel` provides the data.
class EventModule : public BusinessModule {
 public:
  EventModule();
  static EventModule* Get();

  void Create(const Args& args) override;
  void Show(const Arg& arg) override;

  /// Requests the prize of a task or of an event's goal. Then a dialog shows the prize, or a message says
  /// that the server has refused the request.
  void Collect(int contentId);
  /// Replaces a task by another.
  void Refresh(int task);

  /// What the last won match has added in the event centre. `TakeWin` returns it only once.
  struct Win {
    int winsToday = 0;                    ///< matches won today, including this match
    std::optional<RewardItem1> vouchers;  ///< the reward for every second win
    int nextVouchers = 0;                 ///< vouchers that every second win gives; 0: unknown
  };
  std::optional<Win> TakeWin() { return std::exchange(win_, {}); }

 private:
  void GetEventDataResponse(const std::shared_ptr<const CCGetActivityResponse>& answer);
  void UpdateActivityContentResponse(const std::shared_ptr<const CCHandleActivityContentResponse>& answer);
  void GetRefreshDailyTaskResponse(const std::shared_ptr<const CCRefreshComDailyActContentResponse>& answer);
  void GetWinResponse(const std::shared_ptr<const CCDailyWinReward>& reward);

  /// The screen is blocked until the answer arrives, so there is only one request at a time.
  enum class Request { None, Show, Collect, Refresh };
  void StartWaiting(Request request, int id = 0);
  void StopWaiting();
  void HandleRefusal();

  Request pendingRequest_ = Request::None;
  int requestedId_ = 0;  ///< of the task or goal
  std::optional<Win> win_;
  /// The last win that has a banner at the table, as its number today (from 1); 0: none. The banner may show
  /// the win's prize before the server sends it. When the prize arrives, a dialog shows it only if it is the
  /// great prize of a tier.
  int winWithBanner_ = 0;
};
