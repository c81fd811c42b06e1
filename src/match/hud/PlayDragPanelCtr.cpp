#include "match/hud/PlayDragPanelCtr.h"

#include <cmath>
#include <glm/geometric.hpp>

#include "engine/base/Loop.h"
#include "engine/input/Touch.h"
#include "engine/scene/Node.h"
#include "engine/ui/Panel.h"
#include "match/PlaySceneCtr.h"

namespace {
constexpr float kMaxTapTime = 0.5f;   // s
constexpr float kMaxRollTime = 0.2f;  // s, if the finger moves a little; a longer press corrects the aim
constexpr float kSideControls = 84;   // design units: width of the power bar and the wheel

double now() { return clockNow().real; }
}  // namespace

void PlayDragPanelCtr::Start() {
  touch().onResize.connect(*this, [this] { Resize(); });
}
void PlayDragPanelCtr::Enable() { Resize(); }

void PlayDragPanelCtr::Resize() {
  node().get<Widget>()->size = {std::trunc(UIRoot::screenWidth() - kSideControls), 480};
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
    // A slight movement must neither fix the ball in hand nor break a tap that has another purpose.
    const bool mayOnlyAim = match.aim.shown && match.CanResponsePlayUIEvent() &&
                            !match.pocketCall.NeedShowTargetPocketTip() && !isTapTaken(point);
    if (mayOnlyAim) touch().dragFromFirstPixel();
    return;
  }
  const float maxTime = DragProgress() < 0.25f ? kMaxTapTime : kMaxRollTime;
  const bool isTap = quickTap && DragProgress() < 1 && now() - touchDownTime < maxTime;
  if (isTap && !touch().isCancelled() && !isTapTaken(point)) scene->OnPlayDragPanel_QuickTap(point);
  quickTap = false;
  scene->OnPlayDragPanel_TouchUp(point);
}

float PlayDragPanelCtr::DragProgress() const {
  return glm::length(touch().point() - pressedAt) * UIRoot::unitsPerPixel() / touch().dragStart();
}

bool PlayDragPanelCtr::OnDrag(Vec2 delta) {
  if (DragProgress() >= 1) quickTap = false;
  PlaySceneCtr::Instance()->OnPlayDragPanel_Drag(delta);
  return true;
}
