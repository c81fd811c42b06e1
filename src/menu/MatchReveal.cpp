#include "menu/MatchReveal.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <utility>

#include "core/sound/SoundManager.h"
#include "core/util/StrUtil.h"
#include "data/records/PlayerData.h"
#include "data/tables/items/AvatarIconData.h"
#include "engine/base/Random.h"
#include "engine/scene/Scenes.h"
#include "ui/SpriteName.h"
#include "ui/effects/EffectPanelCtr.h"

namespace {
// The wheel, in design units. Its window shows a single face.
constexpr float kFaceDistance = 125;    // between two faces
constexpr float kRollSpeed = 300;       // units per second
constexpr float kHiddenDistance = 108;  // at this distance from the middle, a face isn't visible
// At the end the wheel rolls a little too far, then back.
constexpr float kOvershoot = 6, kRollBackSeconds = 0.2f;

constexpr int kMeeting = 1, kBurst = 2;  // groups of tweens in the layout

constexpr int kCoinsPerFee = 15;
constexpr float kFlightSeconds = 1.45f;  // until the last coin has landed
constexpr float kPotSeconds = 0.6f;      // to look at the full pot
}  // namespace

void MatchReveal::Search(const PlayerData& own) {
  Stop();
  self->Show(own);
  SpriteName::SetCueSprite(cueSelf, own.cue_id);
  SetItemVisible(lit, true);  // still transparent: the tweens of `kMeeting` fade it in
  for (const Ref<Node>& later : {selfFee, pot, Ref<Node>(&oppo->node())}) SetItemVisible(later.get(), false);
  SetItemVisible(wheel, true);
  outside->texture = nullptr;
  SetItemVisible(seeking, true);
  meeting->rewind(kBurst);
  meeting->rewind(kMeeting);
  time->setText(doing + "... 0:00");
  rolledDistance_ = phaseSeconds_ = 0;
  Roll(0);
  phase_ = Phase::Searching;
}

void MatchReveal::Stop() {
  phase_ = Phase::Stopped;
  if (meeting) meeting->stop();
  endTimer_.kill();
  onFinished_ = nullptr;
}

// ---- the wheel

void MatchReveal::Roll(float distance) {
  const float wheelLength = kFaceDistance * float(faces.size());
  rolledDistance_ += distance;
  for (size_t i = 0; i < faces.size(); ++i) {
    Node& face = faces[i]->node();
    // The faces move upward. Above the window, a face moves back below all others and gets a new avatar.
    const float startBelowTop = kFaceDistance * float(i);
    const float belowTop =
        std::fmod(startBelowTop + wheelLength - std::fmod(rolledDistance_, wheelLength), wheelLength);
    const float y = kFaceDistance - belowTop;
    if (y < face.position().y - kFaceDistance)
      AvatarCtr::SetAvatarImage(*faces[i], randomNumbers().range(0, AvatarIconData::Datas().size()));
    face.setY(y);
  }
}

void MatchReveal::Update(float dt) {
  if (phase_ == Phase::Stopped) return;
  const int second = int(phaseSeconds_), passedFaces = int(rolledDistance_ / kFaceDistance);
  phaseSeconds_ += dt;
  if (phase_ == Phase::Searching) {
    Roll(kRollSpeed * dt);
    if (int(phaseSeconds_) != second)
      time->setText(fmt::format("{}... {}:{:02}", doing, int(phaseSeconds_) / 60, int(phaseSeconds_) % 60));
  } else {
    // The wheel slows down evenly, so its mean speed is half the speed before. It rolls a little too far, and
    // then back to the opponent's face.
    const float farthest = slowingDistance_ + kOvershoot;
    const float slowingSeconds = 2 * farthest / kRollSpeed;
    const float backProgress = (phaseSeconds_ - slowingSeconds) / kRollBackSeconds;
    const float distance =
        backProgress < 0 ? kRollSpeed * phaseSeconds_ * (1 - phaseSeconds_ / slowingSeconds / 2)
                         : farthest - kOvershoot * applyEase(Ease::SineOut, std::min(backProgress, 1.0f));
    Roll(slowingFrom_ + distance - rolledDistance_);
    outside->texture = oppo->avatar->texAvatar->texture;  // the download may have ended meanwhile
    if (backProgress >= 1) return ShowOpponent();
  }
  if (int(rolledDistance_ / kFaceDistance) > passedFaces)
    SoundManager::Instance().PlaySound2D(SoundManager::matching_ID);
}

void MatchReveal::OnOpponentFound(const PlayerData& opponent, int64_t fee, std::function<void()> onFinished) {
  oppo->Show(opponent);
  oppoCueId_ = opponent.cue_id;
  fee_ = fee;
  onFinished_ = std::move(onFinished);
  if (phase_ != Phase::Searching) return ShowOpponent();
  // The next face that isn't visible yet becomes the opponent's.
  Sprite* nextFace = nullptr;
  for (const Ref<Sprite>& face : faces)
    if (const float y = face->node().position().y;
        y < -kHiddenDistance && (!nextFace || y > nextFace->node().position().y))
      nextFace = face.get();
  AvatarCtr::SetAvatarImage(*nextFace, opponent.avatar_id);
  outside->node().setParent(&nextFace->node());
  slowingFrom_ = rolledDistance_;
  slowingDistance_ = -nextFace->node().position().y;
  phaseSeconds_ = 0;
  phase_ = Phase::Slowing;
}

// ---- the opponent is found

void MatchReveal::ShowOpponent() {
  phase_ = Phase::Stopped;
  SoundManager::Instance().PlaySound2D(SoundManager::match_success_ID);
  SetItemVisible(wheel, false);
  SetItemVisible(oppo, true);
  SetItemVisible(selfFee, true);  // `oppoFee` is inside `oppo`, so it is already visible
  SpriteName::SetCueSprite(cueOppo, oppoCueId_);
  for (const Ref<Label>& text : {selfAmount, oppoAmount}) text->setText(StrUtil::GetNumWithComma(fee_));
  meeting->play(kMeeting, /*forward=*/true, [this] { BurstFees(); });
}

void MatchReveal::BurstFees() {
  landedCoins_ = 0;
  AddCoinsToPot(0);
  SetItemVisible(pot, true);
  meeting->play(kBurst);
  if (auto* effects = scenes().first<EffectPanelCtr>()) {
    CoinLaunch launch{.minVelocity = {-0.5f, 0.6f, 0}, .maxVelocity = {0.5f, 1.7f, 0}};
    launch.spawnOverVy = -1;  // the coins fly to the pot soon after they begin to fall
    launch.secondsBetweenCoins = 0.035f;
    launch.onLanded = [reveal = Ref<MatchReveal>(this)] {
      if (reveal) reveal->AddCoinsToPot(1);
    };
    for (const Ref<Node>& fee : {selfFee, oppoFee})
      effects->Start1v1WinEffect(kCoinsPerFee, fee->worldPosition(), heap->node().worldPosition(), {},
                                 launch);
  }
  // Use a timer instead of waiting for the coins: the match has been paid for and must begin.
  endTimer_ = after(*this, kFlightSeconds, [this] {
    AddCoinsToPot(2 * kCoinsPerFee);
    endTimer_ = after(*this, kPotSeconds, [this] {
      if (const auto call = std::exchange(onFinished_, nullptr)) call();
    });
  });
}

/// Counts the coins in the pot. The heap and its number grow with each coin.
void MatchReveal::AddCoinsToPot(int coins) {
  constexpr int kAllCoins = 2 * kCoinsPerFee;
  landedCoins_ = std::min(landedCoins_ + coins, kAllCoins);
  amount->setText(StrUtil::GetNumWithComma(2 * fee_ * landedCoins_ / kAllCoins));
  const int heapImage = 1 + std::min(3 * landedCoins_ / kAllCoins, 2);  // 1 to 3, from small to large
  heap->setSprite("items:Coin_icon" + std::to_string(heapImage));
  heap->node().setScale(landedCoins_ ? 0.6f + 0.4f * float(landedCoins_) / float(kAllCoins) : 0);
}
