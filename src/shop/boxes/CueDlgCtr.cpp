#include "shop/boxes/CueDlgCtr.h"

#include <fmt/format.h>

#include <algorithm>

#include "core/sound/SoundManager.h"
#include "core/util/StrUtil.h"
#include "core/values/Dsp.h"
#include "data/GameData.h"
#include "data/records/AssetData.h"
#include "data/tables/items/CueData.h"
#include "data/tables/items/FragmentData.h"
#include "dialogs/rewards/PackRewardItem.h"
#include "net/DealMgr.h"
#include "shop/cues/CueItem.h"
#include "ui/SpriteName.h"

namespace {
constexpr float kBefore = 1, kLift = 1.5f;  // seconds
constexpr std::array<Vec2, 4> kAway{{{-380, 230}, {-300, 260}, {300, 260}, {380, 230}}};
}  // namespace

void CueDlgCtr::Create() {
  DlgPanel::Create();
  for (size_t i = 0; i < covers.size(); ++i) rest_[i] = covers[i]->node().position();
  done->onClick.connect(*this, [this] { OnDone(); });
}

void CueDlgCtr::ShowIn(float duration, int cueId, std::optional<RewardItem1> given) {
  cueId_ = cueId;
  given_ = std::move(given);
  ShowIn(duration);
}

void CueDlgCtr::Init() {
  lift_.kill();
  composes_ = false;
  const CueData& cue = *CueData::GetCueDataById(cueId_);
  const AssetData& own = GameData::Instance().assetData;
  const bool owned = own.IsOwnCue(cue);
  const int piece = FragmentData::GetFragmentIdByCueId(cueId_),
            has = std::clamp(own.GetFragmentNum(piece), 0, 4);
  badge->setSprite(SpriteName::CUE_LV_SPRITE_NAMES[size_t(std::clamp(cue.m_Level, 0, 3))]);
  heading->setText(given_ ? "A spare piece" : "A new piece!");
  title->setText(cue.m_name);
  text->setText(owned    ? Dsp::CUE_DLG_OWNED_DSP
                : given_ ? "You have all four pieces of this cue!"
                         : Dsp::CUE_DLG_GET_FRAGMENT_DSP[size_t(std::clamp(cue.m_Level - 1, 0, 2))]);
  SpriteName::SetCueSprite(picture, cueId_);
  ShowCueStats(stats, cue);
  coinBack->setText(cue.Str_CoinBack);
  exp->setText(cue.Str_ExpAdd);
  doneWord->setText("Done");
  glow->setAlpha(0);
  glints->setAlpha(0);

  for (size_t i = 0; i < covers.size(); ++i) {
    Node& cover = covers[i]->node();
    cover.setActive(!owned && int(i) >= has);
    cover.setPosition(rest_[i]);
    cover.setEuler({0, 0, 0});
    cover.setScale(1);
    covers[i]->setSprite(fmt::format("shop:cover{}_{}_L", std::clamp(cue.m_Level - 1, 0, 2), i));
    pieceIcons[i]->setSprite(fmt::format("cues:Fragment{}", piece));
  }
  pieces->setActive(!given_);
  instead->setActive(given_.has_value());
  if (given_) {
    ShowInstead();
    composes_ = !owned && has == 4;
    if (composes_) doneWord->setText("Get");
  } else {
    ShowPieces(std::max(has - 1, 0));
    if (has > 0) LiftCover(size_t(has - 1), has);
  }
  SoundManager::Instance().PlaySound2D(SoundManager::pop_up_ID);
}

void CueDlgCtr::ShowPieces(int has) {
  for (int i = 0; i < 4; ++i) {
    pieceIcons[size_t(i)]->setGrey(i >= has);
    pieceIcons[size_t(i)]->color = Color{1, 1, 1, i >= has ? 0.5f : 1};
  }
  pieceNum->setText(fmt::format("{} of 4", has));
}

void CueDlgCtr::LiftCover(size_t which, int has) {
  Node& cover = covers[which]->node();
  cover.setActive(true);
  Node& icon = pieceIcons[which]->node();
  glow->node().setX(rest_[which].x);
  glints->node().setX(rest_[which].x);
  SoundManager::Instance().PlaySound2D(SoundManager::open_cueFragment_ID);
  lift_ = sequence(*this);
  lift_.wait(kBefore);
  lift_.append(tween(*this, localPosition(cover), Vec3(kAway[which], 0), kLift));
  lift_.join(tween(*this, euler(cover), Vec3(0, 0, 90), kLift));
  lift_.join(tween(*this, uniformScale(cover), 0.2f, kLift));
  lift_.join(tween(*this, alpha(*glow), 1.0f, kLift / 2));
  lift_.join(tween(*this, alpha(*glints), 1.0f, kLift / 2));
  lift_.call([this, which, has] {
    covers[which]->node().setActive(false);
    ShowPieces(has);
    composes_ = has == 4;
    if (composes_) doneWord->setText("Get");
  });
  lift_.append(tween(*this, uniformScale(icon), 1.3f, 0.15f));
  lift_.append(tween(*this, uniformScale(icon), 1.0f, 0.15f));
  lift_.realTime();
}

/// Shows what the player gets instead of the piece; it slides up into its place.
void CueDlgCtr::ShowInstead() {
  PackRewardItem::SetPicture(insteadIcon, *given_, {36, 36});
  insteadNum->setText("+" + StrUtil::GetNumWithComma(given_->Num));
  constexpr float kPlace = -31;
  instead->setPosition({0, kPlace - 28, 0});
  lift_ = sequence(*this);
  lift_.wait(0.5f).append(tween(*this, localPosition(*instead), Vec3(0, kPlace, 0), 0.5f));
  lift_.realTime();
}

void CueDlgCtr::ForceHide() {
  lift_.kill();
  DlgPanel::ForceHide();
}

void CueDlgCtr::OnDone() {
  if (composes_)
    callBack_HideOver = [id = cueId_] { DealMgr::Instance().ComposeCue(*CueData::GetCueDataById(id)); };
  OnClose();
}
