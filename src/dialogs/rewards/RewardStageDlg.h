#pragma once
#include <vector>

#include "core/base/Notice.h"
#include "dialogs/rewards/PackRewardItem.h"
#include "ui/panel/DlgPanel.h"

/// A dialog that gives rewards. While the dialog waits, it is dark. Then its lamp goes on, the rewards pop up
/// one after another, their amounts count up, and at the end the button appears. If another such dialog
/// follows, the light stays on. The layout needs the nodes "veil" and "halo", and a "window" in "Content"
/// (see rewards/Stage).
class RewardStageDlg : public DlgPanel {
 public:
  FIELDS(DlgPanel, ok)
  Ref<Button> ok;  ///< appears last

  void Create() override;
  void HideOut(float duration) override;
  void HideOver() override;
  void ForceHide() override;
  bool StaysWhenTaken() const override { return false; }
  /// Called when the player presses the button `ok`.
  virtual void OnDone() { OnClose(); }
  bool Hiding() const override { return closing_; }
  /// Returns whether such a dialog is open. The balances don't change before it has closed.
  static bool IsAnyOpen();
  static inline Notice<int> onCuePiece;  ///< the player has taken a cue piece; the argument is its id

 protected:
  /// Opens the dialog without its button. If the light of the previous dialog is still on, `lit` keeps it on;
  /// without `lit` it goes out until `Give`. `onStack`: the back key closes the dialog.
  void Open(bool lit, bool onStack = false);
  /// Turns the lamp on, shows the rewards, then the button.
  void Give(const std::vector<PackRewardItem*>& things);
  void ShowButton(float delay = 0);
  /// Lets the rewards fly to their balances, and rains coins if the player gets coins.
  void FlyToCounters(const std::vector<PackRewardItem*>& things);

 private:
  struct Light {
    Ref<Widget> widget;
    float alpha;  ///< alpha from the layout
  };
  /// Sets how dark the background is and how bright the lamp, both from 0 to 1.
  void Shine(float room, float lamp);
  Tween& Turn(float room, float lamp, float seconds);
  void GoDark();

  Ref<Widget> body_;
  Ref<Sprite> veil_;
  std::vector<Light> room_, lamp_;  ///< the veil over the background; the halo and the light in the window
  Tween move_, light_, button_;
  float roomNow_ = 0, lampNow_ = 0;
  bool closing_ = false;
  static inline Ref<RewardStageDlg> lastClosed_;  ///< the last dialog that has closed, while its light is on
};
