/*
 * Upgrades a cue for piece coins and animates the result. A tap sends a request, and the handler
 * from `Create` first updates the player's data, then lets `ResponseUpgradeCue` decide whether
 * this dialog should react. By the time `DoAnims` runs, the data is therefore already new, while
 * the labels still show the old state; the animation leads from one to the other and ends with
 * `Init`, which shows the final state. `animation_` also serves as the sign that this is in
 * progress.
 */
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
#include "net/UpdatePlayer.h"
#include "platform/Platform.h"
#include "proto/shop.h"
#include "ui/SpriteName.h"
#include "ui/host/UIMgr2D.h"
#include "ui/inf/NetWaiting.h"

namespace {
// The flights overlap, since each lasts longer than this delay.
constexpr float kPieceDelay = 0.3f;  // seconds between the starts of two piece coins
constexpr float kFlightSeconds = 0.7f;
// The cue is largest when the last piece coin arrives.
constexpr float kGrowSeconds = 2, kShrinkSeconds = 0.1f, kMaxScale = 1.3f;
constexpr float kSoundLead = 0.3f;  // the sound at the end starts this many seconds before the cue has shrunk
constexpr float kFadeSeconds = 0.5f;

/// Returns the progress of a movement that begins at `start` and lasts `seconds`: 0 to 1.
float ProgressAt(float start, float seconds, float now) {
  // The third coin starts at 0.6 s and flies for 0.7 s, so at 0.95 s its progress is 0.5. Before
  // the start it is 0, after the end 1.
  return std::clamp((now - start) / seconds, 0.0f, 1.0f);
}
}  // namespace

void CueUpgradeDlg::Create() {
  DlgPanel::Create();
  upgradeBtn->onClick.connect(*this, [this] { OnUpgrade(); });
  NetMgr::Instance().messages.On<CCUpgradeCueResponse, CCUpgradeCueRequest>(
      *this, [this](auto& answer, auto* request) {
        // Read before `UpdatePlayer`, because the animation counts down from this old number to
        // the new one.
        const int64_t pieceCoinsBefore = GameData::Instance().playerData.cuePieceNum;
        // This must happen even if the dialog has closed since, because the piece coins are spent.
        if (answer.result() == Var::RESULT_OK)
          UpdatePlayer(answer);
        else
          NetMgr::Instance().RefreshPlayerData();  // the player may have upgraded the cue on another device
        // The answer may not contain the cue's id.
        const bool isForThisCue =
            (request && request->cue_id() == cueId_) || (answer.has_cue_id() && answer.cue_id() == cueId_);
        ResponseUpgradeCue(isForThisCue, answer.result(), pieceCoinsBefore);
      });
}

void CueUpgradeDlg::ShowIn(float duration, int cueId) {
  cueId_ = cueId;
  ShowIn(duration);
}

int CueUpgradeDlg::Level() const {
  const DD_Cue* ownedCue = GameData::Instance().assetData.Get_DDCue(cueId_);
  return ownedCue ? ownedCue->level : 0;
}

void CueUpgradeDlg::Init() {
  // Removes what an earlier animation left behind, such as a scaled cue or visible coins, before
  // the new state is shown.
  EndAnims();
  const CueData& data = *CueData::GetCueDataById(cueId_);
  badge->setSprite(SpriteName::CUE_LV_SPRITE_NAMES[size_t(std::clamp(data.m_Level, 0, 3))]);
  title->setText(data.m_name);
  SpriteName::SetCueSprite(cue, cueId_);
  ownedCueFragNum->setText(StrUtil::GetNumWithComma(GameData::Instance().playerData.cuePieceNum));
  UpdateLevelLabel();
  UpdateBtn();

  const auto now = data.GetProperty(Level()).value_or(*data.GetProperty(0));
  // Without a next level, both values are the same, so the properties show no gain.
  const auto next = data.GetProperty(Level() + 1).value_or(now);
  const std::pair<int, int> values[] = {
      {now.Force, next.Force}, {now.Aim, next.Aim}, {now.Spin, next.Spin}, {now.Time, next.Time}};
  for (size_t i = 0; i < properties.size(); ++i) properties[i]->Init(values[i].first, values[i].second);
}

void CueUpgradeDlg::Refresh() {
  // `Init` would cut off a running animation. Nothing is lost by skipping it, because the
  // animation calls `Init` at its end.
  if (!animation_) Init();
}

void CueUpgradeDlg::UpdateLevelLabel() {
  const CueData& data = *CueData::GetCueDataById(cueId_);
  const bool canUpgrade = Level() < data.m_MaxLv;
  // Shown levels are one higher than stored ones: a cue stored at level 2 reads "Level 3" here and
  // "Level 4" as its target.
  levelFrom->setText(canUpgrade ? fmt::format("Level {}", Level() + 1) : "Level Max");
  levelTo->setText(fmt::format("Level {}", Level() + 2));
  levelTo->node().setActive(canUpgrade);
  arrow->setActive(canUpgrade);
  upgradeCost->setText(std::to_string(canUpgrade ? data.GetUpgradeCost(Level()) : 0));
}

void CueUpgradeDlg::UpdateBtn() {
  const CueData& data = *CueData::GetCueDataById(cueId_);
  const int cost = data.GetUpgradeCost(Level());
  // A negative cost also blocks the upgrade; without that test, any number of piece coins would
  // seem enough.
  upgradeBtn->setClickable(Level() < data.m_MaxLv && cost >= 0 &&
                           GameData::Instance().playerData.cuePieceNum >= cost);
}

void CueUpgradeDlg::OnUpgrade() {
  NetMgr::Instance().UpgradeCueRequest(cueId_);
  // The waiting display stays until `ResponseUpgradeCue` gets an answer for this cue, whether it
  // succeeded or not.
  NetWaiting::Show(*this);
}

/// `isForThisCue` is false if a late answer arrives when the dialog already shows another cue.
void CueUpgradeDlg::ResponseUpgradeCue(bool isForThisCue, int result, int64_t pieceCoinsBefore) {
  if (isForThisCue) NetWaiting::Hide(*this);
  // If the dialog has closed or shows another cue, there is neither an animation nor a message,
  // but the UI outside is still updated below.
  const bool isShown = isForThisCue && IsOpen();
  if (result == Var::RESULT_OK && isShown) DoAnims(pieceCoinsBefore);
  if (result != Var::RESULT_OK && isShown) Platform::ToastShort("The cue could not be upgraded.");
  if (UIMgr2D::Exists()) UIMgr2D::Instance().UpdateUI_Out();
}

// ---- animations

void CueUpgradeDlg::DoAnims(int64_t pieceCoinsBefore) {
  EndAnims();
  // Prevents a second upgrade during the animation. The final `Init` enables the button again if
  // another upgrade is possible.
  upgradeBtn->setClickable(false);
  sparks->setActive(true);
  SoundManager::Instance().PlaySound2D(SoundManager::upgradeCue);
  // The moment when the last coin lands. With six coins: 0.3 * 5 + 0.7 = 2.2 s, so the cue is back
  // to its size at 2.3 s.
  const float largestAt = kPieceDelay * float(fragSprites.size() - 1) + kFlightSeconds;
  const float end = largestAt + kShrinkSeconds;
  // Two tweens call `fly` with the seconds since the start. Between them, the sound begins.
  const auto fly = [=, this](float seconds) { FlyFrags(seconds, pieceCoinsBefore); };
  animation_ = sequence(*this);
  // Each tween lasts exactly as long as the range it covers, and is linear, so that its value is
  // the real time in seconds. With six coins, the first runs from 0 to 2.0 and the second from 2.0
  // to 2.3.
  animation_.append(tween(*this, 0, end - kSoundLead, end - kSoundLead, fly).ease(Ease::Linear));
  animation_.call([] { SoundManager::Instance().PlaySound2D(SoundManager::upgradeCueOver); });
  animation_.append(tween(*this, end - kSoundLead, end, kSoundLead, fly).ease(Ease::Linear));
  animation_.call([this] {
    sparks->setActive(false);
    light->setAlpha(1);
  });
  animation_.append(tween(*this, alpha(*levels), 0.0f, kFadeSeconds))
      .join(tween(*this, alpha(*light), 0.0f, kFadeSeconds));
  // The text changes while the levels are invisible, between fading out and fading in.
  animation_.call([this] { UpdateLevelLabel(); });
  animation_.append(tween(*this, alpha(*levels), 1.0f, kFadeSeconds));
  animation_.append(tween(*this, 0, 1, kFadeSeconds, [this](float progress) {
    for (const auto& property : properties) property->Grow(progress);
  }));
  // `Init` also empties `animation_` through `EndAnims`. Until then, `Refresh` does nothing.
  animation_.realTime().then([this] { Init(); });
}

void CueUpgradeDlg::FlyFrags(float now, int64_t pieceCoinsBefore) {
  // Must be the same formula as in `DoAnims`, otherwise the tweens would end before or after the
  // cue has shrunk.
  const float largestAt = kPieceDelay * float(fragSprites.size() - 1) + kFlightSeconds;
  // Measured from the parent of the first coin and used for all, so the coins must share that
  // parent.
  const Vec3 distance = cue->node().position() - fragSprites[0]->node().parent()->position();
  for (size_t i = 0; i < fragSprites.size(); ++i) {
    const float t = ProgressAt(kPieceDelay * float(i), kFlightSeconds, now);
    Node& piece = fragSprites[i]->node();
    // The coin flies along a curve, and faster and faster.
    piece.setPosition({distance.x * t * t, distance.y * (1 - std::cos(t * 1.5707963f)), 0});
    piece.setEuler({0, 0, 85 * t - 15});
    piece.setScale(1.05f - 0.45f * t * t);
    // Invisible before its start, a coin then stays almost opaque and vanishes just before it
    // lands: alpha is about 0.97 at half the flight, 0.5 at nine tenths and 0 at the end.
    fragSprites[i]->setAlpha(t > 0 ? 1 - std::pow(2.0f, 10 * (t - 1)) : 0);
  }
  const float growth = ProgressAt(largestAt - kGrowSeconds, kGrowSeconds, now);
  const float shrinking = ProgressAt(largestAt, kShrinkSeconds, now);
  // Growing slows down towards the end, and shrinking speeds up: halfway through either, the size
  // is 0.75, which makes the cue's scale 1.225.
  const float size = growth * (2 - growth) * (1 - shrinking * shrinking);  // 0: normal, 1: largest
  cue->node().setScale(1 + (kMaxScale - 1) * size);
  rays->node().setScale(Vec3(1 + 0.11f * size, 1 + 0.37f * size, 1));
  rays->setAlpha(0.55f + 0.45f * size);

  const int64_t pieceCoinsAfter = GameData::Instance().playerData.cuePieceNum;
  // The count reaches its final value when the last coin starts, not when it lands. From 120 to
  // 100, it shows 110 at half of that time.
  const float countProgress = ProgressAt(0, kPieceDelay * float(fragSprites.size() - 1), now);
  ownedCueFragNum->setText(StrUtil::GetNumWithComma(
      pieceCoinsBefore + int64_t(float(pieceCoinsAfter - pieceCoinsBefore) * countProgress)));
}

// Puts back what the animation changes, except for the texts, which `Init` sets. It is also called
// when no animation is running.
void CueUpgradeDlg::EndAnims() {
  animation_.kill();
  animation_ = {};
  for (const auto& piece : fragSprites) piece->setAlpha(0);
  cue->node().setScale(1);
  rays->node().setScale(1);
  rays->setAlpha(0.55f);
  light->setAlpha(0);
  levels->setAlpha(1);
  sparks->setActive(false);
}

// Both ways to close the dialog stop the animation first, so that its remaining steps don't play
// on a hidden dialog.
void CueUpgradeDlg::HideOver() {
  EndAnims();
  DlgPanel::HideOver();
}

void CueUpgradeDlg::ForceHide() {
  EndAnims();
  DlgPanel::ForceHide();
}
