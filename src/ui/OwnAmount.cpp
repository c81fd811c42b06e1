/*
 * Compares the player's balance with the label on each update: a drop below the shown number
 * appears at once, a rise is counted up by a delayed tween. `goal_` is where the count is heading
 * and `shown_` what the label reads now.
 */
#include "ui/OwnAmount.h"

#include <array>

#include "core/util/StrUtil.h"
#include "data/GameData.h"
#include "data/records/PlayerData.h"

std::span<const std::string_view> EnumNames(Amount) {
  static constexpr std::array<std::string_view, 3> names{"Coins", "Gems", "Pieces"};
  return names;
}

int64_t OwnAmount::Now() const {
  const PlayerData& player = GameData::Instance().playerData;
  return (of == Amount::Coins ? player.coin : of == Amount::Gems ? player.gem : player.cuePieceNum) - hidden;
}

void OwnAmount::Show(int64_t amount) {
  counting_.kill();
  goal_ = shown_ = amount;
  label->setText(StrUtil::GetNumWithComma(amount));
}

void OwnAmount::Update(float) {
  const int64_t now = Now();
  if (now == goal_) return;
  // Tests `shown_`, not `goal_`: at 120 on the way from 100 to 200, a fall to 150 still counts up.
  if (now < shown_) return Show(now);  // paid: at once
  counting_.kill();
  goal_ = now;
  constexpr float kFlight = 0.4f, kCount = 0.7f;  // what was won flies here first
  counting_ =
      tweenCount(*this, shown_, now, kCount,
                 [this](int64_t amount) { label->setText(StrUtil::GetNumWithComma(shown_ = amount)); })
          .delay(kFlight)
          .realTime();
}
