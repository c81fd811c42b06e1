#pragma once
#include "core/module/BusinessModule.h"
#include "data/tables/offers/VipBonusData.h"

/// The player's VIP standing, from the record that the server keeps.
struct VipModel {
  int Level = 1;  ///< the card, 1 to 6
  int CurrPoints = 0;
  int NextLevelNeedPoints = VipBonusData::kNeeded[0];  ///< -1: this is the highest
  bool LevelUpgraded = false;                          ///< not yet told
  int LevelBefore = 1;                                 ///< the card that it rose from

  void Update(int lv, int points);

 private:
  bool isFirst_ = true;  ///< who has just come in has not risen
};

/// Tells the player about a higher VIP card, once what they are doing has come to its end, and shows the VIP
/// page: the message "Show".
class VipModule : public BusinessModule {
 public:
  VipModule();
  void Create(const Args& args) override;
  void Show(const Arg& arg) override;
  const VipModel& Model() const { return model_; }

 private:
  void UpdateModel();
  void TellRise(bool isBought);  ///< else a result has brought it
  void LoginSuccess();

  VipModel model_;
  std::string account_;  ///< whose it is
  bool inheritanceShown_ = false;
};
