#pragma once
#include "core/base/Notice.h"

/// Fires at regular intervals while it is active. Its owner must call `Update` in each step.
class SimpleTimer {
 public:
  Notice<> OnTime;
  std::function<void()> Delegate_OnTime;  ///< called after `OnTime`

  /// `interval`: seconds of game time, or of real time with `ignoreTimeScale`.
  explicit SimpleTimer(float interval, bool ignoreTimeScale = false)
      : m_Interval(interval), m_IgnoreTimeScale(ignoreTimeScale) {}

  bool Active() const { return m_Active; }
  void Init();                               ///< stops and resets the elapsed time
  void Restart(bool isImmediately = false);  ///< starts from 0; `isImmediately`: the next `Update` fires
  void Pause() { m_Active = false; }         ///< keeps the elapsed time
  void Resume() { m_Active = true; }
  /// Fires once if more than the interval has elapsed. The remaining time counts for the next interval.
  void Update();

 private:
  void Fire();

  float m_Interval;
  float m_Elapse = 0;
  bool m_IsImmediately = false, m_Active = false, m_IgnoreTimeScale;
};
