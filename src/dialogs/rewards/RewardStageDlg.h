#pragma once
#include <vector>

#include "core/base/Notice.h"
#include "dialogs/rewards/PackRewardItem.h"
#include "ui/panel/DlgPanel.h"

/// A dialog in which something is given. While it waits its cloth is dark; then the lamp over it goes on, the
/// things spring out one after the other, their amounts count up, and only then the button comes. From one
/// such dialog to the next the light stays on. Its layout has the nodes "veil" and "halo", and in "Content" a
/// "window" (rewards/Stage).
class RewardStageDlg : public DlgPanel {
 public:
  FIELDS(DlgPanel, ok)
  Ref<Button> ok;  ///< comes last

  void Create() override;
  void HideOut(float duration) override;
  void HideOver() override;
  void ForceHide() override;
  bool StaysWhenTaken() const override { return false; }
  /// The button, and the cross.
  virtual void OnDone() { OnClose(); }
  bool Hiding() const override { return closing_; }
  /// What one of them gives is still in it.
  static bool IsAnyOpen();
  static inline Notice<int> onCuePiece;  ///< one was among what the player has taken: its id

 protected:
  /// Pops in, over what may still be lit from the dialog before. Hides the button.
  void Open(bool lit, bool onStack = false);
  /// The lamp goes on, the things come, then the button.
  void Give(const std::vector<PackRewardItem*>& things);
  void ShowButton(float delay = 0);
  /// What is given flies home, each thing once, and it rains coins if there were any.
  void FlyToCounters(const std::vector<PackRewardItem*>& things);

 private:
  struct Light {
    Ref<Widget> widget;
    float alpha;  ///< as drawn
  };
  /// From 0 to 1: how far the room is veiled, and how bright the lamp shines.
  void Shine(float room, float lamp);
  Tween& Turn(float room, float lamp, float seconds);
  void GoDark();

  Ref<Widget> body_;
  Ref<Sprite> veil_;
  std::vector<Light> room_, lamp_;  ///< the veil; the halo around the window and the lamp over its cloth
  Tween move_, light_, button_;
  float roomNow_ = 0, lampNow_ = 0;
  bool closing_ = false;
  static inline Ref<RewardStageDlg> lastClosed_;  ///< has closed, but its light is still there
};
