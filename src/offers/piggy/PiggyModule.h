#pragma once
#include <memory>

#include "core/module/BusinessModule.h"
#include "core/time/TimeUtil.h"
#include "proto/offers.fwd.h"
#include "proto/shop.fwd.h"

/// The piggy bank. A part of each entry fee goes into it, and the player breaks it to get all its coins. The
/// server can switch it off. Then the player has two more days to get the coins.
class PiggyModule : public BusinessModule {
 public:
  PiggyModule();
  static PiggyModule* Get();

  void Create(const Args& args) override;
  void Release() override;
  void Show(const Arg& arg) override;

  bool CanShowPiggy() const;
  /// Returns the time until the bank disappears: below 0 after that, `kStays` if no end is set.
  TimeSpan GetRemainingTime() const;
  static constexpr TimeSpan kStays{INT64_MAX};
  /// Starts the purchase that breaks the bank. Asks first if the bank is less than half full.
  void OnBreakPiggy();

 private:
  void LoginSuccess();
  void ResponseGetPiggyState(const std::shared_ptr<const CCGetPiggyStateResponse>& answer);
  void UpdateModel();
  void CheckLeaves();
  void Leave();
  void Break();
  void OnBought(const CCBuyItemResponse& answer);

  bool answered_ = false;  ///< the server has sent whether the bank is on
  bool Switcher = false;
  int coins_ = 0;  ///< coins in the bank at the last purchase: the answer may have no amount
};
