#include "match/hud/PlayDragPanelCtr.h"

#include <cmath>
#include <glm/geometric.hpp>

#include "engine/base/Loop.h"
#include "engine/input/Touch.h"
#include "engine/scene/Node.h"
#include "engine/ui/Panel.h"
#include "match/PlaySceneCtr.h"

namespace {
constexpr float kMaxTapTime = 0.5f;  // limit for a tap whose finger rests, s
// Limit for a tap whose finger moves a little, s. A longer press with such a movement corrects the aim.
constexpr float kMaxRollTime = 0.2f;
constexpr float kMinRoll = 0.25f;    // a smaller DragProgress counts as no movement
constexpr float kSideControls = 84;  // width of the power bar and the wheel together, design units

double now() { return clockNow().real; }
}  // namespace

void PlayDragPanelCtr::Start() {
  touch().onResize.connect(*this, [this] { Resize(); });
}
void PlayDragPanelCtr::Enable() { Resize(); }

void PlayDragPanelCtr::Resize() {
  node().get<Widget>()->size = {std::trunc(UIRoot::screenWidth() - kSideControls), UIRoot::kScreenHeight};
}

void PlayDragPanelCtr::OnPress(bool down) {
  const auto scene = PlaySceneCtr::Instance();
  const Vec2 point = touch().point();
  if (down) {
    touchDownTime = now();
    quickTap = true;
    pressedAt = point;
    scene->OnPlayDragPanel_TouchDown(point);
    PoolCtr& match = *scene->poolCtr;
    if (match.tableTouch.isCarryingBall) return touch().dragFromFirstPixel();
    // Here a press can have other effects than aiming: it can fix the ball in hand, call a pocket or click an
    // ad. Where none of this is possible, the first pixel of movement already turns the cue.
    const bool mayOnlyAim = match.CueVisible() && match.CanResponsePlayUIEvent() &&
                            !match.pocketCall.NeedShowTargetPocketTip() && !isOnAd(point);
    if (mayOnlyAim) touch().dragFromFirstPixel();
    return;
  }
  const float maxTime = DragProgress() < kMinRoll ? kMaxTapTime : kMaxRollTime;
  const bool isTap = quickTap && DragProgress() < 1 && now() - touchDownTime < maxTime;
  if (isTap && !touch().isCancelled() && !isOnAd(point)) scene->OnPlayDragPanel_QuickTap(point);
  quickTap = false;
  scene->OnPlayDragPanel_TouchUp(point);
}

float PlayDragPanelCtr::DragProgress() const {
  return glm::length(touch().point() - pressedAt) * UIRoot::unitsPerPixel() / touch().dragThreshold();
}

bool PlayDragPanelCtr::OnDrag(Vec2 delta) {
  if (DragProgress() >= 1) quickTap = false;
  PlaySceneCtr::Instance()->OnPlayDragPanel_Drag(delta);
  return true;
}
