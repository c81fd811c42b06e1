#pragma once
#include <vector>

#include "core/base/Notice.h"
#include "dialogs/rewards/PackRewardItem.h"
#include "ui/panel/DlgPanel.h"

/// A dialog that gives rewards. While the dialog waits for the server, it is dark. Then its light goes on,
/// the rewards pop up one after another, their amounts count up, and at the end the button appears. If
/// another such dialog follows, the light stays on. The `duration` of `ShowIn` has no effect in these
/// dialogs. The layout needs the nodes "veil" and "halo", and a "window" in "Content" (see rewards/Stage).
class RewardStageDlg : public DlgPanel {
 public:
  FIELDS(DlgPanel, ok)
  Ref<Button> ok;  ///< appears last

  void Create() override;
  void HideOut(float duration) override;
  void HideOver() override;
  void ForceHide() override;
  bool StaysOpenAfterReward() const override { return false; }
  /// Called when the player presses the button `ok`.
  virtual void OnDone() { OnClose(); }
  bool IsHiding() const override { return isClosing_; }
  /// Returns whether a dialog of this kind is open. Until it has closed, a balance in the menu only counts up
  /// when coins arrive at it.
  static bool IsAnyOpen();
  static inline Notice<int> onCuePieceTaken;  ///< the player has taken a cue piece; the argument is its id

 protected:
  /// Opens the dialog without its button. `keepsLightOn`: if the light of the previous dialog is still on,
  /// it stays on; otherwise the light is off until `RevealRewards`. `onStack`: the back key closes the
  /// dialog.
  void Open(bool keepsLightOn, bool onStack = false);
  /// Turns the light on, shows the rewards, then the button.
  void RevealRewards(const std::vector<PackRewardItem*>& things);
  /// For a dialog without rewards: turns the light on, then shows the button.
  void TurnLightOn() { RevealRewards({}); }
  void ShowButton(float delay = 0);
  /// Lets the rewards fly to their balances, and rains coins if the player gets coins.
  void FlyToBalances(const std::vector<PackRewardItem*>& things);

 private:
  struct Light {
    Ref<Widget> widget;
    float alpha;  ///< alpha from the layout
  };
  /// Sets the darkness of the background and the brightness of the window, both from 0 to 1.
  void SetLight(float darkness, float brightness);
  Tween& FadeLight(float darkness, float brightness, float seconds);
  void SwitchOff();  ///< turns the light off without fading, and hides the dialog

  Ref<Widget> body_;          ///< `Content`
  Ref<Sprite> veil_;          ///< darkens the background
  std::vector<Light> veils_;  ///< contains only `veil_`, with its alpha from the layout
  std::vector<Light> lamps_;  ///< the halo behind the window, and the light in it
  Tween openAnimation_, lightAnimation_, buttonAnimation_;
  float darkness_ = 0, brightness_ = 0;
  bool isClosing_ = false;
  static inline Ref<RewardStageDlg> lastClosed_;  ///< the dialog that closed last, until its light is off
};
