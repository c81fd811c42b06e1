/*
 * Draws the seven day cards from the player's reward states and lets the player take a reward that
 * is ready. A tap on a ready card runs `onGet`, which leads to `RequestReward`; this sends the
 * request and shows `NetWaiting`. `OnResponse_GetReward` hides it again and either animates the
 * card or opens `OperationResponseDlgCtr` with the refusal. `requestedDay_` links the two steps,
 * because the card to animate is found through it.
 */
#include "dialogs/bonus/DailyBounsDlgCtr.h"

#include <fmt/format.h>

#include "core/sound/SoundManager.h"
#include "core/util/StrUtil.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "data/tables/offers/DailyBounsData.h"
#include "dialogs/rewards/OperationResponseDlgCtr.h"
#include "engine/ui/UiTweens.h"
#include "net/DealMgr.h"
#include "proto/offers.h"
#include "ui/host/DlgPanelCtr.h"
#include "ui/inf/NetWaiting.h"

namespace {
constexpr Color kDarkBrown{0.165f, 0.086f, 0, 1};  // readable on the golden card of today
constexpr float kTakenAlpha = 0.5f;                // of the icon and the texts of a taken reward

// `day` counts from 0. A day without a table row gives an empty reward, so callers need no null
// check.
RewardItem1 RewardOf(int day) {
  const auto* row = DailyBounsData::GetDataById(day);
  return row ? RewardItem1{row->m_Type, row->m_ItemId, row->m_Num} : RewardItem1{};
}
}  // namespace

void DailyBounsItem::UpdateUI(int index, int state) {
  state_ = state;
  const bool isToday = state == Var::DAILYBOUNS_UNREWARD, isTaken = state == Var::DAILYBOUNS_REWARDED;
  SetItemVisible(later, !isToday && !isTaken);
  SetItemVisible(today, isToday);
  SetItemVisible(taken, isTaken);
  SetItemVisible(check, isTaken);
  // Undoes the enlarged start of `AnimateTaking` in case its tween was cut short.
  check->setScale(1);

  const RewardItem1 reward = RewardOf(index);
  day->setText(fmt::format("Day {}", index + 1));
  day->color = isToday ? kDarkBrown : Color{1, 0.973f, 0.902f, isTaken ? 0.6f : 1};
  PackRewardItem::SetImage(icon, reward, isToday ? roomToday : room);
  icon->setGrey(isTaken);
  icon->setAlpha(isTaken ? kTakenAlpha : 1);
  amount->fontSize = isToday ? 22 : 17;
  amount->setText(StrUtil::FormatQuantity(reward.Num));
  amount->setAlpha(isTaken ? kTakenAlpha : 1);
  if (!name) return;
  name->setText(reward.Name());
  name->setAlpha(isTaken ? kTakenAlpha : 1);
}

void DailyBounsItem::AnimateTaking(const RewardItem1& reward) {
  PackRewardItem::FlyToBalance(reward, *icon);
  tween(*this, alpha(*icon), kTakenAlpha, 0.6f);  // `FlyToBalance` has hidden the icon
  SetItemVisible(check, true);
  check->setScale(3);
  tween(*this, uniformScale(*check), 1.0f, 0.3f).ease(Ease::QuadIn);
}

void DailyBounsDlgCtr::Create() {
  DlgPanel::Create();
  for (size_t i = 0; i < items.size(); ++i) items[i]->onGet = [this, i] { RequestReward(int(i)); };
}

void DailyBounsDlgCtr::Refresh() {
  const auto& states = GameData::Instance().playerData.other_data.dailyBouns_States;
  const Vec3 toLowerRightCorner(62, -52, 0);  // from the middle of a card
  SetItemVisible(hand, false);
  for (size_t i = 0; i < items.size(); ++i) {
    // A card beyond the end of the list counts as not ready: with 3 states, cards 3 to 6 look like
    // later days.
    const int state = i < states.size() ? states[i] : int(Var::DAILYBOUNS_CANNOT_REWARD);
    items[i]->UpdateUI(int(i), state);
    // The hand stays hidden if no card is ready. If several are, it ends up at the last one.
    if (state != Var::DAILYBOUNS_UNREWARD) continue;
    SetItemVisible(hand, true);
    hand->setPosition(items[i]->node().position() + toLowerRightCorner);
  }
  // The article depends on the first letter, and only capitals count as vowels: "Emerald" gets
  // "an", while "emerald" or an empty name gets "a".
  const std::string lastReward = RewardOf(int(items.size()) - 1).Name();
  const bool startsWithVowel =
      !lastReward.empty() && std::string_view("AEIOU").find(lastReward[0]) != std::string_view::npos;
  text->setText(fmt::format("Get {} [ffe27a]{}[-] for free by playing the game\nfor 7 consecutive days!",
                            startsWithVowel ? "an" : "a", lastReward));
  vipBadge->UpdateUi(Var::VIP_BONUS_ID_DAILY_BONUS);
}

void DailyBounsDlgCtr::RequestReward(int day) {
  requestedDay_ = day;
  DealMgr::Instance().GetDailyBouns(day);
  NetWaiting::Show(*this);
}

bool DailyBounsDlgCtr::OnResponse_GetReward(const CCGetRewardResponse& answer) {
  if (answer.type() != Var::REWARD_TYPE_DAILYBOUNS || requestedDay_ < 0 || !M_IsVisible()) return false;
  // Resetting the day makes a second answer to the same request fail the check above.
  const int day = std::exchange(requestedDay_, -1);
  NetWaiting::Hide(*this);
  if (answer.result() != Var::RESULT_OK) {
    auto* refusal =
        DlgPanelCtr::Open<OperationResponseDlgCtr>(/*duration=*/0.5f, Var::OPERATION_GET_FREE_REWARD);
    if (refusal) refusal->OnResponse_GetFreeReward(answer);
    return true;
  }
  // Must come before `AnimateTaking`, because `UpdateUI` sets the check mark's scale and the
  // icon's alpha and would overwrite the start of the animation.
  Refresh();
  items[size_t(day)]->AnimateTaking(RewardItem1::ConvertFrom(answer.item()));
  SoundManager::Instance().PlaySound2D(SoundManager::newCue_ID);
  return true;
}
