#pragma once
#include "engine/ui/Controls.h"
#include "ui/panel/DoTweenAnimationPanel.h"

/// The standard dialog. Its node "Content" pops in and out, and the close button closes the dialog. While it
/// is open, it is on the panel stack of the current scene. `callBack_HideOver` is called once, when the
/// dialog has closed. A dialog with values to show sets its fields, calls `ShowIn`, and fills its widgets in
/// `Init`.
class DlgPanel : public DoTweenAnimationPanel {
 public:
  FIELDS(DoTweenAnimationPanel, closeBtn)
  ACTIONS(DoTweenAnimationPanel, OnClose)

  Maybe<Button> closeBtn;

  void Create() override;
  void ShowIn(float duration) override;
  void HideOut(float duration) override;
  void HideOver() override;
  /// Returns whether the dialog stays open after the player has taken a reward. If so, the balance on the
  /// page below stays covered, and the reward flies to a copy of the balance beside the dialog.
  virtual bool StaysOpenAfterReward() const { return IsOpen(); }

 protected:
  /// Fills the content. Called at the end of every `ShowIn`.
  virtual void Init() {}
  Node& Content();

 private:
  Ref<Node> _content;
};

/// A full-screen page, which fades in and out.
class Page : public DlgPanel {
 public:
  void ShowIn(float duration) override;
  void HideOut(float duration) override;
};
