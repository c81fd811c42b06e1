#include "core/time/SimpleTimer.h"

#include "engine/base/Loop.h"

void SimpleTimer::Init() {
  m_Active = m_IsImmediately = false;
  m_Elapse = 0;
}

void SimpleTimer::Restart(bool isImmediately) {
  m_Active = true;
  m_IsImmediately = isImmediately;
  m_Elapse = 0;
}

void SimpleTimer::Update() {
  if (!m_Active) return;
  if (m_IsImmediately) {
    m_IsImmediately = false;
    m_Elapse = 0;
    return Fire();
  }
  m_Elapse += m_IgnoreTimeScale ? clockNow().realDt : clockNow().dt;
  if (m_Elapse <= m_Interval) return;
  Fire();
  // If a callback has restarted the timer, m_Elapse is 0 here and becomes negative. The next interval is then
  // twice as long.
  m_Elapse -= m_Interval;
}

void SimpleTimer::Fire() {
  OnTime.Invoke();
  // Call a copy, because the callback may replace `Delegate_OnTime`.
  if (const auto callback = Delegate_OnTime) tryCall("SimpleTimer", callback);
}
