#include "shop/boxes/BoxAnimationCtr.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "core/sound/SoundManager.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/UiTweens.h"
#include "ui/GameMgr.h"

namespace {
// The animation follows its sound: two knocks, something moves, the lid springs open, a chord. Times in
// seconds.
constexpr float kSecondKnockAt = 0.06f, kShakesAt = 0.1f, kLidOpensAt = BoxModel::kLidOpensAt;
constexpr float kFlashSeconds = 0.6f;  // the flash begins this long before the end
constexpr float kOpenAngle = 118;      // of the lid, degrees
constexpr float kBoxAngle = 14;        // degrees about y: the player sees the front and a side of the box
constexpr float kFallSeconds = 0.25f;  // a box that waits for the server's answer falls down in this time
constexpr float kAnswerTimeout = 5;    // seconds; then the waiting box disappears

/// Returns a value that rises smoothly from 0 at the time `start` to 1 at `end`.
float SmoothStep(float start, float end, float now) {
  const float t = std::clamp((now - start) / (end - start), 0.0f, 1.0f);
  return t * t * (3 - 2 * t);
}
/// Returns a vibration that fades, from -1 to 1. `seconds`: time since its start; `frequency`: vibrations per
/// second; `decay`: a higher value fades faster.
float Vibration(float seconds, float frequency, float decay) {
  return seconds < 0 ? 0 : std::exp(-decay * seconds) * std::sin(frequency * 6.2831853f * seconds);
}
}  // namespace

std::function<bool()> BoxAnimationCtr::PlayBoxAnimation(int id,
                                                        std::function<void()> callBack_AnimationOver) {
  auto* animation = scenes().first<BoxAnimationCtr>();
  if (!animation || !animation->HasModel(id)) {
    if (callBack_AnimationOver) callBack_AnimationOver();
    return {};
  }
  animation->FinishOpening();
  animation->onOver_ = std::move(callBack_AnimationOver);
  animation->Play(id);
  return [animation = Ref<BoxAnimationCtr>(animation)] { return animation && animation->playId >= 0; };
}

void BoxAnimationCtr::ShowWaitingBox(int id) {
  auto* animation = scenes().first<BoxAnimationCtr>();
  if (!animation || !animation->HasModel(id)) return;
  animation->FinishOpening();
  animation->Show(id);
  animation->waitingBox_ = id;
  animation->sparks->node().setActive(false);
  animation->boxAnimation_ = tween(*animation, 0, kAnswerTimeout, kAnswerTimeout,
                                   [animation](float now) { animation->PoseWaitingBox(now); });
  animation->boxAnimation_.ease(Ease::Linear).realTime().then([animation] { animation->Hide(); });
}

void BoxAnimationCtr::OnAnswer(bool isGranted) {
  auto* animation = scenes().first<BoxAnimationCtr>();
  if (!animation || animation->waitingBox_ < 0) return;
  if (!isGranted) return animation->Hide();
  // The box opens in a step of the `DlgQueue`, which runs no step while touches are blocked.
  GameMgr::Instance().M_UIEventEnable(true);
}

void BoxAnimationCtr::Start() {
  if (playId >= 0) Play(playId);
}

bool BoxAnimationCtr::HasModel(int id) const {
  return id >= 0 && id < int(boxes.size()) && boxes[size_t(id)];
}

void BoxAnimationCtr::Show(int id) {
  boxAnimation_.kill();
  const Color light = boxes[size_t(id)]->light;
  for (auto& part : halo) part->color = light.withAlpha(0);
  well->color = light.withAlpha(0);
  sparks->endColor = light.withAlpha(0);  // the sparks start when their node becomes active
  flashAnimation_.kill();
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
  wasVisible_ = std::exchange(waitingBox_, -1) == id;
  openingSeconds_ = boxes[size_t(id)]->seconds > 0 ? boxes[size_t(id)]->seconds : animationDuration;
  Show(id);
  sparks->node().setActive(true);
  SoundManager::Instance().PlaySound2D(SoundManager::open_box_ID);
  Pose(0);
  boxAnimation_ = tween(*this, 0, openingSeconds_, openingSeconds_, [this](float now) { Pose(now); });
  boxAnimation_.ease(Ease::Linear).realTime().then([this] { FinishOpening(); });
}

void BoxAnimationCtr::Pose(float now) {
  const float sinceLidOpened = now - kLidOpensAt;
  // The box knocks on the ground twice, then shakes as if something inside wanted to get out.
  const float shake = now < kLidOpensAt ? SmoothStep(kShakesAt, kLidOpensAt, now) * std::sin(now * 95) : 0;
  const float knocks =
      Vibration(now, /*frequency=*/9, /*decay=*/16) + 0.7f * Vibration(now - kSecondKnockAt, 9, 14);
  box->setEuler({0, kBoxAngle + 1.5f * shake, 3.2f * knocks + 1.8f * shake});
  box->setPosition({0, 0.05f * std::abs(knocks) + 0.02f * std::abs(shake), 0});
  const float jump = Vibration(sinceLidOpened, /*frequency=*/3.2f, /*decay=*/7);
  box->setScale(Vec3(1 + 0.07f * jump, 1 - 0.12f * jump, 1 + 0.07f * jump));
  const float lidAngle =
      sinceLidOpened < 0 ? 4 * std::max(shake, 0.0f)
                         : kOpenAngle * (1 - std::exp(-9 * sinceLidOpened) * std::cos(13 * sinceLidOpened));
  boxes[size_t(playId)]->lid->setEuler({lidAngle, 0, 0});
  boxes[size_t(playId)]->Pose(now);

  const float brightness = SmoothStep(kLidOpensAt, kLidOpensAt + 0.35f, now);  // of the light from the box
  const float end = openingSeconds_;
  room->get<Widget>()->setAlpha(wasVisible_ ? 1 : SmoothStep(0, 0.12f, now));
  for (auto& part : halo)
    part->setAlpha(0.15f * (wasVisible_ ? 1 : SmoothStep(0, 0.3f, now)) + 0.6f * brightness);
  well->setAlpha(0.9f * brightness);
  well->node().setScale(0.4f + 0.6f * brightness + 2.2f * SmoothStep(end - kFlashSeconds, end, now));
  // The flash begins in the colour of the box's light and changes to `flashColor`.
  const Color light = boxes[size_t(playId)]->light;
  const float flashProgress = SmoothStep(end - kFlashSeconds * 0.7f, end - 0.1f, now);
  const float flashAlpha = SmoothStep(end - kFlashSeconds, end - 0.1f, now);
  flash->color = {std::lerp(light.r, flashColor.r, flashProgress),
                  std::lerp(light.g, flashColor.g, flashProgress),
                  std::lerp(light.b, flashColor.b, flashProgress), flashAlpha};
}

/// The box falls down, then shakes from time to time.
void BoxAnimationCtr::PoseWaitingBox(float now) {
  constexpr float kShakeInterval = 0.9f;  // seconds
  const float height = 1 - std::min(now / kFallSeconds, 1.0f), sinceLanding = now - kFallSeconds;
  const float shake =
      Vibration(sinceLanding < 0 ? sinceLanding : std::fmod(sinceLanding, kShakeInterval), /*frequency=*/8,
                /*decay=*/9);
  box->setEuler({0, kBoxAngle, 3 * shake});
  box->setPosition({0, 1.6f * height * height + 0.05f * std::abs(shake), 0});
  box->setScale(1);
  boxes[size_t(waitingBox_)]->lid->setEuler({4 * std::max(shake, 0.0f), 0, 0});
  room->get<Widget>()->setAlpha(SmoothStep(0, 0.12f, now));
  for (auto& part : halo) part->setAlpha(0.15f * SmoothStep(0, 0.3f, now) + 0.1f * std::abs(shake));
}

void BoxAnimationCtr::Hide() {
  waitingBox_ = -1;
  boxAnimation_.kill();
  for (Node* part : {box.get(), room.get(), stage.get()}) part->setActive(false);
  GameMgr::Instance().M_UIEventEnable(true);
}

/// Hides the box while the flash covers it. Then the flash fades, and the next dialog appears behind it.
void BoxAnimationCtr::FinishOpening() {
  if (playId < 0) return;
  playId = -1;
  boxAnimation_.kill();
  well->setAlpha(0);
  box->setActive(false);
  room->setActive(false);
  flashAnimation_ = tween(*this, alpha(*flash), 0.0f, 0.45f);
  flashAnimation_.realTime().then([this] { stage->setActive(false); });
  GameMgr::Instance().M_UIEventEnable(true);
  if (const auto onOver = std::exchange(onOver_, {})) onOver();
}

void BoxAnimationCtr::Disable() {
  const bool isVisible = playId >= 0 || waitingBox_ >= 0;
  playId = waitingBox_ = -1;
  if (isVisible && GameMgr::Exists()) GameMgr::Instance().M_UIEventEnable(true);
}
