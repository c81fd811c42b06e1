#include "shop/cues/CueUpgradeDlg.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <utility>

#include "core/sound/SoundManager.h"
#include "core/util/StrUtil.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/AssetData.h"
#include "data/records/PlayerData.h"
#include "data/tables/items/CueData.h"
#include "engine/ui/UiTweens.h"
#include "net/NetMgr.h"
#include "net/TakePlayer.h"
#include "platform/Platform.h"
#include "proto/shop.h"
#include "ui/SpriteName.h"
#include "ui/host/UIMgr2D.h"
#include "ui/inf/NetWaiting.h"

namespace {
// Seconds. The last piece coin arrives when the cue is largest.
constexpr float kApart = 0.3f, kFlight = 0.7f, kSwell = 2, kBack = 0.1f;
constexpr float kBoom = 0.3f;  // the sound of the burst begins this long before the cue is back in its size
constexpr float kFade = 0.5f;
constexpr float kLarge = 1.3f;

float Part(float from, float seconds, float now) { return std::clamp((now - from) / seconds, 0.0f, 1.0f); }
}  // namespace

void CueUpgradeDlg::Create() {
  DlgPanel::Create();
  upgradeBtn->onClick.connect(*this, [this] { OnUpgrade(); });
  NetMgr::Instance().messages.On<CCUpgradeCueResponse, CCUpgradeCueRequest>(
      *this, [this](auto& answer, auto* asked) {
        const int64_t before = GameData::Instance().playerData.cuePieceNum;
        // Also if the dialog has been closed meanwhile, because the piece coins are spent.
        if (answer.result() == Var::RESULT_OK) TakePlayer(answer);
        // The answer may not contain the cue's id.
        const bool isThis =
            (asked && asked->cue_id() == cueId_) || (answer.has_cue_id() && answer.cue_id() == cueId_);
        ResponseUpgradeCue(isThis, answer.result(), before);
      });
}

void CueUpgradeDlg::ShowIn(float duration, int cueId) {
  cueId_ = cueId;
  ShowIn(duration);
}

int CueUpgradeDlg::Level() const {
  const DD_Cue* mine = GameData::Instance().assetData.Get_DDCue(cueId_);
  return mine ? mine->level : 0;
}

void CueUpgradeDlg::Init() {
  EndAnims();
  const CueData& data = *CueData::GetCueDataById(cueId_);
  badge->setSprite(SpriteName::CUE_LV_SPRITE_NAMES[size_t(std::clamp(data.m_Level, 0, 3))]);
  title->setText(data.m_name);
  SpriteName::SetCueSprite(cue, cueId_);
  ownedCueFragNum->setText(StrUtil::GetNumWithComma(GameData::Instance().playerData.cuePieceNum));
  UpdateLevelLabel();
  UpdateBtn();

  const auto now = data.GetProperty(Level()).value_or(*data.GetProperty(0));
  const auto next = data.GetProperty(Level() + 1).value_or(now);
  const std::pair<int, int> values[] = {
      {now.Force, next.Force}, {now.Aim, next.Aim}, {now.Spin, next.Spin}, {now.Time, next.Time}};
  for (size_t i = 0; i < properties.size(); ++i) properties[i]->Init(values[i].first, values[i].second);
}

void CueUpgradeDlg::Refresh() {
  if (!anims_) Init();
}

void CueUpgradeDlg::UpdateLevelLabel() {
  const CueData& data = *CueData::GetCueDataById(cueId_);
  const bool rises = Level() < data.m_MaxLv;
  levelFrom->setText(rises ? fmt::format("Level {}", Level() + 1) : "Level Max");
  levelTo->setText(fmt::format("Level {}", Level() + 2));
  levelTo->node().setActive(rises);
  arrow->setActive(rises);
  upgradeCost->setText(std::to_string(rises ? data.GetUpgradeCost(Level()) : 0));
}

void CueUpgradeDlg::UpdateBtn() {
  const CueData& data = *CueData::GetCueDataById(cueId_);
  const int cost = data.GetUpgradeCost(Level());
  upgradeBtn->setClickable(Level() < data.m_MaxLv && cost >= 0 &&
                           GameData::Instance().playerData.cuePieceNum >= cost);
}

void CueUpgradeDlg::OnUpgrade() {
  NetMgr::Instance().UpgradeCueRequest(cueId_);
  NetWaiting::Show(*this);
}

/// A late answer may arrive when the dialog already shows another cue.
void CueUpgradeDlg::ResponseUpgradeCue(bool isThis, int result, int64_t piecesBefore) {
  if (isThis) NetWaiting::Hide(*this);
  const bool shows = isThis && IsOpen();
  if (result == Var::RESULT_OK && shows) DoAnims(piecesBefore);
  if (result != Var::RESULT_OK && shows) Platform::ToastShort("The cue could not be upgraded.");
  if (UIMgr2D::Exists()) UIMgr2D::Instance().UpdateUI_Out();
}

// ---- animations

void CueUpgradeDlg::DoAnims(int64_t piecesBefore) {
  EndAnims();
  upgradeBtn->setClickable(false);
  sparks->setActive(true);
  SoundManager::Instance().PlaySound2D(SoundManager::upgradeCue);
  const float large = kApart * float(fragSprites.size() - 1) + kFlight, back = large + kBack;
  const auto fly = [=, this](float now) { FlyFrags(now, piecesBefore); };
  anims_ = sequence(*this);
  anims_.append(tween(*this, 0, back - kBoom, back - kBoom, fly).ease(Ease::Linear));
  anims_.call([] { SoundManager::Instance().PlaySound2D(SoundManager::upgradeCueOver); });
  anims_.append(tween(*this, back - kBoom, back, kBoom, fly).ease(Ease::Linear));
  anims_.call([this] {
    sparks->setActive(false);
    light->setAlpha(1);
  });
  anims_.append(tween(*this, alpha(*levels), 0.0f, kFade)).join(tween(*this, alpha(*light), 0.0f, kFade));
  anims_.call([this] { UpdateLevelLabel(); });
  anims_.append(tween(*this, alpha(*levels), 1.0f, kFade));
  anims_.append(tween(*this, 0, 1, kFade, [this](float part) {
    for (const auto& property : properties) property->Grow(part);
  }));
  anims_.realTime().then([this] { Init(); });
}

void CueUpgradeDlg::FlyFrags(float now, int64_t piecesBefore) {
  const float largeAt = kApart * float(fragSprites.size() - 1) + kFlight;
  const Vec3 way = cue->node().position() - fragSprites[0]->node().parent()->position();
  for (size_t i = 0; i < fragSprites.size(); ++i) {
    const float t = Part(kApart * float(i), kFlight, now);
    Node& piece = fragSprites[i]->node();
    piece.setPosition({way.x * t * t, way.y * (1 - std::cos(t * 1.5707963f)), 0});  // accelerates to the cue
    piece.setEuler({0, 0, 85 * t - 15});
    piece.setScale(1.05f - 0.45f * t * t);
    fragSprites[i]->setAlpha(t > 0 ? 1 - std::pow(2.0f, 10 * (t - 1)) : 0);
  }
  const float swell = Part(largeAt - kSwell, kSwell, now), back = Part(largeAt, kBack, now);
  const float size = swell * (2 - swell) * (1 - back * back);
  cue->node().setScale(1 + (kLarge - 1) * size);
  rays->node().setScale(Vec3(1 + 0.11f * size, 1 + 0.37f * size, 1));
  rays->setAlpha(0.55f + 0.45f * size);

  const int64_t left = GameData::Instance().playerData.cuePieceNum;
  const float counted = Part(0, kApart * float(fragSprites.size() - 1), now);
  ownedCueFragNum->setText(
      StrUtil::GetNumWithComma(piecesBefore + int64_t(float(left - piecesBefore) * counted)));
}

void CueUpgradeDlg::EndAnims() {
  anims_.kill();
  anims_ = {};
  for (const auto& piece : fragSprites) piece->setAlpha(0);
  cue->node().setScale(1);
  rays->node().setScale(1);
  rays->setAlpha(0.55f);
  light->setAlpha(0);
  levels->setAlpha(1);
  sparks->setActive(false);
}

void CueUpgradeDlg::HideOver() {
  EndAnims();
  DlgPanel::HideOver();
}

void CueUpgradeDlg::ForceHide() {
  EndAnims();
  DlgPanel::ForceHide();
}
