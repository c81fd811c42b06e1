#include "player/profile/PlayerOwnCueDlgCtr.h"

#include <fmt/format.h>

#include <algorithm>

#include "core/util/NameInText.h"
#include "core/util/StrUtil.h"
#include "data/GameData.h"
#include "data/tables/items/CueData.h"
#include "ui/GameMgr.h"

namespace {
/// Returns whether the cue has a button: the player already has the cue and can use it, or the cue is for
/// sale. During a match, the player can't buy cues.
bool HasButton(const CueData& cue) {
  const bool inMatch = GameMgr::Exists() && GameMgr::Instance().IsInPlay();
  return GameData::Instance().assetData.IsOwnCue(cue) || (!inMatch && cue.m_Price > 0);
}
}  // namespace

void OwnedCueItem::UpdateUI(const DD_Cue& owned, bool inUse) {
  const CueData& cue = *CueData::GetCueDataById(owned.id);
  card->UpdateUI(cue);
  // The card shows this player's data of the cue. Replace it with the other player's data.
  ShowCueStats(card->stats, cue, owned.level);
  card->row->setSprite(inUse ? "kit:row_own" : "kit:row");
  card->level->node().setActive(true);
  card->level->setText(fmt::format("Lv. {}", owned.level + 1));
  card->energy->setValue(
      cue.IsPermanent() || cue.m_Durability <= 0 ? 1 : float(owned.durability) / float(cue.m_Durability));
  card->autoCharge->setActive(owned.autoCharge);
  card->pieces->setActive(false);
  for (const auto& cover : card->covers) cover->node().setActive(false);
  card->buyBtn->node().setActive(HasButton(cue));
  card->upgradeBtn->node().setActive(false);
  times->setText(StrUtil::GetNumWithComma(owned.use_times));
  wins->setText(
      fmt::format("{}%", owned.use_times > 0 ? int64_t(owned.win_times) * 100 / owned.use_times : 0));
}

void PlayerOwnCueDlgCtr::ShowIn(float duration, const std::string& playerName, const AssetData& assets,
                                int cueInUse) {
  playerName_ = playerName;
  cueInUse_ = cueInUse;
  cues_.clear();
  for (const auto& [key, cue] : assets.cues) cues_.push_back(cue);
  std::ranges::sort(cues_, std::greater(), [cueInUse](const DD_Cue& cue) {
    return std::tuple(cue.id == cueInUse, CueData::GetCueDataById(cue.id)->m_Level, cue.id);
  });
  ShowIn(duration);
}

void PlayerOwnCueDlgCtr::Init() {
  title->setText(NameInText(playerName_) + "'s Cues");
  list->Show(int(cues_.size()), "Brenn/OwnedCueItem", [this](Node& row, int index) {
    const DD_Cue& cue = cues_[size_t(index)];
    row.get<OwnedCueItem>()->UpdateUI(cue, cue.id == cueInUse_);
  });
}
