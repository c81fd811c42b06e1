/*
 * Runs callbacks after a delay in game time. A new timer goes either straight into a queue ordered
 * by due time, or first into a waiting list that is emptied into the queue at the end of a timer
 * phase. A second list keeps the id and key of each queued timer, so it must change together with
 * the queue. The loop handler fires what is due and stops itself once the queue is empty; starting
 * a timer switches it on again.
 */
#include "core/time/TimerScheduler.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Log.h"

Timer Timer::Start(const Alive& owner, float timeSeconds, std::function<void()> callback, bool loop) {
  return TimerScheduler::Instance().StartTimer(owner, timeSeconds, std::move(callback), loop);
}
void Timer::Stop() {
  TimerScheduler::Instance().StopTimer(*this);
  // Ids start at 1, so 0 means no timer and a second Stop does nothing.
  Id = 0;
}
bool Timer::IsActive() const { return TimerScheduler::Instance().IsTimerActive(*this); }

int64_t TimerScheduler::ToMilliseconds(float seconds) {
  // Keeps the result inside the range of int64_t, as converting a larger float would be undefined.
  // NaN can't be clamped and has its own branch below.
  constexpr float kMaxMs = 1e15f;
  const float ms = seconds * 1000;
  return std::isnan(ms) ? 0 : int64_t(std::clamp(ms, -kMaxMs, kMaxMs));
}

Timer TimerScheduler::StartTimer(const Alive& owner, float timeSeconds, Callback callback, bool loop,
                                 bool deferred) {
  // The callback is shared, so the copies made of a looping timer all call the same function
  // object and it keeps its state.
  TimerData timer{std::make_shared<Callback>(std::move(callback)), owner.aliveFlag(), timeSeconds, loop,
                  nextTimerId++};
  const int id = timer.id;
  if (deferred)
    deferredTimers.push_back(std::move(timer));
  else
    AddTimer(std::move(timer));
  if (!update_.running()) update_ = ::loop().on(Loop::Phase::Timers, *this, [this] { FireDueTimers(); });
  return Timer{id};
}

void TimerScheduler::AddTimer(TimerData timer) {
  const int64_t key = ToMilliseconds(float(clockNow().game) + timer.duration);
  // StopTimer searches the queue at exactly this key, so both lists must get the same one.
  activeTimers.push_back({timer.id, key});
  timers.Push(key, std::move(timer));
}

void TimerScheduler::StopTimer(Timer timer) {
  if (timer.Id == 0) return;
  const auto active =
      std::find_if(activeTimers.begin(), activeTimers.end(), [&](auto& t) { return t.id == timer.Id; });
  if (active != activeTimers.end()) {
    const int64_t key = active->keyTime;
    activeTimers.erase(active);
    timers.RemoveAtPriority(key, [&](const TimerData& data) { return data.id == timer.Id; });
  } else {
    std::erase_if(deferredTimers, [&](const TimerData& data) { return data.id == timer.Id; });
  }
}

bool TimerScheduler::IsTimerActive(Timer timer) const {
  if (timer.Id == 0) return false;
  const auto hasThisId = [&](auto& t) { return t.id == timer.Id; };
  return std::any_of(activeTimers.begin(), activeTimers.end(), hasThisId) ||
         std::any_of(deferredTimers.begin(), deferredTimers.end(), hasThisId);
}

void TimerScheduler::ClearAll() {
  timers.Clear();
  activeTimers.clear();
  deferredTimers.clear();
}

void TimerScheduler::FireDueTimers() {
  const float now = float(clockNow().game);
  const int64_t key = ToMilliseconds(now);
  while (timers.Count() && key >= timers.Top().first) {
    const TimerData timer = timers.Pop().second;
    activeTimers.erase(
        std::find_if(activeTimers.begin(), activeTimers.end(), [&](auto& t) { return t.id == timer.id; }));
    // Dropped before it can be queued again, which also ends a loop whose owner is gone.
    if (!*timer.isOwnerAlive) continue;
    // Queue the timer again before its callback, so that the callback can stop it. If the timer is already
    // due again, it waits for the next step.
    if (timer.loop) {
      // A loop with duration 0 would otherwise be due at once, and this while loop would never
      // end.
      if (ToMilliseconds(now + timer.duration) > key)
        AddTimer(timer);
      else
        deferredTimers.push_back(timer);
    }
    tryCall("timer", *timer.callback);
  }
  // The delay of a deferred timer starts here, because AddTimer reads the clock.
  for (TimerData& timer : std::exchange(deferredTimers, {})) AddTimer(std::move(timer));
  if (!timers.Count()) update_.stop();
}
