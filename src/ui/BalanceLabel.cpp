#include "ui/BalanceLabel.h"

#include <fmt/format.h>

#include <algorithm>

#include "core/util/StrUtil.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "engine/base/Loop.h"
#include "engine/ui/UiTweens.h"

namespace {
int TypeOf(std::string_view sign) {
  return sign == "kit:coin"    ? int(Var::ITEM_TYPE_COIN)
         : sign == "kit:gem"   ? int(Var::ITEM_TYPE_GEM)
         : sign == "kit:piece" ? int(Var::ITEM_TYPE_CUE_FRAG_COIN)
                               : -1;
}

/// Returns three digits and a unit: 123K, 1.23M. Rounds down.
std::string Short(int64_t num) {
  const auto [unit, name] = num < 1000000      ? std::pair(1000, "K")
                            : num < 1000000000 ? std::pair(1000000, "M")
                                               : std::pair(1000000000, "B");
  const int64_t whole = num / unit, rest = num % unit / (unit / 1000);
  return whole < 10    ? fmt::format("{}.{:02}{}", whole, rest / 10, name)
         : whole < 100 ? fmt::format("{}.{}{}", whole, rest / 100, name)
                       : fmt::format("{}{}", whole, name);
}
}  // namespace

int64_t BalanceLabel::Now() const {
  const PlayerData& player = GameData::Instance().playerData;
  const int64_t has = type_ == Var::ITEM_TYPE_COIN  ? player.coin
                      : type_ == Var::ITEM_TYPE_GEM ? player.gem
                                                    : player.cuePieceNum;
  return std::max<int64_t>(has - hidden, 0);
}

void BalanceLabel::Enable() {
  type_ = own || plus->activeSelf() ? TypeOf(sign->spriteName) : -1;
  if (type_ < 0) return;
  expected_ = 0;
  counting_.kill();
  Write(goal_ = Now());
}

/// Shows the whole number, or its short form where the whole number would be too small to read.
void BalanceLabel::Write(int64_t amount) {
  constexpr float kSmallest = 13;
  shown_ = amount;
  room_ = label->size.x;
  label->setText(StrUtil::GetNumWithComma(amount));
  if (amount >= 100000 && label->fontSize * label->printedScale() < kSmallest) label->setText(Short(amount));
}

void BalanceLabel::Count(int64_t to) {
  constexpr float kSeconds = 0.5f;
  counting_.kill();
  goal_ = to;
  counting_ = tweenCount(*this, shown_, to, kSeconds, [this](int64_t now) { Write(now); });
  counting_.realTime();
}

void BalanceLabel::LateUpdate(float) {
  if (type_ < 0) return;
  if (label->size.x != room_) Write(shown_);  // the label gets its width only after it was shown
  const int64_t now = Now();
  if (now < shown_) {  // the player has paid: no counting
    counting_.kill();
    Write(goal_ = now);
  } else if (now != goal_ && clockNow().real > expected_ &&
             std::none_of(gives.begin(), gives.end(), [](auto still) { return still(); })) {
    Count(now);
  }
}

void BalanceLabel::Expect() {
  constexpr double kArrivalTimeout = 2;
  expected_ = clockNow().real + kArrivalTimeout;
}

void BalanceLabel::Arrive() {
  expected_ = 0;
  if (const int64_t now = Now(); now > goal_) Count(now);
  tween(*sign, uniformScale(sign->node()), 1.0f, 0.2f).from(1.25f).realTime();
}
