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

/// The winter festival. The player earns coins in matches, gets letters for them, and exchanges whole words
/// for prizes. This class decides what is possible now, sends the requests and handles the answers;
/// `FestivalModel` provides the data.
class FestivalModule : public BusinessModule {
 public:
  FestivalModule();
  static FestivalModule* Get();

  void Create(const Args& args) override;
  void Show(const Arg& arg) override;

  /// Returns 1 while the festival runs, 0 when it is over but letters can still be exchanged for prizes, and
  /// -1 otherwise. `showWarning`: tells the player what is over.
  int CheckFestivalStatus(bool showWarning) const;
  bool IsFestivalAvailable() const;
  bool CanExchangePrize() const;

  /// Tells the player that festival coins are missing. Then opens the store, if the device has a store,
  /// because its packs contain festival coins.
  static void NeedCoins();
  /// Buys a letter box, or calls `NeedCoins` if the coins don't suffice. `came` gets the server's rewards. If
  /// the server refuses or doesn't answer, the player is notified, and `came` is never called.
  using RewardsCallback = std::function<void(const std::vector<RewardItem1>&)>;
  void OpenLetterBox(RewardsCallback came);
  /// Buys or sells letters. `rows`: ids in the price table, and how many of each.
  void Deal(const std::vector<std::pair<int, int>>& rows, RewardsCallback came);

  /// Opens the entry of the festival's hamper; `opened` runs when it is open.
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
  bool IsThere() const;  ///< the server lists the festival, and its cue is downloaded
  void Wait(RewardsCallback came, int asked);
  bool IsWaitingFor(int asked) const { return onRewards_ && asked == asked_; }
  template <class Answer>
  void End(const Answer& answer, int asked);

  RewardsCallback onRewards_;  ///< callback for the answer; empty: no request is running
  int asked_ = 0;              ///< number of that request: the answer to an older request may still arrive

  /// Number of each letter before the last box was bought; empty after the answer.
  std::vector<int64_t> lettersBefore_;
  int boxRequest_ = 0;     ///< number of the request for the box
  int boxConnection_ = 0;  ///< connection of that request: on another connection its answer never arrives
  HamperGame hamper_;
};
