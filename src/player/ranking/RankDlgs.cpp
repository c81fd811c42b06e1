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
  return *GameData::Instance().netData.rankData.GetWeekSocreStatis(typeId, true);
}
/// "1st", "2nd", "23rd"
std::string Ordinal(int place) {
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
  const auto* reward =
      WeekRankRewardData::GetDataById(WeekRankRewardData::GetId(OwnLeague(), m_TypeId) + week.selfRank);
  const bool won = week.selfRank <= 2 && week.selfItem.weeklyWinnings > 0 && reward;
  canGetPrize = won && GameData::Instance().netData.rankData.CanGetReward(m_TypeId);

  place->setText(Ordinal(week.selfRank + 1) + " place");
  text->setText(fmt::format("{}, last week: {} won", RankingName(m_TypeId),
                            StrUtil::GetNumWithComma(std::max<int64_t>(week.selfItem.weeklyWinnings, 0))));
  for (const auto& light : lit) light->setActive(won);
  emblem->node().setActive(won && m_TypeId == Var::TYPE_LEAGUE_LV);
  emblem->setSprite(fmt::format("league:League_{}", std::clamp(OwnLeague(), 0, 6)));
  none->node().setActive(!won);
  none->setText(Dsp::Rank_RESULT_DLG_NO_PRIZE_DSP);
  prize->setActive(won);
  if (won) {
    PackRewardItem::SetImage(icon, {reward->m_RewardType, 0, reward->m_Reward}, Vec2(82));
    amount->setText(StrUtil::GetNumWithComma(reward->m_Reward));
  }
  word->setText(canGetPrize ? "Get prize" : "OK");
  SoundManager::Instance().PlaySound2D(won ? SoundManager::win_ID : SoundManager::pop_up_ID);
}

/// Requests the prize after this dialog has closed, because another dialog shows the prize.
void RankResultDlgCtr::OnDone() {
  if (canGetPrize)
    callBack_HideOver = [type = m_TypeId] {
      PoolData& match = GameData::Instance().poolData;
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
  const bool league = m_Type == Var::TYPE_LEAGUE_LV;
  title->setText(league                      ? Dsp::RANK_RULE_TITLE_LEAGUE
                 : m_Type == Var::TYPE_WORLD ? Dsp::RANK_RULE_TITLE_WORLD
                                             : Dsp::RANK_RULE_TITLE_REGION);
  rule->setText(league ? Dsp::RANK_LEAGUE_RULE : Dsp::RANK_WORLD_REGION_RULE);
  for (const auto& tab : tabRow) tab->setActive(league);
  tabs->Open(league ? 0 : 1);
  if (!league) return;
  list->Show(int(League::kAll.size()), "UI/LeagueInfoItem", [](Node& row, int index) {
    const League& league = League::kAll[size_t(index)];
    const bool last = size_t(index) + 1 == League::kAll.size();
    const std::string to = last ? "+" : fmt::format("-{}", League::kAll[size_t(index) + 1].fromLevel - 1);
    const auto* reward =
        WeekRankRewardData::GetDataById(WeekRankRewardData::GetId(index, Var::TYPE_LEAGUE_LV));
    const auto label = [&row](const char* path) { return row.find(path)->get<Label>(); };
    row.get<Sprite>()->setSprite(index == OwnLeague() ? "kit:row_own" : "kit:row");
    row.find("emblem")->get<Sprite>()->setSprite(fmt::format("league:League_{}", index));
    label("name")->setText(league.name);
    label("name")->color = league.color;
    label("levels")->setText(fmt::format("Level {}{}", league.fromLevel, to));
    row.find("prize/icon")
        ->get<Sprite>()
        ->setSprite(SpriteName::CurrencyIcon(reward ? reward->m_RewardType : Var::ITEM_TYPE_COIN));
    label("prize/amount")->setText(StrUtil::GetNumWithComma(reward ? reward->m_Reward : 0));
  });
}
