#pragma once
#include <vector>

#include "engine/tween/Tween.h"
#include "engine/ui/Label.h"

/// The number on every `common/Counter`. It shows the player's balance if its sign is that of coins, gems or
/// piece coins, and if it has a plus button or `own` is true. Otherwise the screen that contains the number
/// sets the text. Coins that the player has won first fly to the balance, then the number counts up.
class BalanceLabel : public Component {
 public:
  FIELDS(Component, sign, label, plus, own)
  Ref<Sprite> sign;
  Ref<Label> label;
  Ref<Node> plus;
  bool own = false;  ///< this is a balance, although it has no plus button
  /// Part of the balance that must not be shown yet, such as a prize while the wheel still turns.
  int64_t hiddenAmount = 0;

  void Enable() override;
  void LateUpdate(float) override;

  /// Returns whether this shows the player's balance of the item type.
  bool ShowsBalanceOf(int type) const { return type >= 0 && type == type_; }
  /// Shows the same amount as `other`, and counts on from there.
  void CopyFrom(const BalanceLabel& other) { ShowAmount(targetAmount_ = other.shownAmount_); }
  /// Call when coins start to fly to this label. The number then counts up at `OnCoinsArrived`. If no coins
  /// arrive within 2 seconds, it changes as usual.
  void WaitForCoins();
  /// Call for each coin that arrives. The number counts up at the first coin, and each coin makes the sign
  /// grow for a moment.
  void OnCoinsArrived();

  /// Functions that return whether a reward is still being presented. While one returns true, a balance only
  /// counts up when coins arrive at it.
  static inline std::vector<bool (*)()> waitConditions;

 private:
  int64_t CurrentBalance() const;
  void ShowAmount(int64_t amount);
  void CountTo(int64_t amount);
  int type_ = -1;  // item type of the balance; -1: this is not a balance
  int64_t shownAmount_ = 0;
  int64_t targetAmount_ = 0;  // the label counts up to this amount
  double waitsUntil_ = 0;     // end of the wait for `OnCoinsArrived`: s, real time
  float labelWidth_ = 0;      // width of `label` when the text was set
  Tween counting_;
};
