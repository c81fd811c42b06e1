#pragma once
#include <vector>

#include "engine/tween/Tween.h"
#include "engine/ui/Label.h"

/// The number on every `common/Counter`. With a plus button and the sign of coins, gems or piece coins, it
/// shows the player's balance; otherwise its owner sets the text. Coins that the player has won first fly to
/// the balance, then the number counts up.
class BalanceLabel : public Component {
 public:
  FIELDS(Component, sign, label, plus, own)
  Ref<Sprite> sign;
  Ref<Label> label;
  Ref<Node> plus;
  bool own = false;    ///< this is a balance, although it has no plus button
  int64_t hidden = 0;  ///< amount that is not shown yet: a prize, while the wheel still turns

  void Enable() override;
  void LateUpdate(float) override;

  /// Returns whether this shows the player's balance of the item type.
  bool Counts(int type) const { return type >= 0 && type == type_; }
  /// Shows the same amount as `other`, and counts on from there.
  void StandFor(const BalanceLabel& other) { Write(goal_ = other.shown_); }
  /// Call when coins start to fly to this label: it then counts up after `Arrive`, or after 2 seconds.
  void Expect();
  /// Call when the coins have arrived.
  void Arrive();

  /// Functions that return whether a reward is still being presented. While one returns true, no balance
  /// counts up.
  static inline std::vector<bool (*)()> gives;

 private:
  int64_t Now() const;
  void Write(int64_t amount);
  void Count(int64_t to);
  int type_ = -1;  // item type of the balance; -1: this is not a balance
  int64_t shown_ = 0, goal_ = 0;
  double expected_ = 0;  // the label waits for `Arrive` until then: s, real time
  float room_ = 0;       // width of the label when its text was set
  Tween counting_;
};
