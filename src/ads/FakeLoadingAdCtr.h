#pragma once
#include "ads/library/ImmersiveAdAnchor.h"
#include "ui/LoadingView.h"
#include "ui/host/RootView.h"

/// A loading screen that loads nothing, with an ad above its bar. When the bar is full, the player can close
/// the screen; without an ad it closes by itself.
class FakeLoadingAdCtr : public Component, public RootView {
 public:
  FIELDS(Component, view, place, closeBtn)
  ACTIONS(Component, onClose)

  Ref<LoadingView> view;
  Ref<Widget> place;  ///< the area for the ad
  Ref<Node> closeBtn;
  float totalTime = 3;  ///< until the bar is full: seconds of real time

  void Show(std::function<void()> onHide);
  void Hide();
  void onClose() { Hide(); }
  bool IsShowing() const { return node().activeSelf(); }

  bool CanOnBack() const override { return !IsShowing(); }
  void HideAtOnce() override { Hide(); }
  void Create() override;
  void Update(float dt) override;

 private:
  Ref<ImmersiveAdAnchor> ad_;
  std::function<void()> onHide_;
  float timeElapsed = 0;
};
