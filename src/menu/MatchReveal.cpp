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
// The wheel. Its window shows a single face. `kPitch` is the distance between two faces.
constexpr float kPitch = 125, kSpeed = 300;  // design units, and units per second
constexpr float kHidden = 108;               // at this distance from the middle a face isn't visible
constexpr float kOver = 6, kBack = 0.2f;     // the wheel rolls too far by `kOver`, then back in `kBack` s

constexpr int kMeeting = 1, kBurst = 2;  // groups of tweens in the layout

constexpr int kCoins = 15;        // for each fee
constexpr float kFlight = 1.45f;  // seconds until the last coin has landed
constexpr float kLook = 0.6f;     // seconds to look at the full pot
}  // namespace

void MatchReveal::Search(const PlayerData& own) {
  Stop();
  self->Show(own);
  SpriteName::SetCueSprite(cueSelf, own.cue_id);
  SetItemVisible(lit, true);
  for (const Ref<Node>& later : {selfFee, pot, Ref<Node>(&oppo->node())}) SetItemVisible(later.get(), false);
  SetItemVisible(wheel, true);
  outside->texture = nullptr;
  SetItemVisible(seeking, true);
  meeting->rewind(kBurst);
  meeting->rewind(kMeeting);
  time->setText(doing + "... 0:00");
  rolled_ = seconds_ = 0;
  Roll(0);
  phase_ = Phase::Searching;
}

void MatchReveal::Stop() {
  phase_ = Phase::Still;
  if (meeting) meeting->stop();
  end_.kill();
  over_ = nullptr;
}

// ---- the wheel

void MatchReveal::Roll(float way) {
  const float turn = kPitch * float(faces.size());
  rolled_ += way;
  for (size_t i = 0; i < faces.size(); ++i) {
    Node& face = faces[i]->node();
    // The faces move upward. Above the window, a face moves back below all others.
    const float y = kPitch - std::fmod(kPitch * float(i) + turn - std::fmod(rolled_, turn), turn);
    if (y < face.position().y - kPitch)
      AvatarCtr::SetFace(*faces[i], randomNumbers().range(0, AvatarIconData::Datas().size()));
    face.setY(y);
  }
}

void MatchReveal::Update(float dt) {
  if (phase_ == Phase::Still) return;
  const int second = int(seconds_), face = int(rolled_ / kPitch);
  seconds_ += dt;
  if (phase_ == Phase::Searching) {
    Roll(kSpeed * dt);
    if (int(seconds_) != second)
      time->setText(fmt::format("{}... {}:{:02}", doing, int(seconds_) / 60, int(seconds_) % 60));
  } else {
    // The wheel slows down, rolls a little too far, and then back to the face.
    const float far = way_ + kOver, lasts = 2 * far / kSpeed, back = (seconds_ - lasts) / kBack;
    const float gone = back < 0 ? kSpeed * seconds_ * (1 - seconds_ / lasts / 2)
                                : far - kOver * applyEase(Ease::SineOut, std::min(back, 1.0f));
    Roll(from_ + gone - rolled_);
    outside->texture = oppo->avatar->texAvatar->texture;  // it may be downloaded meanwhile
    if (back >= 1) return Meet();
  }
  if (int(rolled_ / kPitch) > face) SoundManager::Instance().PlaySound2D(SoundManager::matching_ID);
}

void MatchReveal::Found(const PlayerData& other, int64_t fee, std::function<void()> over) {
  oppo->Show(other);
  cue_ = other.cue_id;
  fee_ = fee;
  over_ = std::move(over);
  if (phase_ != Phase::Searching) return Meet();
  // The next face that isn't visible yet becomes the opponent's.
  Sprite* theirs = nullptr;
  for (const Ref<Sprite>& face : faces)
    if (const float y = face->node().position().y;
        y < -kHidden && (!theirs || y > theirs->node().position().y))
      theirs = face.get();
  AvatarCtr::SetFace(*theirs, other.avatar_id);
  outside->node().setParent(&theirs->node());
  from_ = rolled_;
  way_ = -theirs->node().position().y;
  seconds_ = 0;
  phase_ = Phase::Slowing;
}

// ---- the opponent is found

void MatchReveal::Meet() {
  phase_ = Phase::Still;
  SoundManager::Instance().PlaySound2D(SoundManager::match_success_ID);
  SetItemVisible(wheel, false);
  SetItemVisible(oppo, true);
  SetItemVisible(selfFee, true);
  SpriteName::SetCueSprite(cueOppo, cue_);
  for (const Ref<Label>& text : {selfAmount, oppoAmount}) text->setText(StrUtil::GetNumWithComma(fee_));
  meeting->play(kMeeting, true, [this] { BurstFees(); });
}

void MatchReveal::BurstFees() {
  landed_ = 0;
  Land(0);
  SetItemVisible(pot, true);
  meeting->play(kBurst);
  if (auto* effects = scenes().first<EffectPanelCtr>()) {
    CoinLaunch launch{.minVelocity = {-0.5f, 0.6f, 0}, .maxVelocity = {0.5f, 1.7f, 0}};
    launch.spawnOverVy = -1;
    launch.stagger = 0.035f;
    launch.landed = [reveal = Ref<MatchReveal>(this)] {
      if (reveal) reveal->Land(1);
    };
    for (const Ref<Node>& fee : {selfFee, oppoFee})
      effects->Start1v1WinEffect(kCoins, fee->worldPosition(), heap->node().worldPosition(), {}, launch);
  }
  // Use a timer instead of waiting for the coins: the match has been paid for and must begin.
  end_ = after(*this, kFlight, [this] {
    Land(2 * kCoins);
    end_ = after(*this, kLook, [this] {
      if (const auto call = std::exchange(over_, nullptr)) call();
    });
  });
}

/// The heap and its number grow with each coin.
void MatchReveal::Land(int coins) {
  constexpr int kAll = 2 * kCoins;
  landed_ = std::min(landed_ + coins, kAll);
  amount->setText(StrUtil::GetNumWithComma(2 * fee_ * landed_ / kAll));
  heap->setSprite("items:Coin_icon" + std::to_string(1 + std::min(3 * landed_ / kAll, 2)));
  heap->node().setScale(landed_ ? 0.6f + 0.4f * float(landed_) / float(kAll) : 0);
}
