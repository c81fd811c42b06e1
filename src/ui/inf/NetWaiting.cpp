/*
 * Keeps one entry for each waiting requester and blocks the screen while there is an entry. Show
 * adds or replaces one with its own timeout timer. Hide, HideAtOnce and OnOverTime all take
 * entries out through RemoveWait, which stops the timer and hides the overlay after the last one.
 */
#include "ui/inf/NetWaiting.h"

#include <algorithm>
#include <utility>

#include "core/values/Var.h"
#include "net/NetMgr.h"
#include "platform/Platform.h"
#include "ui/host/UIMgr2D.h"

NetWaiting* NetWaiting::Instance() {
  return UIMgr2D::Exists() ? UIMgr2D::Instance().get<NetWaiting>() : nullptr;
}

void NetWaiting::Show(const Alive& requester, std::function<void()> overTime, const char* text) {
  NetWaiting* overlay = Instance();
  if (!overlay) return;
  if (overlay->waits_.empty()) {
    SetItemVisible(&overlay->node(), true);
    SetItemVisible(overlay->waitingAnim, false);  // a quick answer needs no spinner
    overlay->showAnimTimer =
        Timer::Start(*overlay, 1, [overlay] { SetItemVisible(overlay->waitingAnim, true); });
  }
  const Timer timer =
      Timer::Start(*overlay, Var::NET_WAIT_DURATION,
                   [overlay, requester = requester.aliveFlag()] { overlay->OnOverTime(requester); });
  auto& waits = overlay->waits_;
  // Compares the pointers, not the flags behind them: the shared flag identifies its requester.
  auto wait = std::ranges::find(waits, requester.aliveFlag(), &Wait::requester);
  if (wait == waits.end()) wait = waits.emplace(wait);
  // The timer of the replaced call would otherwise end the new wait too early.
  wait->timer.Stop();
  *wait = {requester.aliveFlag(), std::move(overTime), text, timer};
}

void NetWaiting::Hide(const Alive& requester) {
  if (NetWaiting* overlay = Instance()) overlay->RemoveWait(requester.aliveFlag());
}

NetWaiting::Wait NetWaiting::RemoveWait(const std::shared_ptr<bool>& requester) {
  const auto wait = std::ranges::find(waits_, requester, &Wait::requester);
  if (wait == waits_.end()) return {};
  Wait removed = std::move(*wait);
  waits_.erase(wait);
  removed.timer.Stop();
  if (waits_.empty()) {
    SetItemVisible(&node(), false);
    showAnimTimer.Stop();
  }
  return removed;
}

/// Requests from the menu still get their answers, but they must not block the match.
void NetWaiting::HideAtOnce() {
  // Each entry is out of the list before its callback runs, and the next round looks at the front
  // afresh, so a callback may call Show or Hide itself.
  while (!waits_.empty())
    if (const Wait removed = RemoveWait(waits_.front().requester); removed.overTime && *removed.requester)
      removed.overTime();
}

void NetWaiting::OnOverTime(const std::shared_ptr<bool>& requester) {
  const Wait removed = RemoveWait(requester);
  NetMgr::Instance().RefreshPlayerData();
  if (removed.overTime && *requester) removed.overTime();
  Platform::ToastShort(removed.text);
}
