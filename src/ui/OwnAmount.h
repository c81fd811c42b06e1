#pragma once
#include "engine/tween/Tween.h"
#include "engine/ui/Label.h"

enum class Amount { Coins, Gems, Pieces };
std::span<const std::string_view> EnumNames(Amount);

/// Shows on a `common/Counter` what the player has, and counts up by itself when it has become more.
class OwnAmount : public Component {
 public:
  FIELDS(Component, of, label)
  Amount of = Amount::Coins;
  Ref<Label> label;
  int64_t hidden = 0;  ///< so much of it the player doesn't know of yet: a wheel still turns

  void Enable() override { Show(shown_ = Now()); }
  void Update(float dt) override;

 private:
  int64_t Now() const;
  void Show(int64_t amount);
  int64_t shown_ = 0, goal_ = 0;
  Tween counting_;
};
