#pragma once
#include "dialogs/rewards/RewardItem1.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Label.h"
#include "ui/VipRewardNumCtr.h"

/// Something that was given, in the light: its picture, how much of it, its name. Knows every type of item.
/// `common/Reward` is the small form, `rewards/Large` the one that fills a dialog.
class PackRewardItem : public Component {
 public:
  FIELDS(Component, icon, amount, name, shadow, vip, sign, room, cueLength, cueTilt)

  Ref<Sprite> icon;
  Ref<Label> amount, name;
  Maybe<Sprite> shadow;                 ///< lies below the picture
  Maybe<VipRewardNumCtr> vip;           ///< the large form writes the VIP card's part below the amount
  Maybe<Sprite> sign;                   ///< a cue's class
  Vec2 room{106, 88};                   ///< the picture fills it in its own proportions
  float cueLength = 136, cueTilt = 38;  ///< a cue lies across it

  void UpdateUI(const RewardItem1& reward);
  void UpdateUI(int type, int id, int64_t num, int64_t preNum, float vipBet) {
    UpdateUI({type, id, num, preNum, vipBet});
  }
  const RewardItem1& Shown() const { return reward_; }

  /// Springs out after `delay` seconds; then its amount counts up.
  void SpringOut(float delay);
  static constexpr float kSpring = 0.35f, kCount = 0.5f;  ///< seconds that this takes
  /// The amount as it is, whatever still counts.
  void ShowAmount();
  /// To the counter that it belongs to.
  void FlyToCounter();

  /// For views of their own: the picture of a thing, as large as fits into `room`; and its way home.
  static void SetPicture(const Ref<Sprite>& icon, const RewardItem1& thing, Vec2 room);
  static void FlyToCounter(const RewardItem1& thing, Sprite& icon);

 private:
  void UpdateIcon();
  std::string Text(int64_t num) const;

  RewardItem1 reward_;
  Tween spring_, count_;
};
