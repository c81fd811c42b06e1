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
  LetterBoxModel::inside = letters;
  BoxAnimationCtr::PlayBoxAnimation(kModel, [letters, rewards] {
    FestivalModel::RevealLetters();
    DlgQueue::Answer(*DlgPanelCtr::Instance(), [letters, rewards]() -> BasePanel* {
      if (letters.size() == rewards.size() && letters.size() <= FestivalGotLettersDlgCtr::kMost)
        return DlgPanelCtr::Open<FestivalGotLettersDlgCtr>(letters);
      return PrizeExchange::ShowRewards(rewards);
    });
  });
}

// ---- the 3D model. All times are in seconds

namespace {
constexpr float kLetters = BoxModel::kLid + 0.12f, kApart = 0.13f, kFlight = 0.95f;

/// Returns the progress of a movement that lasts from `from` to `to`: 0 to 1.
float Part(float from, float to, float now) { return std::clamp((now - from) / (to - from), 0.0f, 1.0f); }
}  // namespace

void LetterBoxModel::Start() {
  if (camera) front->setParent(camera.get());
}
void LetterBoxModel::Disable() {
  if (front) front->setActive(false);
}

void LetterBoxModel::Pose(float now) {
  if (now == 0) sounds_ = 0;
  Loosen(now);
  const float flies = Part(kLid, kLid + 0.75f, now);
  cover->setPosition({0.9f * flies, 1.36f + 5.2f * applyEase(Ease::QuadOut, flies), 1.6f * flies});
  cover->setEuler({-210 * flies, 40 * flies, 60 * flies});
  // The box sinks, to make room for the letters.
  node().setY(-0.5f * applyEase(Ease::QuadOut, Part(kLid, kLetters + kFlight, now)));
  Fly(now);
}

void LetterBoxModel::Loosen(float now) {
  const float loose = applyEase(Ease::QuadIn, Part(0.1f, kLid + 0.08f, now)),
              left = std::max(1 - loose, 0.01f);
  for (size_t i = 0; i < 2; ++i) {
    const float side = i == 0 ? -1.0f : 1.0f;
    loops[i]->setPosition({side * (0.3f + 0.75f * loose), 0.33f - 0.2f * loose, 0});
    loops[i]->setEuler({90, 0, -side * (24 + 70 * loose)});
    loops[i]->setScale(Vec3(1.25f, 1, 0.72f) * (1 - 0.9f * loose));
    ends[i]->setPosition({side * (0.26f + 0.5f * loose), 0.19f, -0.34f - 0.5f * loose});
    ends[i]->setScale(left);
    ribbons[i]->setScale(i == 0 ? Vec3(1, 1, left) : Vec3(left, 1, 1));
  }
  knot->setScale(left);
}

/// Moves the letters out of the box in a spiral, to the positions where the next dialog shows them.
void LetterBoxModel::Fly(float now) {
  const size_t count = std::min(inside.size(), letters.size());
  front->setActive(now > kLetters);
  for (size_t i = 0; i < letters.size(); ++i) {
    const float start = kLetters + kApart * float(i), way = Part(start, start + kFlight, now);
    Node& letter = letters[i]->node();
    letter.setActive(i < count && way > 0);
    if (i >= count) continue;
    letters[i]->UpdateUi(inside[i], 1);
    const float side = count == 1 ? 0 : i == 0 ? -1 : i == 1 ? 1 : 0;  // left, right, middle
    const Vec3 to(side * (count == 3 ? 142.0f : 88.0f), side == 0 ? 90.0f : 72.0f, 0);
    const float eased = applyEase(Ease::CubicOut, way), angle = 7.5f * (1 - eased) + 2.1f * float(i);
    const float wide = 210 * std::sin(3.1416f * way) * (1 - way * 0.5f);
    letter.setPosition(to * eased + Vec3(wide * std::cos(angle), 0.55f * wide * std::sin(angle), 0));
    letter.setScale(0.3f + 1.75f * eased);
    letter.setEuler({0, 0, 540 * (1 - eased) * (i % 2 ? -1.0f : 1.0f)});
    if (sounds_ != int(i) || way < 0.8f) continue;
    ++sounds_;
    SoundManager::Instance().PlaySound2D(i == 0 ? SoundManager::uncover1 : SoundManager::uncover2);
  }
}
