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

  /// Tells the player that festival coins are missing. If the device has a store, opens it: its packs contain
  /// festival coins.
  static void HandleMissingCoins();
  using RewardsCallback = std::function<void(const std::vector<RewardItem1>&)>;
  /// Buys a letter box, or calls `HandleMissingCoins` if the coins don't suffice. `onRewards` gets the
  /// server's rewards. If the server refuses or doesn't answer, the player sees a message, and `onRewards` is
  /// never called.
  void OpenLetterBox(RewardsCallback onRewards);
  /// Buys or sells letters. `deals`: ids in `ActivityGoodsPriceData`, each with the number of letters.
  void BuyOrSellLetters(const std::vector<std::pair<int, int>>& deals, RewardsCallback onRewards);

  /// Opens the entry of the festival's hamper. `onOpened` runs when it is open.
  void OpenHamper(std::function<void()> onOpened = {}) { hamper_.Show(std::move(onOpened)); }

 private:
  void ShowHamper() { hamper_.ShowHamper(); }
  void GetActivityResponse(const std::shared_ptr<const CCGetActivityResponse>& answer);
  void ResponseGetActivityContent(const std::shared_ptr<const CCHandleActivityContentResponse>& answer);
  void ResponseGetActivityExchange(const std::shared_ptr<const CCHandleActivityExchangeResponse>& answer);
  void ResponseOpenActivityBox(const std::shared_ptr<const CCOpenActivityBoxResponse>& answer, int request);
  void ResponseGoodsDeal(const std::shared_ptr<const CCActivityGoodsDealResponse>& answer, int request);
  void ResponseGetHamper(const std::shared_ptr<const CCGetHamperResponse>& answer) {
    hamper_.ResponseGetHamper(*answer);
  }
  void ResponseHandleHamper(const std::shared_ptr<const CCHandleHamperResponse>& answer) {
    hamper_.ResponseHandleHamper(*answer);
  }
  void ShowLettersOfLostAnswer();
  bool IsListedAndDownloaded() const;
  void StartWaiting(RewardsCallback onRewards, int request);
  bool IsWaitingFor(int request) const { return onRewards_ && request == request_; }
  template <class Answer>
  void FinishRequest(const Answer& answer, int request);

  RewardsCallback onRewards_;  ///< callback for the answer; empty: no request is running
  int request_ = 0;            ///< number of that request: the answer to an older request may still arrive

  // ---- the last letter box, until its answer arrives
  std::vector<int64_t> lettersBefore_;  ///< how many of each letter the player had; empty after the answer
  int boxRequest_ = 0;                  ///< number of the request
  int boxConnection_ = 0;  ///< connection of the request: on another connection its answer never arrives
  HamperGame hamper_;
};
