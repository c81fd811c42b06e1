#pragma once
#include "dialogs/rewards/RewardItem1.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Label.h"
#include "ui/VipRewardNumCtr.h"

/// A reward with its icon, amount and name, for all types of items. `common/Reward` is its small layout,
/// `rewards/Large` the large layout that fills a dialog.
class PackRewardItem : public Component {
 public:
  FIELDS(Component, icon, amount, name, shadow, vip, sign, room, cueLength, cueTilt)

  Ref<Sprite> icon;
  Ref<Label> amount, name;
  Maybe<Sprite> shadow;                 ///< below the icon
  Maybe<VipRewardNumCtr> vip;           ///< only in the large layout: the VIP bonus, below the amount
  Maybe<Sprite> sign;                   ///< a cue's class
  Vec2 room{106, 88};                   ///< the icon is as large as fits into this size
  float cueLength = 136, cueTilt = 38;  ///< of a cue in the large layout: design units, degrees

  void UpdateUI(const RewardItem1& reward);
  void UpdateUI(int type, int id, int64_t num, int64_t preNum, float vipBet) {
    UpdateUI({type, id, num, preNum, vipBet});
  }
  const RewardItem1& Shown() const { return reward_; }  ///< the reward from the last `UpdateUI`

  /// Lets the reward pop up after `delay` seconds. Then its amount counts up from 0.
  void PopUp(float delay);
  static constexpr float kPopUpSeconds = 0.35f, kCountSeconds = 0.5f;
  /// Shows the full amount at once and stops the counting.
  void ShowAmount();
  /// Lets the icon fly to the balance that the reward belongs to.
  void FlyToBalance();

  // ---- for other views with an icon
  /// Shows the icon of a reward, as large as fits into `room`.
  static void SetImage(const Ref<Sprite>& icon, const RewardItem1& reward, Vec2 room);
  /// Lets a copy of the icon fly to the balance that the reward belongs to, and hides the icon. Does
  /// nothing for a type of item that can't fly, see `ShowingWidgetMgr::OnGetReward`.
  static void FlyToBalance(const RewardItem1& reward, Sprite& icon);

 private:
  void UpdateIcon();
  std::string AmountText(int64_t num) const;

  RewardItem1 reward_;
  Tween popUpAnimation_, countAnimation_;
};
