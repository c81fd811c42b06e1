/*
 * Fills the profile's widgets from two records that belong to the caller. `Show` stores pointers
 * to them and then draws everything, so it must run before `UpdateUI`, which follows both pointers
 * without a check. A tab change redraws only the statistics, read again from the stored player.
 * The ring is either animated or set at once, and both ways go through the same function.
 */
#include "player/profile/ProfileBody.h"

#include <fmt/format.h>

#include <algorithm>

#include "core/util/StrUtil.h"
#include "data/records/AssetData.h"
#include "data/records/PlayerData.h"
#include "data/tables/items/CueData.h"
#include "data/tables/offers/VipBonusData.h"
#include "data/tables/play/ExpData.h"
#include "data/tables/play/League.h"
#include "ui/SpriteName.h"

namespace {
constexpr float kRingAnimation = 0.6f;  // seconds
// Multiplies in 64 bits, because `count * 100` would overflow an int from 21,474,837 on. The
// division rounds down: 2 of 3 gives 66. A player without matches gets 0 instead of a division by
// zero.
int Percent(int count, int total) { return total > 0 ? int(int64_t(count) * 100 / total) : 0; }
}  // namespace

void ProfileBody::Create() {
  tabs->onTab.connect(*this, [this](int) { ShowStatistics(/*animated=*/true); });
}

void ProfileBody::Show(const PlayerData& player, const AssetData& assets) {
  player_ = &player;
  assets_ = &assets;
  UpdateUI();
  tabs->Open();
}

void ProfileBody::UpdateUI() {
  const PlayerData& player = *player_;
  avatar->UpdateUi(player);
  SpriteName::UpdateFlag(flag, player.region);
  name->setText(player.name);
  id->setText("ID:" + StrUtil::FormatInsertRight(player.id, "-", /*span=*/4));
  lv->setText(std::to_string(player.lv));
  level->setValue(float(player.lv_progress));
  const int levelRow = player.lv - 1;  // the table counts levels from 0
  // Null if the table has no row for this level; the label then stays empty.
  const ExpData* levelData = ExpData::Datas().At(levelRow);
  points->setText(levelData ? fmt::format("{} / {}",
                                          StrUtil::GetNumWithComma(ExpData::GetExpInLv(levelRow, player.exp)),
                                          StrUtil::GetNumWithComma(levelData->m_Value))
                            : "");
  emblem->setSprite(
      fmt::format("league:League_{}", std::clamp(player.league_lv, 0, int(League::kAll.size()) - 1)));
  league->setText(std::string(League::At(player.league_lv).name) + " League");
  league->color = League::At(player.league_lv).color;
  const int card = VipBonusData::CardOf(player.vipData.level);
  SpriteName::UpdateVipSpriteSmall(vipCard, card);
  vip->setText(fmt::format("VIP {}", card));
  winnings->setText(StrUtil::GetNumWithComma(player.totalWinCoins));
  ShowCue();
  ShowStatistics(/*animated=*/false);
}

void ProfileBody::ShowStatistics(bool animated) {
  // A tab can report a change before `Show` has stored a player.
  if (!player_) return;
  const Statis& statistics = tabs->Current() == 0 ? player_->statis_8ball : player_->statis_9ball;
  won->setText(StrUtil::GetNumWithComma(statistics.win));
  played->setText(fmt::format("of {} played", StrUtil::GetNumWithComma(statistics.PlayCount())));
  streak->setText(StrUtil::GetNumWithComma(statistics.winstreak));
  potted->setText(StrUtil::GetNumWithComma(statistics.ballsPot));
  cups->setText(StrUtil::GetNumWithComma(statistics.tournamentWin));

  const int wonPercent = Percent(statistics.win, statistics.PlayCount());
  const auto show = [this, wonPercent](float progress) {
    ring->fillAmount = float(wonPercent) / 100 * progress;
    // Adding 0.5 rounds to the nearest whole number: 25% at half the animation is 12.5 and shows
    // as 13%, while the ring is filled to 0.125.
    percent->setText(fmt::format("{}%", int(float(wonPercent) * progress + 0.5f)));
  };
  if (animated) {
    // Stops the former animation first, or two of them would write to the same ring and label
    // after a quick change of tabs.
    ringAnimation_.kill();
    show(0);
    ringAnimation_ = tween(*this, 0, 1, kRingAnimation, show);
  } else if (!ringAnimation_.playing()) {
    // A running animation is left to finish. Setting the full ring here would make it jump ahead
    // and then back.
    show(1);
  }
}

void ProfileBody::ShowCue() {
  const CueData* data = CueData::GetCueDataById(player_->cue_id);
  // Null if the records don't hold this cue; the labels below then show level 1 and no matches.
  const DD_Cue* owned = assets_->Get_DDCue(player_->cue_id);
  if (!data) return;
  SpriteName::SetCueSprite(cue, player_->cue_id);
  cueClass->setSprite(std::string("kit:") +
                      SpriteName::CUE_LV_SPRITE_NAMES[size_t(std::clamp(data->m_Level, 0, 3))]);
  cueName->setText(data->m_name);
  // The record counts levels from 0, so a stored 0 is shown as "Lv. 1".
  cueLevel->setText(fmt::format("Lv. {}", owned ? owned->level + 1 : 1));
  cueTimes->setText(StrUtil::GetNumWithComma(owned ? owned->use_times : 0));
  cueWins->setText(fmt::format("{}%", owned ? Percent(owned->win_times, owned->use_times) : 0));
}
