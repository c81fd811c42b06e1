#pragma once
#include <functional>

#include "core/time/Timer.h"
#include "engine/scene/Node.h"
#include "ui/host/RootView.h"

/// Rests the whole screen while a request waits for its answer. A spinner shows after a second; after ten it
/// gives up.
///   NetMgr::Instance().UpgradeCue(id);
///   if (auto* waiting = NetWaiting::Instance()) waiting->Show([this] { EnableButton(); });
/// and `Hide()` when the answer is there.
class NetWaiting : public Component, public RootView {
 public:
  FIELDS(Component, waitingAnim)
  Ref<Node> waitingAnim;

  static NetWaiting* Instance();  ///< null without an interface
  /// Giving up is told with `text`: nobody knows then what has become of the request.
  void Show(std::function<void()> overTime = {},
            const char* text = "No answer yet. Please check your network.");
  void Hide();
  bool CanOnBack() const override { return !isShowing; }

 private:
  void OnOverTime();
  Timer showAnimTimer, overTimeTimer;
  std::function<void()> overTimeCallback;
  const char* text_ = "";
  bool isShowing = false;
};
