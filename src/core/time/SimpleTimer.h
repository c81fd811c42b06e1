#pragma once
#include "core/base/Notice.h"

/// Fires every interval while active. Its owner ticks it once a step, from its own update.
class SimpleTimer {
 public:
  Notice<> OnTime;
  std::function<void()> Delegate_OnTime;  ///< after `OnTime`

  /// Seconds; of real time when the game's time scale is ignored.
  explicit SimpleTimer(float interval, bool ignoreTimeScale = false)
      : m_Interval(interval), m_IgnoreTimeScale(ignoreTimeScale) {}

  bool Active() const { return m_Active; }
  void Init();                               ///< inactive, nothing elapsed
  void Restart(bool isImmediately = false);  ///< from 0; `isImmediately`: fires on the next tick too
  void Pause() { m_Active = false; }         ///< keeps what has elapsed
  void Resume() { m_Active = true; }
  /// Fires when more than the interval has elapsed, at most once, and keeps the rest.
  void Update();

 private:
  void Fire();

  float m_Interval;
  float m_Elapse = 0;
  bool m_IsImmediately = false, m_Active = false, m_IgnoreTimeScale;
};
