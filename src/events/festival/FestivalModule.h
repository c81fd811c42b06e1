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

  /// Results of `CheckFestivalStatus`. `kOnlyExchange`: the festival is over, but letters can still be
  /// exchanged for prizes. `kUnavailable`: that is over, too, or the festival's images are missing.
  static constexpr int kRunning = 1, kOnlyExchange = 0, kUnavailable = -1;
  /// `showWarning`: if the festival is over, a message says so, and whether letters can still be exchanged.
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

  /// Opens the festival's hamper. `onOpened` runs when its first dialog opens.
  void OpenHamper(std::function<void()> onOpened = {}) { hamper_.Show(std::move(onOpened)); }

 private:
  // ---- handlers of the module's messages
  void ShowHamper() { hamper_.ShowHamper(); }  ///< pays for a hamper, then shows its board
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

  // ---- the last letter box that the player has bought
  /// How many of each letter the player had before; empty after the server's answer.
  std::vector<int64_t> letterCountsBeforeBox_;
  int boxRequest_ = 0;     ///< number of the request
  int boxConnection_ = 0;  ///< connection of the request: on another connection its answer never arrives

  HamperGame hamper_;
};
