#include "ui/drag/DragPanel.h"

#include <cmath>
#include <utility>

#include "engine/base/Loop.h"
#include "engine/input/Touch.h"

namespace {
constexpr float kMaxTapDelay = 0.2f;     // longest press that counts as a quick tap: s
constexpr float kMaxFlingDelay = 0.15f;  // longest pause between the last drag and the release of a fling: s

double now() { return clockNow().real; }
}  // namespace

void DragPanel::OnPress(bool down) {
  if (down) {
    m_FingerId = touch().currentFinger();
    m_TouchDownTime = now();
    m_VT.Start(m_TouchDownTime);
    m_Finger = touch().point();
    m_Fling = false;
    m_QuickTap = true;
    _TouchDown();
    return;
  }
  if (touch().currentFinger() != m_FingerId) return;
  if (now() - m_VT.lastTime < kMaxFlingDelay) OnFling({m_VT.GetVelocityX(), m_VT.GetVelocityY()});
  if (m_QuickTap && now() - m_TouchDownTime < kMaxTapDelay) _QuickTap();
  m_QuickTap = false;
  _TouchUp();
}

bool DragPanel::OnDrag(Vec2 delta) {
  if (touch().currentFinger() != m_FingerId) return true;  // a second finger neither drags nor clicks
  if (touch().isThumbRoll(delta)) return false;            // still a click
  m_Fling = m_QuickTap = false;
  m_VT.Update(touch().point() - std::exchange(m_Finger, touch().point()), now());
  _Drag(delta);
  return true;
}

void DragPanel::OnFling(Vec2 speed) {
  if (!IsConsiderFling) return;
  if (std::abs(speed.x) < flingStartThresholdVx && std::abs(speed.y) < flingStartThresholdVy) return;
  m_FlingVec = speed;
  _FlingStart();
  m_Fling = true;
}

void DragPanel::Update(float) {
  if (!m_Fling || !IsConsiderFling) return;
  _Fling();
  m_FlingVec *= flingAttenuation;
  if (std::abs(m_FlingVec.x) < flingEndThresholdVx && std::abs(m_FlingVec.y) < flingEndThresholdVy) {
    m_Fling = false;
    _FlingEnd();
  }
}
