#include "shop/boxes/BoxAnimationCtr.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "core/sound/SoundManager.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/UiTweens.h"
#include "ui/GameMgr.h"

namespace {
// Times in the sound, in seconds: two knocks, something moves, the lid springs open, a chord.
constexpr float kSecondKnock = 0.06f, kStirs = 0.1f, kLid = BoxModel::kLid;
constexpr float kFlash = 0.6f;  // seconds before the end
constexpr float kOpen = 118;    // degrees
// For a box that waits for the server's answer: seconds to land, seconds until it disappears.
constexpr float kFall = 0.25f, kAnswerTimeout = 5;

/// Returns a smooth transition from 0 to 1 between two times.
float Between(float from, float to, float now) {
  const float t = std::clamp((now - from) / (to - from), 0.0f, 1.0f);
  return t * t * (3 - 2 * t);
}
/// Returns a vibration that fades. `since`: seconds after the blow; `turns`: vibrations per second.
float Blow(float since, float turns, float decay) {
  return since < 0 ? 0 : std::exp(-decay * since) * std::sin(turns * 6.2831853f * since);
}
}  // namespace

std::function<bool()> BoxAnimationCtr::PlayBoxAnimation(int id,
                                                        std::function<void()> callBack_AnimationOver) {
  auto* opening = scenes().first<BoxAnimationCtr>();
  if (!opening || !opening->Has(id)) {
    if (callBack_AnimationOver) callBack_AnimationOver();
    return {};
  }
  opening->End();
  opening->over_ = std::move(callBack_AnimationOver);
  opening->Play(id);
  return [opening = Ref<BoxAnimationCtr>(opening)] { return opening && opening->playId >= 0; };
}

void BoxAnimationCtr::StandBy(int id) {
  auto* opening = scenes().first<BoxAnimationCtr>();
  if (!opening || !opening->Has(id)) return;
  opening->End();
  opening->Show(id);
  opening->waiting_ = id;
  opening->sparks->node().setActive(false);
  opening->playing_ =
      tween(*opening, 0, kAnswerTimeout, kAnswerTimeout, [opening](float now) { opening->Wait(now); });
  opening->playing_.ease(Ease::Linear).realTime().then([opening] { opening->Hide(); });
}

void BoxAnimationCtr::OnAnswer(bool granted) {
  auto* opening = scenes().first<BoxAnimationCtr>();
  if (!opening || opening->waiting_ < 0) return;
  if (!granted) return opening->Hide();
  GameMgr::Instance().M_UIEventEnable(true);  // otherwise the `DlgQueue` doesn't continue
}

void BoxAnimationCtr::Start() {
  if (playId >= 0) Play(playId);
}

bool BoxAnimationCtr::Has(int id) const { return id >= 0 && id < int(boxes.size()) && boxes[size_t(id)]; }

void BoxAnimationCtr::Show(int id) {
  playing_.kill();
  const Color light = boxes[size_t(id)]->light;
  for (auto& part : halo) part->color = light.withAlpha(0);
  well->color = light.withAlpha(0);
  sparks->endColor = light.withAlpha(0);  // the sparks start when their node becomes active
  fading_.kill();
  flash->color = flashColor.withAlpha(0);
  for (size_t i = 0; i < boxes.size(); ++i)
    if (boxes[i]) boxes[i]->node().setActive(int(i) == id);
  box->setActive(true);
  room->setActive(true);
  stage->setActive(true);
  GameMgr::Instance().M_UIEventEnable(false);
}

void BoxAnimationCtr::Play(int id) {
  playId = id;
  stoodBy_ = std::exchange(waiting_, -1) == id;
  duration_ = boxes[size_t(id)]->seconds > 0 ? boxes[size_t(id)]->seconds : animationDuration;
  Show(id);
  sparks->node().setActive(true);
  SoundManager::Instance().PlaySound2D(SoundManager::open_box_ID);
  Pose(0);
  playing_ = tween(*this, 0, duration_, duration_, [this](float now) { Pose(now); });
  playing_.ease(Ease::Linear).realTime().then([this] { End(); });
}

void BoxAnimationCtr::Pose(float now) {
  const float opened = now - kLid;
  // The box lands twice, then shakes as if something inside wanted to get out.
  const float stir = now < kLid ? Between(kStirs, kLid, now) * std::sin(now * 95) : 0;
  const float knocks = Blow(now, 9, 16) + 0.7f * Blow(now - kSecondKnock, 9, 14);
  box->setEuler({0, 14 + 1.5f * stir, 3.2f * knocks + 1.8f * stir});
  box->setPosition({0, 0.05f * std::abs(knocks) + 0.02f * std::abs(stir), 0});
  const float jump = Blow(opened, 3.2f, 7);
  box->setScale(Vec3(1 + 0.07f * jump, 1 - 0.12f * jump, 1 + 0.07f * jump));
  const float lid =
      opened < 0 ? 4 * std::max(stir, 0.0f) : kOpen * (1 - std::exp(-9 * opened) * std::cos(13 * opened));
  boxes[size_t(playId)]->lid->setEuler({lid, 0, 0});
  boxes[size_t(playId)]->Pose(now);

  const float lit = Between(kLid, kLid + 0.35f, now), end = duration_;
  room->get<Widget>()->setAlpha(stoodBy_ ? 1 : Between(0, 0.12f, now));
  for (auto& part : halo) part->setAlpha(0.15f * (stoodBy_ ? 1 : Between(0, 0.3f, now)) + 0.6f * lit);
  well->setAlpha(0.9f * lit);
  well->node().setScale(0.4f + 0.6f * lit + 2.2f * Between(end - kFlash, end, now));
  // The flash begins in the colour of the box's light and changes to `flashColor`.
  const Color light = boxes[size_t(playId)]->light;
  const float white = Between(end - kFlash * 0.7f, end - 0.1f, now);
  flash->color = {std::lerp(light.r, flashColor.r, white), std::lerp(light.g, flashColor.g, white),
                  std::lerp(light.b, flashColor.b, white), Between(end - kFlash, end - 0.1f, now)};
}

/// The box falls down, then shakes from time to time.
void BoxAnimationCtr::Wait(float now) {
  const float above = 1 - std::min(now / kFall, 1.0f), landed = now - kFall;
  const float stir = Blow(landed < 0 ? landed : std::fmod(landed, 0.9f), 8, 9);
  box->setEuler({0, 14, 3 * stir});
  box->setPosition({0, 1.6f * above * above + 0.05f * std::abs(stir), 0});
  box->setScale(1);
  boxes[size_t(waiting_)]->lid->setEuler({4 * std::max(stir, 0.0f), 0, 0});
  room->get<Widget>()->setAlpha(Between(0, 0.12f, now));
  for (auto& part : halo) part->setAlpha(0.15f * Between(0, 0.3f, now) + 0.1f * std::abs(stir));
}

void BoxAnimationCtr::Hide() {
  waiting_ = -1;
  playing_.kill();
  for (Node* part : {box.get(), room.get(), stage.get()}) part->setActive(false);
  GameMgr::Instance().M_UIEventEnable(true);
}

/// Hides the box while the flash covers it. The flash then fades over the next dialog.
void BoxAnimationCtr::End() {
  if (playId < 0) return;
  playId = -1;
  playing_.kill();
  well->setAlpha(0);
  box->setActive(false);
  room->setActive(false);
  fading_ = tween(*this, alpha(*flash), 0.0f, 0.45f);
  fading_.realTime().then([this] { stage->setActive(false); });
  GameMgr::Instance().M_UIEventEnable(true);
  if (const auto over = std::exchange(over_, {})) over();
}

void BoxAnimationCtr::Disable() {
  const bool shown = playId >= 0 || waiting_ >= 0;
  playId = waiting_ = -1;
  if (shown && GameMgr::Exists()) GameMgr::Instance().M_UIEventEnable(true);
}
