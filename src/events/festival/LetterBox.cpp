#include "events/festival/LetterBox.h"

#include <algorithm>
#include <cmath>

#include "core/sound/SoundManager.h"
#include "dialogs/DlgQueue.h"
#include "dialogs/rewards/UniverseDlgCtr.h"
#include "events/festival/FestivalModel.h"
#include "events/festival/FestivalModule.h"
#include "events/festival/LetterDlgs.h"
#include "events/festival/PrizeExchange.h"
#include "ui/host/DlgPanelCtr.h"

void LetterBox::Open() { FestivalModule::Get()->OpenLetterBox(Show); }

void LetterBox::Show(const std::vector<RewardItem1>& rewards) {
  std::vector<int> letters;
  for (const auto& reward : rewards)
    if (reward.Type == Var::FESTIVAL_ITEM_TYPE_ALPHABET && reward.Num == 1) letters.push_back(reward.Id);
  LetterBoxModel::lettersInside = letters;
  BoxAnimationCtr::PlayBoxAnimation(kModel, [letters, rewards] {
    FestivalModel::RevealLetters();
    DlgQueue::AddAnswerDialog(*DlgPanelCtr::Instance(), [letters, rewards]() -> BasePanel* {
      if (letters.size() == rewards.size() && letters.size() <= FestivalGotLettersDlgCtr::kMaxLetters)
        return DlgPanelCtr::Open<FestivalGotLettersDlgCtr>(letters);
      return PrizeExchange::ShowRewards(rewards);
    });
  });
}

// ---- the 3D model. Times are in seconds after the opening began

namespace {
constexpr float kFirstLetterStart = BoxModel::kLidOpensAt + 0.12f;
constexpr float kLetterDelay = 0.13f;  // between the starts of two letters
constexpr float kFlightSeconds = 0.95f;

/// Returns how much of the time between `start` and `end` has passed: 0 to 1.
float ProgressBetween(float start, float end, float now) {
  return std::clamp((now - start) / (end - start), 0.0f, 1.0f);
}
}  // namespace

void LetterBoxModel::Start() {
  if (camera) front->setParent(camera.get());
}
void LetterBoxModel::Disable() {
  if (front) front->setActive(false);
}

void LetterBoxModel::Pose(float now) {
  if (now == 0) soundsPlayed_ = 0;
  LoosenRibbon(now);
  const float lidFlight = ProgressBetween(kLidOpensAt, kLidOpensAt + 0.75f, now);
  cover->setPosition(
      {0.9f * lidFlight, 1.36f + 5.2f * applyEase(Ease::QuadOut, lidFlight), 1.6f * lidFlight});
  cover->setEuler({-210 * lidFlight, 40 * lidFlight, 60 * lidFlight});
  // The box sinks, to make room for the letters.
  node().setY(-0.5f * applyEase(Ease::QuadOut,
                                ProgressBetween(kLidOpensAt, kFirstLetterStart + kFlightSeconds, now)));
  MoveLetters(now);
}

void LetterBoxModel::LoosenRibbon(float now) {
  // From 0, a tied bow, to 1, an open ribbon.
  const float loose = applyEase(Ease::QuadIn, ProgressBetween(0.1f, kLidOpensAt + 0.08f, now));
  const float remainingScale = std::max(1 - loose, 0.01f);
  for (size_t i = 0; i < 2; ++i) {
    const float side = i == 0 ? -1.0f : 1.0f;
    loops[i]->setPosition({side * (0.3f + 0.75f * loose), 0.33f - 0.2f * loose, 0});
    loops[i]->setEuler({90, 0, -side * (24 + 70 * loose)});
    loops[i]->setScale(Vec3(1.25f, 1, 0.72f) * (1 - 0.9f * loose));
    ends[i]->setPosition({side * (0.26f + 0.5f * loose), 0.19f, -0.34f - 0.5f * loose});
    ends[i]->setScale(remainingScale);
    // The ribbons become narrower. The first runs along x, the second along z.
    ribbons[i]->setScale(i == 0 ? Vec3(1, 1, remainingScale) : Vec3(remainingScale, 1, 1));
  }
  knot->setScale(remainingScale);
}

/// Moves the letters out of the box in a spiral, to the positions where the next dialog shows them.
void LetterBoxModel::MoveLetters(float now) {
  const size_t count = std::min(lettersInside.size(), letters.size());
  front->setActive(now > kFirstLetterStart);
  for (size_t i = 0; i < letters.size(); ++i) {
    const float start = kFirstLetterStart + kLetterDelay * float(i);
    const float flight = ProgressBetween(start, start + kFlightSeconds, now);
    Node& letter = letters[i]->node();
    letter.setActive(i < count && flight > 0);
    if (i >= count) continue;
    letters[i]->UpdateUi(lettersInside[i], /*num=*/1);
    const float side = count == 1 ? 0 : i == 0 ? -1 : i == 1 ? 1 : 0;  // left, right, middle
    const Vec3 target(side * (count == 3 ? 142.0f : 88.0f), side == 0 ? 90.0f : 72.0f, 0);
    const float eased = applyEase(Ease::CubicOut, flight), angle = 7.5f * (1 - eased) + 2.1f * float(i);
    // The radius of the spiral is 0 at both ends of the flight.
    const float radius = 210 * std::sin(3.1416f * flight) * (1 - flight * 0.5f);
    letter.setPosition(target * eased + Vec3(radius * std::cos(angle), 0.55f * radius * std::sin(angle), 0));
    letter.setScale(0.3f + 1.75f * eased);
    letter.setEuler({0, 0, 540 * (1 - eased) * (i % 2 ? -1.0f : 1.0f)});
    if (soundsPlayed_ != int(i) || flight < 0.8f) continue;  // the sound begins before the letter arrives
    ++soundsPlayed_;
    SoundManager::Instance().PlaySound2D(i == 0 ? SoundManager::uncover1 : SoundManager::uncover2);
  }
}
