#pragma once
#include <memory>

#include "core/module/BusinessModule.h"
#include "core/time/TimeUtil.h"
#include "proto/offers.fwd.h"
#include "proto/shop.fwd.h"

/// The piggy bank. Each match adds coins to it, in proportion to the entry fee. The player breaks it to get
/// all its coins. The server can switch the bank off. Then the player has two more days to get the coins.
class PiggyModule : public BusinessModule {
 public:
  PiggyModule();
  static PiggyModule* Get();

  void Create(const Args& args) override;
  void Release() override;
  void Show(const Arg& arg) override;

  bool CanShowPiggy() const;
  /// Returns the time until the bank disappears: below 0 after that, `kNoEnd` if no end is set.
  TimeSpan GetRemainingTime() const;
  static constexpr TimeSpan kNoEnd{INT64_MAX};
  /// Starts the purchase that breaks the bank. If the bank is less than half full, the player must confirm.
  void OnBreakPiggy();

 private:
  void LoginSuccess();
  void ResponseGetPiggyState(const std::shared_ptr<const CCGetPiggyStateResponse>& answer);
  void UpdateModel();
  void UpdateVisibility();
  void HideBank();
  void StartPurchase();
  void OnBought(const CCBuyItemResponse& answer);

  bool isStateKnown_ = false;  ///< the server has sent `Switcher`
  bool Switcher = false;       ///< the server has switched the bank on
  int coinsAtPurchase_ = 0;    ///< coins in the bank at the last purchase: the server's answer may omit them
};
