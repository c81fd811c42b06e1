#pragma once
#include "core/module/BusinessModule.h"
#include "data/tables/offers/VipBonusData.h"

/// The player's VIP card and points, from the player's record.
struct VipModel {
  int Level = 1;  ///< the card, 1 to 6
  int CurrPoints = 0;
  /// Total points for the next card; -1: the card is the highest.
  int NextLevelNeedPoints = VipBonusData::kPointsForCard[0];
  bool LevelUpgraded = false;  ///< the player doesn't know about the new card yet
  int LevelBefore = 1;         ///< the card before the upgrade

  void Update(int lv, int points);

 private:
  bool isFirst_ = true;  ///< the first update of an account isn't an upgrade
};

/// Tells the player about a higher VIP card, after a match or a purchase. The message "Show" opens the VIP
/// page.
class VipModule : public BusinessModule {
 public:
  VipModule();
  void Create(const Args& args) override;
  void Show(const Arg& arg) override;
  const VipModel& Model() const { return model_; }

 private:
  void UpdateModel();
  /// Shows the new card if the player doesn't know about it yet. `isPurchase`: the card was reached by a
  /// purchase, not by a match.
  void ShowUpgrade(bool isPurchase);
  void LoginSuccess();

  VipModel model_;
  std::string account_;  ///< id of the player whose card `model_` describes
  /// The dialog about points that were moved from an earlier card (VipInheritDlgCtr) was queued or shown for
  /// this account.
  bool inheritanceShown_ = false;
};
