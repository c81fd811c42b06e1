/*
 * Shows a cue with a cover over each missing piece, and plays one of two animations. `ShowIn`
 * stores the cue and the replacement, and `Init` resets everything that an earlier showing has
 * moved, then branches: a new piece goes through `LiftCover`, a replacement through
 * `ShowReplacement`. Both use `animation_`, so only one of them runs at a time. `canCompose_`
 * carries the result to `OnDone`, which decides whether closing the dialog also makes the cue.
 */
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
constexpr float kLiftDelay = 1, kLiftSeconds = 1.5f;  // s: how long a cover waits, and lifts off
/// Where the covers move when they lift off, in design units from the middle.
constexpr std::array<Vec2, 4> kCoverTargets{{{-380, 230}, {-300, 260}, {300, 260}, {380, 230}}};
}  // namespace

void CueDlgCtr::Create() {
  DlgPanel::Create();
  // `LiftCover` moves the covers away, so `Init` needs these positions to put them back.
  for (size_t i = 0; i < covers.size(); ++i) coverPositions_[i] = covers[i]->node().position();
  done->onClick.connect(*this, [this] { OnDone(); });
}

void CueDlgCtr::ShowIn(float duration, int cueId, std::optional<RewardItem1> replacement) {
  cueId_ = cueId;
  replacement_ = std::move(replacement);
  ShowIn(duration);
}

void CueDlgCtr::Init() {
  // A sequence left from an earlier showing would go on moving the covers and could still set
  // `canCompose_`.
  animation_.kill();
  canCompose_ = false;
  const CueData& cue = *CueData::GetCueDataById(cueId_);
  const AssetData& assets = GameData::Instance().assetData;
  const bool isOwned = assets.IsOwnCue(cue);
  // Levels 1, 2 and 3 give 0, 1 and 2. The clamp keeps other levels within the texts and cover
  // sprites: level 0 also gives 0.
  const int box = std::clamp(cue.m_Level - 1, 0, 2);  // each class of cues has its kind of box
  // This number already includes the new piece.
  const int piece = FragmentData::GetFragmentIdByCueId(cueId_),
            ownedPieces = std::clamp(assets.GetFragmentNum(piece), 0, 4);
  badge->setSprite(SpriteName::CUE_LV_SPRITE_NAMES[size_t(std::clamp(cue.m_Level, 0, 3))]);
  heading->setText(replacement_ ? "A spare piece" : "A new piece!");
  title->setText(cue.m_name);
  text->setText(isOwned        ? Dsp::CUE_DLG_OWNED_DSP
                : replacement_ ? "You have all four pieces of this cue!"
                               : Dsp::CUE_DLG_GET_FRAGMENT_DSP[size_t(box)]);
  SpriteName::SetCueSprite(picture, cueId_);
  ShowCueStats(stats, cue);
  coinBack->setText(cue.Str_CoinBack);
  exp->setText(cue.Str_ExpAdd);
  doneWord->setText("Done");
  glow->setAlpha(0);
  glints->setAlpha(0);

  for (size_t i = 0; i < covers.size(); ++i) {
    Node& cover = covers[i]->node();
    // Pieces are uncovered from the left of the array: with 3 owned, only cover 3 stays here, and
    // `LiftCover` then brings back cover 2 to lift it off.
    cover.setActive(!isOwned && int(i) >= ownedPieces);
    cover.setPosition(coverPositions_[i]);
    cover.setEuler({0, 0, 0});
    cover.setScale(1);
    covers[i]->setSprite(fmt::format("shop:cover{}_{}_L", box, i));
    pieceIcons[i]->setSprite(fmt::format("cues:Fragment{}", piece));
  }
  pieces->setActive(!replacement_);
  instead->setActive(replacement_.has_value());
  if (replacement_) {
    ShowReplacement();
    // No cover lifts off in this branch, so the button can offer the cue at once if the player has
    // four pieces but hasn't made it yet.
    canCompose_ = !isOwned && ownedPieces == 4;
    if (canCompose_) doneWord->setText("Get");
  } else {
    // With 3 pieces owned, the dialog first says "2 of 4", and "3 of 4" after the lift.
    ShowPieces(std::max(ownedPieces - 1, 0));  // the new piece appears when its cover has lifted off
    if (ownedPieces > 0) LiftCover(size_t(ownedPieces - 1), ownedPieces);
  }
  SoundManager::Instance().PlaySound2D(SoundManager::pop_up_ID);
}

void CueDlgCtr::ShowPieces(int ownedPieces) {
  for (int i = 0; i < 4; ++i) {
    pieceIcons[size_t(i)]->setGrey(i >= ownedPieces);
    pieceIcons[size_t(i)]->color = Color{1, 1, 1, i >= ownedPieces ? 0.5f : 1};
  }
  pieceNum->setText(fmt::format("{} of 4", ownedPieces));
}

// `index` is the new piece, `ownedPieces` the number including it, so `index` is `ownedPieces` -
// 1.
void CueDlgCtr::LiftCover(size_t index, int ownedPieces) {
  Node& cover = covers[index]->node();
  cover.setActive(true);
  Node& icon = pieceIcons[index]->node();
  glow->node().setX(coverPositions_[index].x);
  glints->node().setX(coverPositions_[index].x);
  SoundManager::Instance().PlaySound2D(SoundManager::open_cueFragment_ID);
  animation_ = sequence(*this);
  // The cover waits 1 s, then moves, turns and shrinks together for 1.5 s, while the light reaches
  // full strength in half that time. At 2.5 s the piece counts as owned, and its icon swells and
  // shrinks back until 2.8 s.
  animation_.wait(kLiftDelay);
  animation_.append(tween(*this, localPosition(cover), Vec3(kCoverTargets[index], 0), kLiftSeconds));
  animation_.join(tween(*this, euler(cover), Vec3(0, 0, 90), kLiftSeconds));
  animation_.join(tween(*this, uniformScale(cover), 0.2f, kLiftSeconds));
  animation_.join(tween(*this, alpha(*glow), 1.0f, kLiftSeconds / 2));
  animation_.join(tween(*this, alpha(*glints), 1.0f, kLiftSeconds / 2));
  animation_.call([this, index, ownedPieces] {
    covers[index]->node().setActive(false);
    ShowPieces(ownedPieces);
    // Until this step runs, the button still says "Done" and a click only closes the dialog, even
    // with four pieces.
    canCompose_ = ownedPieces == 4;
    if (canCompose_) doneWord->setText("Get");
  });
  animation_.append(tween(*this, uniformScale(icon), 1.3f, 0.15f));
  animation_.append(tween(*this, uniformScale(icon), 1.0f, 0.15f));
  animation_.realTime();
}

/// Shows what the player gets instead of the piece. It slides up from below.
void CueDlgCtr::ShowReplacement() {
  PackRewardItem::SetImage(insteadIcon, *replacement_, {36, 36});
  insteadNum->setText("+" + StrUtil::GetNumWithComma(replacement_->Num));
  // The slide starts 28 units below its end, at -59.
  constexpr float kFinalY = -31, kStartY = kFinalY - 28;
  instead->setPosition({0, kStartY, 0});
  animation_ = sequence(*this);
  animation_.wait(0.5f).append(tween(*this, localPosition(*instead), Vec3(0, kFinalY, 0), 0.5f));
  animation_.realTime();
}

void CueDlgCtr::ForceHide() {
  // Stops the sequence, so that its later steps don't change a hidden dialog.
  animation_.kill();
  DlgPanel::ForceHide();
}

void CueDlgCtr::OnDone() {
  // The deal starts when the dialog has hidden. The callback keeps its own copy of the id, so a
  // later `ShowIn` can't change which cue is made.
  if (canCompose_)
    callBack_HideOver = [id = cueId_] { DealMgr::Instance().ComposeCue(*CueData::GetCueDataById(id)); };
  OnClose();
}
