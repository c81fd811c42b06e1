#pragma once
#include <functional>

#include "ads/library/ImmersiveAdAnchor.h"
#include "ads/library/ImmersiveClickGuards.h"
#include "engine/ui/Label.h"
#include "ui/host/RootView.h"

/// A full-screen ad. After a few seconds, a close button replaces the countdown. The panel also closes when
/// its ad is removed, and when the menu clears the screen, so that it never covers the start of a match.
class ImmersiveInterstitialPanel : public Component, public RootView {
 public:
  FIELDS(Component, place, countdownLabel, closeButton, corner)
  ACTIONS(Component, OnCloseButtonClick)

  Ref<Widget> place;  ///< covers the whole screen, and takes every press
  Ref<Label> countdownLabel;
  Ref<Node> closeButton;
  Ref<Node> corner;             ///< contains the countdown and the close button, at the ad's upper right
  float closeDelaySeconds = 5;  ///< until the close button appears

  /// Returns false if no ad is ready or the panel is open already; then `onHide` is not called. Otherwise
  /// `onHide` is called when the panel closes, except when the menu clears the screen.
  bool Show(std::function<void()> onHide);
  void OnCloseButtonClick() { ForceClose(); }
  void ForceClose();  ///< also before the close button appears
  bool IsShowing() const { return isShowing_; }

  bool CanOnBack() const override { return !IsShowing(); }
  void HideAtOnce() override;
  void Create() override;
  void Update(float dt) override;
  void Destroy() override { PauseMatch(/*isAdOpen=*/false); }

 private:
  std::optional<AdFit> Fit(float aspectRatio);
  /// True: pauses an offline match. False: ends this pause, unless the dialog for leaving the match is open.
  void PauseMatch(bool isAdOpen);

  Ref<ImmersiveAdAnchor> ad_;
  Ref<ImmersiveUiHostClickGuard> guard_;
  std::function<void()> onHide_;
  float shownTime_ = 0;  // seconds of real time
  bool isShowing_ = false, hasPausedMatch_ = false;
};
