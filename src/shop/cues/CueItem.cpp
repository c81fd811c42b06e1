/*
 * Fills both sides of a cue's card from the cue's table record and the player's own data. Each
 * `UpdateUI` stores the cue's id, and the handlers connected in `Create` read that id when they
 * run, so a card can be given another cue by calling `UpdateUI` again. Both sides take their
 * values and energy from the same helpers, which keeps their figures equal. A tap changes no data
 * here: it sends a request or opens a dialog, and the card shows the result at a later `UpdateUI`.
 */
#include "shop/cues/CueItem.h"

#include <fmt/format.h>

#include <algorithm>

#include "analytics/Flurry.h"
#include "core/util/StrUtil.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/AssetData.h"
#include "data/records/PlayerData.h"
#include "data/tables/items/CueData.h"
#include "data/tables/items/FragmentData.h"
#include "net/DealMgr.h"
#include "shop/cues/CueInfoDlgCtr.h"
#include "shop/cues/CueUpgradeDlg.h"
#include "ui/SpriteName.h"
#include "ui/host/DlgPanelCtr.h"

namespace {
// The value at which a bar is full: 7 sets the slider to 0.7.
constexpr float kMaxStat = 10;

const AssetData& Assets() { return GameData::Instance().assetData; }

/// Returns force, aim, spin and time of the cue. `level` -1: the level that the player's cue has.
std::array<int, 4> StatsOf(const CueData& cue, int level = -1) {
  const DD_Cue* ownedCue = Assets().Get_DDCue(cue.m_Id);
  if (level < 0) level = ownedCue ? ownedCue->level : 0;
  // A level without values falls back to those of level 0. The fallback is evaluated even when it
  // isn't needed, so each cue must have values for level 0.
  const auto stats = cue.GetProperty(level).value_or(*cue.GetProperty(0));
  return {stats.Force, stats.Aim, stats.Spin, stats.Time};
}

/// Returns how much energy the cue has left: 0 to 1.
float EnergyOf(const CueData& cue) {
  // A permanent cue counts as full, and so does one with a capacity of 0, which would otherwise
  // divide by zero. A cue with 30 of 50 left gives 0.6.
  return cue.IsPermanent() || cue.m_Durability == 0
             ? 1
             : float(Assets().GetDurability(cue)) / float(cue.m_Durability);
}
}  // namespace

void ShowCueStats(const std::array<Ref<Node>, 4>& stats, const CueData& cue, int level) {
  const auto values = StatsOf(cue, level);
  for (size_t i = 0; i < stats.size(); ++i) {
    stats[i]->find("value")->get<Label>()->setText(std::to_string(values[i]));
    stats[i]->find("bar")->get<Slider>()->setValue(float(values[i]) / kMaxStat);
  }
}

void CueItem::Create() {
  upgradeBtn->onClick.connect(*this, [this] { DlgPanelCtr::Open<CueUpgradeDlg>(0.5f, cueId_); });
}

void CueItem::UpdateUI(const CueData& cue) {
  cueId_ = cue.m_Id;
  const DD_Cue* ownedCue = Assets().Get_DDCue(cue.m_Id);
  const bool inUse = ownedCue && GameData::Instance().playerData.cue_id == cue.m_Id;
  row->setSprite(inUse ? "kit:row_own" : "kit:row");
  // The clamp keeps the index within the first four names, whatever level the table contains.
  badge->setSprite(SpriteName::CUE_LV_SPRITE_NAMES[size_t(std::clamp(cue.m_Level, 0, 3))]);
  title->setText(cue.m_name);
  SpriteName::SetCueSprite(picture, cue.m_Id);
  level->node().setActive(ownedCue != nullptr);
  // Levels count from 0 in the data but from 1 on the screen, so level 0 reads "Lv. 1".
  if (ownedCue) level->setText(fmt::format("Lv. {}", ownedCue->level + 1));

  ShowCueStats(stats, cue);
  energy->setValue(EnergyOf(cue));
  autoCharge->setActive(Assets().IsCueAutoCharge(cue));

  // The cast gives both pointers the same type, which the braced list needs. An icon and its
  // number appear or disappear together.
  for (Widget* widget : {coin.get(), static_cast<Widget*>(coinBack.get())})
    widget->node().setActive(cue.m_CoinBack > 0);
  for (Widget* widget : {star.get(), static_cast<Widget*>(exp.get())})
    widget->node().setActive(cue.m_ExpAdd > 0);
  // The gap separates two bonuses, so it goes when either is missing.
  gap->node().setActive(cue.m_CoinBack > 0 && cue.m_ExpAdd > 0);
  coinBack->setText(cue.Str_CoinBack);
  exp->setText(cue.Str_ExpAdd);
  UpdateUI_Fragment(cue);
  UpdateUI_Upgrade(cue, ownedCue);
  buyBtn->UpdateUI(cue);
}

void CueItem::UpdateUI_Upgrade(const CueData& cue, const DD_Cue* ownedCue) {
  upgradeBtn->node().setActive(ownedCue != nullptr);
  if (!ownedCue) return;
  // `m_MaxLv` is itself a level that can be reached: if it is 5, a cue at level 4 can still be
  // upgraded, and one at level 5 can't.
  const bool canUpgrade = ownedCue->level < cue.m_MaxLv;
  upgradeBtn->setClickable(canUpgrade);
  upgradeBtn->node().find("caption")->get<Label>()->setText(canUpgrade ? "Upgrade" : "Max");
}

void CueItem::UpdateUI_Fragment(const CueData& cue) {
  // Pieces matter only until the player owns the cue. After that, the card looks like that of any
  // other cue, without covers.
  const bool isInPieces = cue.m_Type == CueData::TYPE_BOX && !Assets().IsOwnCue(cue);
  const int piece = isInPieces ? FragmentData::GetFragmentIdByCueId(cue.m_Id) : -1;
  // 4 is the whole cue: no cover hides its image.
  const int ownedPieces = isInPieces ? std::clamp(Assets().GetFragmentNum(piece), 0, 4) : 4;
  pieces->setActive(isInPieces);
  if (isInPieces) pieceIcon->setSprite(fmt::format("cues:Fragment{}", piece));
  pieceNum->setText(fmt::format("{} / 4", ownedPieces));
  // Green when the player has all pieces, otherwise yellow
  pieceNum->color = ownedPieces == 4 ? Color{0.651f, 0.961f, 0.416f, 1} : Color{1, 0.886f, 0.478f, 1};
  // Covers go in order from the first: with 2 pieces, covers 0 and 1 are hidden, while 2 and 3
  // stay and get their images.
  for (int i = 0; i < 4; ++i) {
    Sprite& cover = *covers[size_t(i)];
    cover.node().setActive(i >= ownedPieces);
    // The names of the images count from 0, the levels of cues in pieces from 1.
    if (i >= ownedPieces) cover.setSprite(fmt::format("shop:cover{}_{}", std::max(cue.m_Level - 1, 0), i));
  }
}

// ---- the back of the card

void CueItemBack::Create() {
  chargeBtn->onClick.connect(*this, [this] { OnRecharge(); });
  about->onClick.connect(*this, [this] { ShowInfo(CueInfoDlgCtr::kProperties); });
  aboutEnergy->onClick.connect(*this, [this] { ShowInfo(CueInfoDlgCtr::kEnergy); });
  // Switching on or off sends a request at once, and the toggle is set from the player's data at
  // the next `UpdateUI`.
  autoCharge->onChange.connect(*this, [this](bool on) {
    DealMgr::Instance().CueChargeRequest(cueId_,
                                         on ? Var::CUE_OPERATE_OPEN_CHARGE : Var::CUE_OPERATE_CLOSE_CHARGE);
  });
}

void CueItemBack::UpdateUI(const CueData& cue) {
  cueId_ = cue.m_Id;
  title->setText(cue.m_name);
  const auto stats = StatsOf(cue);
  numbers[0]->setText("+" + cue.Str_CoinBack);
  numbers[1]->setText("+" + cue.Str_ExpAdd);
  // The first two numbers are the bonuses, so force goes to index 2 and time to index 5.
  for (size_t i = 0; i < stats.size(); ++i) numbers[i + 2]->setText(std::to_string(stats[i]));
  energy->setValue(EnergyOf(cue));
  energyLeft->setText(
      cue.IsPermanent() ? "Endless" : fmt::format("{}/{}", Assets().GetDurability(cue), cue.m_Durability));
  // Recharging makes sense only for a cue that the player owns and that can run out. For others,
  // the toggle and its caption are hidden, and the button can't be clicked.
  const bool usesEnergy = Assets().IsOwnCue(cue) && !cue.IsPermanent();
  charge->setText(StrUtil::GetNumWithComma(cue.IsPermanent() ? 0 : cue.m_Charge));
  chargeBtn->setClickable(usesEnergy && !cue.IsFullDurability());
  autoCharge->node().setActive(usesEnergy);
  autoCaption->setActive(usesEnergy);
  // This only displays the stored state. With a notification, it would count as a change by the
  // player, and `onChange` would send a request.
  autoCharge->set(Assets().IsCueAutoCharge(cue), /*notify=*/false);
  buyBtn->UpdateUI(cue);
}

void CueItemBack::OnRecharge() {
  const CueData* cue = CueData::GetCueDataById(cueId_);
  // Checked again at the tap, because the cue may have been recharged since the button was last
  // updated.
  if (!Assets().IsOwnCue(*cue) || cue->IsFullDurability()) return;
  if (DealMgr::Instance().IsCoinEnough(cue->m_Charge))
    return DealMgr::Instance().CueChargeRequest(cueId_, Var::CUE_OPERATE_CHARGE);
  Flurry::LogStoreOpened(Flurry::CHARGESOURCE_CUE);  // `IsCoinEnough` has opened the store
}

void CueItemBack::ShowInfo(int type) const {
  DlgPanelCtr::Open<CueInfoDlgCtr>(0.5f, type, *CueData::GetCueDataById(cueId_));
}
