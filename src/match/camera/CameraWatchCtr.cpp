#include "match/camera/CameraWatchCtr.h"

#include "engine/base/Random.h"
#include "engine/scene/Node.h"

namespace {
struct View {
  float yaw, pitch, distance;  // degrees, scene units
};
/// The camera's paths, from the first view to the second. They are low, so that the hall's lamps are visible
/// above the menu's cards.
constexpr struct {
  View from, to;
} kPaths[] = {
    {{-26, 16, 154}, {12, 13, 142}}, {{158, 13, 142}, {200, 17, 158}}, {{70, 17, 122}, {104, 14, 112}}};
constexpr float kPathTime = 10;      // s
constexpr Vec3 kLookedAt{0, 20, 0};  // above the table, so that the lamps are in view
}  // namespace

void CameraWatchCtr::StartPlay() {
  node().setActive(true);
  node().get<Camera>()->setEnabled(true);
  setEnabled(true);
  PlayRandom();
  Update(0);  // moves the camera to the start of the path before the next frame
}

void CameraWatchCtr::PausePlay() {
  node().get<Camera>()->setEnabled(false);
  setEnabled(false);
}

void CameraWatchCtr::PlayRandom() {
  playTime = 0;
  curPlayId = randomNumbers().range(0, int(std::size(kPaths)));
}

void CameraWatchCtr::Update(float dt) {
  if (playTime >= kPathTime) PlayRandom();
  const auto& path = kPaths[curPlayId];
  const float progress = playTime / kPathTime;
  const auto between = [&](float View::*value) {
    return path.from.*value + (path.to.*value - path.from.*value) * progress;
  };
  node().setEuler({between(&View::pitch), between(&View::yaw), 0});
  node().setPosition(kLookedAt - node().forward() * between(&View::distance));
  playTime += dt;
}
