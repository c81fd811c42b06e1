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

void NetWaiting::Show(const Alive& who, std::function<void()> overTime, const char* text) {
  NetWaiting* screen = Instance();
  if (!screen) return;
  if (screen->waits_.empty()) {
    SetItemVisible(&screen->node(), true);
    SetItemVisible(screen->waitingAnim, false);  // a quick answer needs no spinner
    screen->showAnimTimer = Timer::Start(*screen, 1, [screen] { SetItemVisible(screen->waitingAnim, true); });
  }
  const Timer timer =
      Timer::Start(*screen, Var::NET_WAIT_DURATION, [screen, who = who.life()] { screen->OnOverTime(who); });
  auto& waits = screen->waits_;
  auto own = std::ranges::find(waits, who.life(), &Wait::who);
  if (own == waits.end()) own = waits.emplace(own);
  own->timer.Stop();
  *own = {who.life(), std::move(overTime), text, timer};
}

void NetWaiting::Hide(const Alive& who) {
  if (NetWaiting* screen = Instance()) screen->End(who.life());
}

NetWaiting::Wait NetWaiting::End(const std::shared_ptr<bool>& who) {
  const auto found = std::ranges::find(waits_, who, &Wait::who);
  if (found == waits_.end()) return {};
  Wait ended = std::move(*found);
  waits_.erase(found);
  ended.timer.Stop();
  if (waits_.empty()) {
    SetItemVisible(&node(), false);
    showAnimTimer.Stop();
  }
  return ended;
}

/// Requests from the menu still get their answers, but they must not block the match.
void NetWaiting::HideForMenu() {
  while (!waits_.empty())
    if (const Wait ended = End(waits_.front().who); ended.overTime && *ended.who) ended.overTime();
}

void NetWaiting::OnOverTime(const std::shared_ptr<bool>& who) {
  const Wait ended = End(who);
  NetMgr::Instance().RefreshPlayerData();
  if (ended.overTime && *who) ended.overTime();
  Platform::ToastShort(ended.text);
}
