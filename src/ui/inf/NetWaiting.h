#pragma once
#include <functional>

#include "core/time/Timer.h"
#include "engine/scene/Node.h"

/// Rests the whole screen while a request waits for its answer. A spinner shows after a second; after ten it
/// gives up.
///   NetMgr::Instance().UpgradeCue(id);
///   dialogs.NetWaiting->Show([this] { EnableButton(); });   // Hide() when the answer is there
class NetWaiting : public Component {
 public:
  FIELDS(Component, waitingAnim)
  Ref<Node> waitingAnim;

  void Show(std::function<void()> overTime = {});
  void Hide();

 private:
  void OnOverTime();
  Timer showAnimTimer, overTimeTimer;
  std::function<void()> overTimeCallback;
  bool isShowing = false;
};
