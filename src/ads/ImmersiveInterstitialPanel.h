#pragma once
#include <functional>

#include "ads/library/ImmersiveAdAnchor.h"
#include "ads/library/ImmersiveClickGuards.h"
#include "engine/ui/Label.h"
#include "ui/host/RootView.h"

/// An advert over the whole screen. After a few seconds a cross takes the place of the countdown. It also
/// goes when its advert does, or when the menu is left: a match that begins is never covered.
class ImmersiveInterstitialPanel : public Component, public RootView {
 public:
  FIELDS(Component, place, countdownLabel, closeButton, corner)
  ACTIONS(Component, OnCloseButtonClick)

  Ref<Widget> place;  ///< the whole screen; takes every press
  Ref<Label> countdownLabel;
  Ref<Node> closeButton;
  Ref<Node> corner;  ///< holds both, at the advert's upper right
  float closeDelaySeconds = 5;

  /// False when there is no advert to show; `onHide` is then not called. Else it is, once, when the panel
  /// goes.
  bool Show(std::function<void()> onHide);
  void OnCloseButtonClick() { ForceClose(); }
  void ForceClose();
  bool IsShowing() const { return showing_; }

  bool CanOnBack() const override { return !IsShowing(); }
  void HideForMenu() override;
  void Create() override;
  void Update(float dt) override;
  void Destroy() override { HoldMatch(false); }

 private:
  std::optional<AdFit> Fit(float aspectRatio);
  void HoldMatch(bool hold);

  Ref<ImmersiveAdAnchor> advert_;
  Ref<ImmersiveUiHostClickGuard> guard_;
  std::function<void()> onHide_;
  float shownFor_ = 0;  // seconds of real time
  bool showing_ = false, held_ = false;
};
