/*
 * Keeps a displayed number in step with one of the player's balances, raising it gradually and
 * lowering it at once. `Enable` picks the balance from the sign's sprite; after that, `LateUpdate`
 * compares it with the shown and target amounts. A rise waits for the deadline set by
 * `WaitForCoins` and for all `waitConditions`, whereas `OnCoinsArrived` skips both.
 */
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
int ItemTypeOf(std::string_view spriteName) {
  return spriteName == "kit:coin"    ? int(Var::ITEM_TYPE_COIN)
         : spriteName == "kit:gem"   ? int(Var::ITEM_TYPE_GEM)
         : spriteName == "kit:piece" ? int(Var::ITEM_TYPE_CUE_FRAG_COIN)
                                     : -1;
}

/// Returns three digits and a unit: 123K, 1.23M. Rounds down.
std::string ShortNumber(int64_t num) {
  // The caller passes at least 100,000, so three digits are always left: 1,234,567 gives whole 1
  // and thousandths 234, hence 1.23M; 12,345,678 gives 12.3M.
  const auto [unit, name] = num < 1000000      ? std::pair(1000, "K")
                            : num < 1000000000 ? std::pair(1000000, "M")
                                               : std::pair(1000000000, "B");
  const int64_t whole = num / unit, thousandths = num % unit / (unit / 1000);
  return whole < 10    ? fmt::format("{}.{:02}{}", whole, thousandths / 10, name)
         : whole < 100 ? fmt::format("{}.{}{}", whole, thousandths / 100, name)
                       : fmt::format("{}{}", whole, name);
}
}  // namespace

int64_t BalanceLabel::CurrentBalance() const {
  const PlayerData& player = GameData::Instance().playerData;
  const int64_t balance = type_ == Var::ITEM_TYPE_COIN  ? player.coin
                          : type_ == Var::ITEM_TYPE_GEM ? player.gem
                                                        : player.cuePieceNum;
  // The clamp matters when the player owns less than the hidden part: 100 with 300 hidden shows 0.
  return std::max<int64_t>(balance - hiddenAmount, 0);
}

void BalanceLabel::Enable() {
  // With -1, `LateUpdate` leaves the text to the screen that owns it.
  type_ = own || plus->activeSelf() ? ItemTypeOf(sign->spriteName) : -1;
  if (type_ < 0) return;
  waitsUntil_ = 0;
  counting_.kill();
  ShowAmount(targetAmount_ = CurrentBalance());
}

/// Shows the whole number, or its short form where the whole number would be too small to read.
void BalanceLabel::ShowAmount(int64_t amount) {
  constexpr float kMinFontSize = 13;
  shownAmount_ = amount;
  labelWidth_ = label->size.x;
  label->setText(StrUtil::GetNumWithComma(amount));
  // The long form must be set first, because the scale is measured on it: font size 20 at scale
  // 0.6 gives 12, so the short form replaces it.
  if (amount >= 100000 && label->fontSize * label->textScale() < kMinFontSize)
    label->setText(ShortNumber(amount));
}

void BalanceLabel::CountTo(int64_t amount) {
  constexpr float kCountSeconds = 0.5f;
  counting_.kill();
  targetAmount_ = amount;
  // Starts from the amount now visible, so a count that replaces a running one doesn't jump.
  counting_ =
      tweenCount(*this, shownAmount_, amount, kCountSeconds, [this](int64_t now) { ShowAmount(now); });
  counting_.realTime();
}

void BalanceLabel::LateUpdate(float) {
  if (type_ < 0) return;
  // The label gets its width only after it was shown.
  if (label->size.x != labelWidth_) ShowAmount(shownAmount_);
  const int64_t balance = CurrentBalance();
  if (balance < shownAmount_) {  // the player has paid: no counting
    counting_.kill();
    ShowAmount(targetAmount_ = balance);
    return;
  }
  // An equal target means that a count to this balance is running or done; without this check the
  // tween would restart each frame.
  if (balance == targetAmount_ || clockNow().real <= waitsUntil_) return;
  const bool isRewardPresented = std::any_of(waitConditions.begin(), waitConditions.end(),
                                             [](auto isPresenting) { return isPresenting(); });
  if (!isRewardPresented) CountTo(balance);
}

void BalanceLabel::WaitForCoins() {
  constexpr double kArrivalTimeout = 2;
  waitsUntil_ = clockNow().real + kArrivalTimeout;
}

void BalanceLabel::OnCoinsArrived() {
  waitsUntil_ = 0;
  // Later coins find the target already raised and only pulse the sign.
  if (const int64_t balance = CurrentBalance(); balance > targetAmount_) CountTo(balance);
  tween(*sign, uniformScale(sign->node()), 1.0f, 0.2f).from(1.25f).realTime();
}
