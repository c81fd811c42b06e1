#pragma once
#include <memory>
#include <optional>

#include "core/module/BusinessModule.h"
#include "dialogs/rewards/RewardItem1.h"
#include "proto/activities.fwd.h"

/// The event centre: today's tasks, the tiers of today's wins, and the events of these weeks. It talks with
/// the server; `EventModel` tells what there is.
class EventModule : public BusinessModule {
 public:
  EventModule();
  static EventModule* Get();

  void Create(const Args& args) override;
  void Show(const Arg& arg) override;

  /// The prize of a task or of an event's goal: it comes in a dialog, or the player hears that it doesn't.
  void Collect(int contentId);
  /// Another task in the place of this one.
  void Refresh(int task);

  /// What the last won match has brought; once.
  struct Win {
    int times = 0;                        ///< today, this one included
    std::optional<RewardItem1> vouchers;  ///< with every second win
    int next = 0;                         ///< what one more win may bring; 0: nobody knows
  };
  std::optional<Win> TakeWin() { return std::exchange(win_, {}); }

 private:
  void GetEventDataResponse(const std::shared_ptr<const CCGetActivityResponse>& answer);
  void UpdateActivityContentResponse(const std::shared_ptr<const CCHandleActivityContentResponse>& answer);
  void GetRefreshDailyTaskResponse(const std::shared_ptr<const CCRefreshComDailyActContentResponse>& answer);
  void GetWinResponse(const std::shared_ptr<const CCDailyWinReward>& reward);

  /// The screen rests until the answer is there, so there is one wish at a time.
  enum class Request { None, Show, Collect, Refresh };
  void Begin(Request wish, int id = 0);
  void End();
  void Refused();

  Request pendingRequest_ = Request::None;
  int requestedId_ = 0;
  std::optional<Win> win_;
  int winAtTable_ = 0;  ///< which of today's the last one was; 0: it ended no table
};
