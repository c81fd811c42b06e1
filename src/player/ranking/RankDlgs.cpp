/*
 * Shows two dialogs about a weekly ranking: the player's result of last week, and the rules with
 * the prizes of the leagues. In both, `ShowIn` stores the ranking's type before it calls the base
 * method, so that `Init` can read it. The result dialog works out in `Init` whether there is a
 * prize and whether it can still be collected. The second answer sets the button's caption and
 * also decides whether closing the dialog sends a request.
 */
#include "player/ranking/RankDlgs.h"

#include <fmt/format.h>

#include <algorithm>

#include "core/sound/SoundManager.h"
#include "core/util/StrUtil.h"
#include "core/values/Dsp.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/NetData.h"
#include "data/match/PoolData.h"
#include "data/records/PlayerData.h"
#include "data/tables/play/League.h"
#include "data/tables/play/WeekRankRewardData.h"
#include "dialogs/rewards/PackRewardItem.h"
#include "net/DealMgr.h"
#include "player/ranking/RankGroupCtr.h"
#include "ui/SpriteName.h"

namespace {
int OwnLeague() { return GameData::Instance().playerData.league_lv; }
const WeekScoreStatis& LastWeek(int typeId) {
  return *GameData::Instance().netData.rankData.GetWeekSocreStatis(typeId, /*last=*/true);
}
/// "1st", "2nd", "23rd"
std::string Ordinal(int place) {
  // The tens digit is tested first, because 11, 12 and 13 end in "th" in spite of their last
  // digit: 112 has tens 1 and gives "112th", while 22 has tens 2 and ones 2 and gives "22nd".
  const int tens = place / 10 % 10, ones = place % 10;
  const char* ending = tens == 1 ? "th" : ones == 1 ? "st" : ones == 2 ? "nd" : ones == 3 ? "rd" : "th";
  return StrUtil::GetNumWithComma(place) + ending;
}
}  // namespace

// ---- last week

void RankResultDlgCtr::Create() {
  DlgPanel::Create();
  button->onClick.connect(*this, [this] { OnDone(); });
}

void RankResultDlgCtr::ShowIn(float duration, int typeId) {
  m_TypeId = typeId;
  ShowIn(duration);
}

void RankResultDlgCtr::Init() {
  const WeekScoreStatis& week = LastWeek(m_TypeId);
  const int firstPlaceRow = WeekRankRewardData::GetId(OwnLeague(), m_TypeId);
  // The prizes of one league and ranking lie in successive rows by place, so a `selfRank` of 2
  // reads the second row after that of the first place. A place without a row gives null.
  const auto* reward = WeekRankRewardData::GetDataById(firstPlaceRow + week.selfRank);
  const bool isInFirstThree = week.selfRank < 3;  // `selfRank` counts from 0
  // A high place isn't enough: the player must also have won something. Testing `reward` here lets
  // the code below use it wherever `hasPrize` is true.
  const bool hasPrize = isInFirstThree && week.selfItem.weeklyWinnings > 0 && reward;
  // A prize that was already collected is still shown with its lights and amount, but the button
  // then says "OK" and only closes the dialog.
  canGetPrize = hasPrize && GameData::Instance().netData.rankData.CanGetReward(m_TypeId);

  place->setText(Ordinal(week.selfRank + 1) + " place");
  // Winnings below 0 mean that the player has no result, so they are shown as 0.
  text->setText(fmt::format("{}, last week: {} won", RankingName(m_TypeId),
                            StrUtil::GetNumWithComma(std::max<int64_t>(week.selfItem.weeklyWinnings, 0))));
  for (const auto& light : lit) light->setActive(hasPrize);
  emblem->node().setActive(hasPrize && m_TypeId == Var::TYPE_LEAGUE_LV);
  emblem->setSprite(LeagueEmblem(OwnLeague()));
  none->node().setActive(!hasPrize);
  none->setText(Dsp::Rank_RESULT_DLG_NO_PRIZE_DSP);
  prize->setActive(hasPrize);
  if (hasPrize) {
    PackRewardItem::SetImage(icon, {reward->m_RewardType, 0, reward->m_Reward}, Vec2(82));
    amount->setText(StrUtil::GetNumWithComma(reward->m_Reward));
  }
  word->setText(canGetPrize ? "Get prize" : "OK");
  SoundManager::Instance().PlaySound2D(hasPrize ? SoundManager::win_ID : SoundManager::pop_up_ID);
}

/// Called when the player presses the button. The request for the prize opens another dialog, so it must wait
/// until this dialog has closed.
void RankResultDlgCtr::OnDone() {
  // Set before `OnClose`, which starts the closing. The callback holds a copy of the type instead
  // of `this`, so it doesn't depend on the dialog when it runs.
  if (canGetPrize)
    callBack_HideOver = [type = m_TypeId] {
      PoolData& match = GameData::Instance().poolData;
      // Type and rank are stored before the request goes out, so they are in place when the answer
      // arrives.
      match.rankRewardRequestType = type;
      match.rankRewardRequestRank = LastWeek(type).selfRank;
      DealMgr::Instance().GetWeekRankReward(type);
    };
  OnClose();
}

// ---- the rules

void RankRuleDlgCtr::ShowIn(float duration, int typeId) {
  m_Type = typeId;
  ShowIn(duration);
}

void RankRuleDlgCtr::Init() {
  constexpr int kLeaguesTab = 0, kRulesTab = 1;
  const bool isLeague = m_Type == Var::TYPE_LEAGUE_LV;
  title->setText(isLeague                    ? Dsp::RANK_RULE_TITLE_LEAGUE
                 : m_Type == Var::TYPE_WORLD ? Dsp::RANK_RULE_TITLE_WORLD
                                             : Dsp::RANK_RULE_TITLE_REGION);
  rule->setText(isLeague ? Dsp::RANK_LEAGUE_RULE : Dsp::RANK_WORLD_REGION_RULE);
  for (const auto& tab : tabRow) tab->setActive(isLeague);
  tabs->Open(isLeague ? kLeaguesTab : kRulesTab);
  // Other rankings have only the rules page, so their list needs no rows.
  if (!isLeague) return;
  list->Show(int(League::kAll.size()), "UI/LeagueInfoItem", [](Node& row, int index) {
    const League& league = League::kAll[size_t(index)];
    // A league ends one level before the next one begins: if the next starts at 31, this one ends
    // at 30. The highest league has no successor, and the comparison with the size keeps the code
    // from reading past the array.
    const size_t nextLeague = size_t(index) + 1;
    const std::string levels =  // "16-30", or "151+" for the highest league
        nextLeague == League::kAll.size()
            ? fmt::format("{}+", league.fromLevel)
            : fmt::format("{}-{}", league.fromLevel, League::kAll[nextLeague].fromLevel - 1);
    // The list names only the prize for the first place of each league.
    const int firstPlaceRow = WeekRankRewardData::GetId(index, Var::TYPE_LEAGUE_LV);
    const auto* reward = WeekRankRewardData::GetDataById(firstPlaceRow);
    const auto label = [&row](const char* path) { return row.find(path)->get<Label>(); };
    row.get<Sprite>()->setSprite(index == OwnLeague() ? "kit:row_own" : "kit:row");
    row.find("emblem")->get<Sprite>()->setSprite(LeagueEmblem(index));
    label("name")->setText(league.name);
    label("name")->color = league.color;
    label("levels")->setText("Level " + levels);
    // A league without a reward row shows the coin icon and the amount 0.
    row.find("prize/icon")
        ->get<Sprite>()
        ->setSprite(SpriteName::CurrencyIcon(reward ? reward->m_RewardType : Var::ITEM_TYPE_COIN));
    label("prize/amount")->setText(StrUtil::GetNumWithComma(reward ? reward->m_Reward : 0));
  });
}
