#pragma once
#include "core/util/VelocityTracker.h"
#include "engine/scene/Component.h"

/// Turns presses and drags on an area into touch-down, touch-up, quick tap, drag and fling. Deltas are
/// pixels.
class DragPanel : public Component {
 public:
  FIELDS(Component, IsConsiderFling, flingStartThresholdVx, flingStartThresholdVy)

  bool IsConsiderFling = false;  ///< detects flings
  // Speeds in pixels/s: a fling starts when either start threshold is reached, and ends below both end
  // thresholds.
  float flingStartThresholdVx = 500, flingStartThresholdVy = 500;
  float flingEndThresholdVx = 1, flingEndThresholdVy = 1;
  float flingAttenuation = 0.03f;  ///< factor for the speed in each step: a fling ends after a few steps

  void OnPress(bool down) override;
  bool OnDrag(Vec2 delta) override;
  void Update(float dt) override;

 protected:
  virtual void _TouchDown() {}
  virtual void _TouchUp() {}
  virtual void _QuickTap() {}
  virtual void _FlingStart() {}
  virtual void _Fling() {}
  virtual void _FlingEnd() {}
  virtual void _Drag(Vec2 delta) {}

  Vec2 M_FlingVec() const { return m_FlingVec; }
  bool M_Fling() const { return m_Fling; }

 private:
  void OnFling(Vec2 speed);

  VelocityTracker m_VT;
  int m_FingerId = 0;  // the finger that pressed the panel last; only this finger moves it
  Vec2 m_Finger{0};    // position at the last press or drag event
  double m_TouchDownTime = 0;
  Vec2 m_FlingVec{0};
  bool m_QuickTap = false, m_Fling = false;
};
