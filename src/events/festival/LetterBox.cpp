#include "events/festival/LetterBox.h"

#include <algorithm>
#include <cmath>

#include "core/sound/SoundManager.h"
#include "engine/scene/Scenes.h"
#include "engine/tween/Tween.h"
#include "events/festival/FestivalModel.h"
#include "events/festival/FestivalModule.h"
#include "events/festival/LetterDlgs.h"
#include "ui/host/DlgPanelCtr.h"
#include "ui/host/UIMgr2D.h"

void LetterBox::Open() {
  FestivalModule::Get()->OpenLetterBox([](const std::vector<RewardItem1>& rewards) {
    std::vector<int> letters;
    for (const auto& reward : rewards) letters.push_back(reward.Id);
    LetterBoxCtr::Play(letters, [letters] {
      FestivalModel::Unseal();
      DlgPanelCtr::Open<FestivalGotLettersDlgCtr>(letters);
    });
  });
}

// ---- the parcel. All moments in seconds

namespace {
constexpr float kThere = 0.35f;  // it stands; the sound begins, two knocks first
constexpr float kLid = kThere + 0.46f;
constexpr float kLetters = kLid + 0.15f, kApart = 0.14f, kFlight = 0.95f;
constexpr float kFlash = kLetters + 2 * kApart + kFlight, kOver = kFlash + 0.18f, kGone = kOver + 0.4f;
}  // namespace

void LetterBoxCtr::Play(const std::vector<int>& letters, std::function<void()> over) {
  Node* made = UIMgr2D::Exists() ? instantiate("events/LetterBox", &UIMgr2D::Instance().node()) : nullptr;
  auto* box = made ? made->get<LetterBoxCtr>() : nullptr;
  if (!box) return over();
  box->over_ = std::move(over);
  box->count_ = std::min(letters.size(), box->letters.size());
  for (size_t i = 0; i < box->count_; ++i) box->letters[i]->UpdateUi(letters[i], 1);
  box->Update(0);
}

float LetterBoxCtr::Part(float from, float to) const {
  return std::clamp((time_ - from) / (to - from), 0.0f, 1.0f);
}

void LetterBoxCtr::OnSkip() {
  if (time_ > kThere && time_ < kFlash) time_ = kFlash;
}

void LetterBoxCtr::Update(float dt) {
  time_ += dt;
  const auto play = [this](int number, float moment, int sound) {
    if (sounds_ != number || time_ < moment) return;
    ++sounds_;
    SoundManager::Instance().PlaySound2D(sound);
  };
  play(0, kThere, SoundManager::open_box_ID);
  play(1, kLetters + kFlight * 0.8f, SoundManager::uncover1);
  play(2, kLetters + kFlight * 0.8f + kApart, SoundManager::uncover2);

  const float gone = Part(kOver, kGone);
  veil->setAlpha(0.86f * Part(0, 0.25f) * (1 - gone));
  MoveParcel();
  const float shine = Part(kLid, kLid + 0.5f);
  light->setAlpha(0.95f * shine);
  light->node().setScale(0.4f + 0.6f * applyEase(Ease::QuadOut, shine));
  rays->setAlpha(0.8f * shine);
  sparks->setActive(time_ > kLid && time_ < kOver);
  MoveLetters();
  flash->setAlpha(time_ < kOver ? applyEase(Ease::QuadIn, Part(kFlash, kOver)) : 1 - gone);

  if (time_ >= kOver && over_) {
    for (const auto& node : {parcel, sparks, Ref<Node>(&light->node()), Ref<Node>(&rays->node())})
      node->setActive(false);
    for (auto& letter : letters) letter->node().setActive(false);
    std::exchange(over_, {})();
  }
  if (gone >= 1) node().destroy();
}

void LetterBoxCtr::MoveParcel() {
  if (time_ >= kOver) return;
  const float stands = applyEase(Ease::BackOut, Part(0, kThere));
  // Two knocks from within, then it can't wait any longer
  const float knock = std::exp(-9 * std::fmod(std::max(time_ - kThere, 0.0f), 0.23f));
  const float shakes = time_ > kThere && time_ < kLid ? knock * std::sin(time_ * 75) : 0;
  parcel->setScale(std::max(stands, 0.01f));
  const float sinks =
      applyEase(Ease::QuadOut, Part(kLid, kLetters + kFlight));  // makes room for what comes out
  parcel->setPosition({0, -1.1f * (1 - stands) + 0.05f * std::abs(shakes) - 0.75f * sinks, 0});
  parcel->setEuler({0, 24 + 5 * std::sin(time_ * 1.4f), 5 * shakes});

  const float loose = applyEase(Ease::QuadIn, Part(kThere + 0.12f, kLid + 0.08f));
  for (size_t i = 0; i < 2; ++i) {
    const float side = i == 0 ? -1.0f : 1.0f;
    loops[i]->setPosition({side * (0.3f + 0.75f * loose), 0.33f - 0.2f * loose, 0});
    loops[i]->setEuler({90, 0, -side * (24 + 70 * loose)});
    loops[i]->setScale(Vec3(1.25f, 1, 0.72f) * (1 - 0.9f * loose));
    ends[i]->setPosition({side * (0.26f + 0.5f * loose), 0.19f, -0.34f - 0.5f * loose});
    ends[i]->setScale(std::max(1 - loose, 0.01f));
    ribbons[i]->setScale(i == 0 ? Vec3(1, 1, std::max(1 - loose, 0.01f))
                                : Vec3(std::max(1 - loose, 0.01f), 1, 1));
  }
  knot->setScale(std::max(1 - loose, 0.01f));

  const float flies = Part(kLid, kLid + 0.75f);
  lid->setPosition({0.9f * flies, 1.36f + 5.2f * applyEase(Ease::QuadOut, flies), 1.6f * flies});
  lid->setEuler({-210 * flies, 40 * flies, 60 * flies});
  inside->setActive(time_ > kLid);
}

/// Out of the box in a spiral, each to its place, where the dialog then shows it.
void LetterBoxCtr::MoveLetters() {
  constexpr float kOrder[3][3] = {{0, 0, 0}, {-1, 1, 0}, {-1, 1, 0}};  // by their number: left, right, middle
  for (size_t i = 0; i < count_; ++i) {
    const float start = kLetters + kApart * float(i), way = Part(start, start + kFlight);
    Node& letter = letters[i]->node();
    letter.setActive(way > 0 && time_ < kOver);
    const float side = kOrder[count_ - 1][i];
    const Vec3 from(0, 40, 0), to(side * (count_ == 3 ? 142.0f : 88.0f), side == 0 ? 96.0f : 80.0f, 0);
    const float eased = applyEase(Ease::CubicOut, way);
    const float angle = 7.5f * (1 - eased) + 2.1f * float(i),
                wide = 210 * std::sin(3.1416f * way) * (1 - way * 0.5f);
    letter.setPosition(from + (to - from) * eased +
                       Vec3(wide * std::cos(angle), 0.55f * wide * std::sin(angle), 0));
    letter.setScale(0.3f + 1.75f * eased);
    letter.setEuler({0, 0, 540 * (1 - eased) * (i % 2 ? -1.0f : 1.0f)});
  }
}
