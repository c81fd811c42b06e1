#pragma once
#include <vector>

#include "engine/tween/Tween.h"
#include "engine/ui/Label.h"

/// On every `common/Counter`. One with a plus and the sign of coins, gems or cue pieces is a balance: it
/// shows what the player has. What was won flies there first, then the amount counts up.
class BalanceLabel : public Component {
 public:
  FIELDS(Component, sign, label, plus, own)
  Ref<Sprite> sign;
  Ref<Label> label;
  Ref<Node> plus;
  bool own = false;    ///< a balance without a plus
  int64_t hidden = 0;  ///< so much of it the player doesn't know of yet: a wheel still turns

  void Enable() override;
  void LateUpdate(float) override;

  /// The balance of this type of item?
  bool Counts(int type) const { return type >= 0 && type == type_; }
  /// Shows what that one shows, and counts on from there.
  void StandFor(const BalanceLabel& other) { Write(goal_ = other.shown_); }
  /// Something is on its way here: nothing counts until it arrives.
  void Expect();
  /// It is here.
  void Arrive();

  /// While one of these is true, a dialog still holds what it gives: no balance changes before.
  static inline std::vector<bool (*)()> gives;

 private:
  int64_t Now() const;
  void Write(int64_t amount);
  void Count(int64_t to);
  int type_ = -1;  // of what it counts; -1: others write the amount
  int64_t shown_ = 0, goal_ = 0;
  double expected_ = 0;  // by the clock: until then something may arrive
  float room_ = 0;       // of the label, when it was written
  Tween counting_;
};
