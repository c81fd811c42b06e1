#pragma once
#include <functional>
#include <vector>

#include "core/time/Timer.h"
#include "engine/scene/Node.h"
#include "ui/host/RootView.h"

/// Rests the whole screen while requests wait for their answers. A spinner shows after a second; after ten it
/// gives up.
///   NetMgr::Instance().UpgradeCueRequest(id);
///   NetWaiting::Show(*this, [this] { EnableButton(); });
/// and `NetWaiting::Hide(*this)` when the answer is there. When a match begins, nobody waits any longer, as
/// if the time were over. Nothing happens without an interface.
class NetWaiting : public Component, public RootView {
 public:
  FIELDS(Component, waitingAnim)
  Ref<Node> waitingAnim;

  /// `who` waits for one answer at a time: again, it begins anew. Giving up calls `overTime` and is told with
  /// `text`: nobody knows then what has become of the request.
  static void Show(const Alive& who, std::function<void()> overTime = {},
                   const char* text = "No answer yet. Please check your network.");
  /// The others go on waiting. Harmless when `who` doesn't wait (any more).
  static void Hide(const Alive& who);
  bool CanOnBack() const override { return waits_.empty(); }
  void HideForMenu() override;

 private:
  struct Wait {
    std::shared_ptr<bool> who;  ///< `Alive::life`
    std::function<void()> overTime;
    const char* text;
    Timer timer;
  };
  static NetWaiting* Instance();
  void OnOverTime(const std::shared_ptr<bool>& who);
  Wait End(const std::shared_ptr<bool>& who);  ///< an empty one when there is none

  std::vector<Wait> waits_;
  Timer showAnimTimer;
};
