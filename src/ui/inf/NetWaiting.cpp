#include "ui/inf/NetWaiting.h"

#include <utility>

#include "core/values/Var.h"
#include "platform/Platform.h"
#include "ui/host/UIMgr2D.h"

NetWaiting* NetWaiting::Instance() {
  return UIMgr2D::Exists() ? UIMgr2D::Instance().get<NetWaiting>() : nullptr;
}

void NetWaiting::Show(std::function<void()> overTime, const char* text) {
  SetItemVisible(&node(), true);
  overTimeCallback = std::move(overTime);
  text_ = text;
  overTimeTimer.Stop();
  overTimeTimer = Timer::Start(*this, Var::NET_WAIT_DURATION, [this] { OnOverTime(); });
  if (isShowing) return;
  isShowing = true;
  SetItemVisible(waitingAnim, false);  // a quick answer comes without a spinner
  showAnimTimer = Timer::Start(*this, 1, [this] { SetItemVisible(waitingAnim, true); });
}

void NetWaiting::Hide() {
  if (!isShowing) return;
  isShowing = false;
  SetItemVisible(&node(), false);
  showAnimTimer.Stop();
  overTimeTimer.Stop();
}

void NetWaiting::OnOverTime() {
  Hide();
  if (auto call = std::exchange(overTimeCallback, nullptr)) call();
  Platform::ToastShort(text_);
}
