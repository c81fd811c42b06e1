#pragma once
#include <functional>
#include <vector>

#include "core/time/Timer.h"
#include "engine/scene/Node.h"
#include "ui/host/RootView.h"

/// Blocks the whole screen while requests wait for their answers. A spinner appears after one second. After
/// ten seconds the request has timed out.
///   NetMgr::Instance().UpgradeCueRequest(id);
///   NetWaiting::Show(*this, [this] { EnableButton(); });
/// Call `NetWaiting::Hide(*this)` when the answer has arrived. When a match starts or the menu changes, all
/// waiting ends: each `overTime` is called, but no text appears. Without a user interface, this class does
/// nothing.
class NetWaiting : public Component, public RootView {
 public:
  FIELDS(Component, waitingAnim)
  Ref<Node> waitingAnim;

  /// Starts to wait for one answer. Another call for the same `requester` replaces the first call. After a
  /// timeout, calls `overTime` and shows `text`: the server may or may not have carried out the request.
  static void Show(const Alive& requester, std::function<void()> overTime = {},
                   const char* text = "No answer yet. Please check your network.");
  /// Ends the waiting of `requester`, but not of others. Does nothing if `requester` isn't waiting.
  static void Hide(const Alive& requester);
  bool CanOnBack() const override { return waits_.empty(); }
  void HideAtOnce() override;

 private:
  struct Wait {
    std::shared_ptr<bool> requester;  ///< its `aliveFlag`: false after its end
    std::function<void()> overTime;
    const char* text;
    Timer timer;
  };
  static NetWaiting* Instance();
  void OnOverTime(const std::shared_ptr<bool>& requester);
  /// Returns an empty Wait if `requester` isn't waiting.
  Wait RemoveWait(const std::shared_ptr<bool>& requester);

  std::vector<Wait> waits_;
  Timer showAnimTimer;
};
