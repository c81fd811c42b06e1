#pragma once
#include <vector>

#include "engine/ui/Label.h"
#include "engine/ui/Widget.h"
#include "ui/BalanceLabel.h"

/// A small counter at the left edge. It slides in, counts up to the new amount of an item, and slides out.
class UIShowingWidget : public Component {
 public:
  FIELDS(Component, itemSprite, numLabel, addNumLabel)
  Ref<Sprite> itemSprite;
  Ref<Label> numLabel, addNumLabel;

  static constexpr float TweenDuration = 0.4f, ShowingDuration = 1;

  /// `currNum`: amount that the player has now, including the new `num`.
  void Show(int type, int id, int64_t num, int64_t currNum, Vec3 from, Vec3 to);

 private:
  void Count(int64_t prevNum, int64_t currNum);
};

/// Shows where a reward goes. Coins, gems and piece coins fly from the dialog to a visible balance
/// (`BalanceLabel`), other items fly to the menu button that opens their screen. If there is neither, the
/// item flies to a counter at the left edge. Call `OnGetReward` when the player has taken a reward, with the
/// world position of the item's icon.
class ShowingWidgetMgr : public Component {
 public:
  static ShowingWidgetMgr* Instance();

  /// Returns false if nothing flies: this type of item has no counter, or `id` or `num` is below -1.
  bool OnGetReward(int type, int id, int64_t num, Vec3 srcPos);
  /// Shows only the counter. During a match and its result, the counter waits until the player is in the
  /// menu.
  void ShowWidget(int type, int id, int64_t num);
  void Update(float) override;

  /// Functions that return how many of an item the player has, for items that only a feature knows (hamper
  /// and festival coins). Below 0: the function doesn't know this type.
  static inline std::vector<int64_t (*)(int type, int id)> amountGetters;

 private:
  struct WaitingReward {
    int type, id;
    int64_t num;
  };
  /// A copy of a balance that a dialog covers.
  struct BalanceCopy {
    Ref<BalanceLabel> balance;  ///< the copy
    Ref<BalanceLabel> covered;  ///< the original
    Sequence fades;             ///< fades the copy in, and later out
  };
  size_t FindFreeSlot() const;
  bool FlyToBalance(int type, int64_t num, Vec3 srcPos);
  Ref<BalanceLabel> ShowBalanceCopy(BalanceLabel& covered);
  void ReturnToCoveredBalances();
  bool FlyToButton(int type, int id, Vec3 srcPos);
  Node& FlyIcon(int type, int id, Vec3 from, Vec3 to);
  void ShowWidget(int type, int id, int64_t num, size_t slot);
  /// The positions for counters at the left edge, from the top. Each contains the icon that flies there, then
  /// the counter. Empty references are free positions.
  std::vector<Ref<Node>> slots_;
  std::vector<WaitingReward> waitingRewards_;  ///< for the counters that wait until the match is over
  std::vector<BalanceCopy> balanceCopies_;
};
