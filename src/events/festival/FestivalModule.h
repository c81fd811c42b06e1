#pragma once
#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "core/module/BusinessModule.h"
#include "dialogs/rewards/RewardItem1.h"
#include "events/hamper/HamperGame.h"
#include "proto/activities.fwd.h"
#include "proto/hampers.fwd.h"

/// The winter festival: matches bring coins, coins letters, and whole words prizes. It decides what can be
/// done now, and talks with the server; `FestivalModel` tells what the player has.
class FestivalModule : public BusinessModule {
 public:
  FestivalModule();
  static FestivalModule* Get();

  void Create(const Args& args) override;
  void Show(const Arg& arg) override;

  /// 1: it runs. 0: it is over, but letters still become prizes. -1: there is none. With a warning the player
  /// hears what is over.
  int CheckFestivalStatus(bool showWarning) const;
  bool IsFestivalAvailable() const;
  bool CanExchangePrize() const;

  /// Whoever is short of festival coins hears of it, and the store opens, if there is one: its packs bring
  /// some.
  static void NeedCoins();
  /// Where coins are short, the store opens instead. `came` gets what the server gave; when it refuses or
  /// doesn't answer, the player hears of it, and `came` never runs.
  using RewardsCallback = std::function<void(const std::vector<RewardItem1>&)>;
  void OpenLetterBox(RewardsCallback came);
  /// Rows of the price table, with how many of each.
  void Deal(const std::vector<std::pair<int, int>>& rows, RewardsCallback came);

  /// The entry to the festival's hamper; `opened` runs when it is there.
  void OpenHamper(std::function<void()> opened = {}) { hamper_.Show(std::move(opened)); }

 private:
  void ShowHamper() { hamper_.ShowHamper(); }
  void GetActivityResponse(const std::shared_ptr<const CCGetActivityResponse>& answer);
  void ResponseGetActivityContent(const std::shared_ptr<const CCHandleActivityContentResponse>& answer);
  void ResponseGetActivityExchange(const std::shared_ptr<const CCHandleActivityExchangeResponse>& answer);
  void ResponseOpenActivityBox(const std::shared_ptr<const CCOpenActivityBoxResponse>& answer, int asked);
  void ResponseGoodsDeal(const std::shared_ptr<const CCActivityGoodsDealResponse>& answer, int asked);
  void ResponseGetHamper(const std::shared_ptr<const CCGetHamperResponse>& answer) {
    hamper_.ResponseGetHamper(*answer);
  }
  void ResponseHandleHamper(const std::shared_ptr<const CCHandleHamperResponse>& answer) {
    hamper_.ResponseHandleHamper(*answer);
  }
  void TellLetters();
  bool IsThere() const;  ///< the server lists it, and its cue can be shown
  void Wait(RewardsCallback came, int asked);
  bool IsWaitingFor(int asked) const { return onRewards_ && asked == asked_; }
  template <class Answer>
  void End(const Answer& answer, int asked);

  RewardsCallback onRewards_;  ///< who waits for an answer
  int asked_ = 0;              ///< to the request with this number: an earlier one's may still come

  std::vector<int64_t> lettersBefore_;  ///< of each, when a box was paid for; empty once that is answered
  int boxRequest_ = 0;                  ///< the request for it
  int boxConnection_ = 0;               ///< by this line: after another one's login the answer never comes
  HamperGame hamper_;
};
