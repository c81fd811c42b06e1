#pragma once
#include <memory>

#include "core/module/BusinessModule.h"
#include "core/time/TimeUtil.h"
#include "proto/offers.fwd.h"
#include "proto/shop.fwd.h"

/// The piggy bank: a share of each entry fee goes in, and the player breaks it to get it all. The server
/// keeps it and may close it; what is in it then can still be had for two days.
class PiggyModule : public BusinessModule {
 public:
  PiggyModule();
  static PiggyModule* Get();

  void Create(const Args& args) override;
  void Release() override;
  void Show(const Arg& arg) override;

  bool CanShowPiggy() const;
  /// Until it goes; below 0 when it has gone.
  TimeSpan GetRemainingTime() const;
  static constexpr TimeSpan kStays{INT64_MAX};
  /// Asks first when there is little in it.
  void OnBreakPiggy();

 private:
  void LoginSuccess();
  void ResponseGetPiggyState(const std::shared_ptr<const CCGetPiggyStateResponse>& answer);
  void UpdateModel();
  void CheckLeaves();
  void Leave();
  void Break();
  void OnBought(const CCBuyItemResponse& answer);

  bool answered_ = false;  ///< the server has said whether there is one
  bool Switcher = false;
  int coins_ = 0;  ///< in the bank that was broken last: the answer need not say it
};
