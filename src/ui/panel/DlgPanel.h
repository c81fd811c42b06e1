#pragma once
#include "engine/ui/Controls.h"
#include "ui/panel/DoTweenAnimationPanel.h"

/// The standard dialog: its node "Content" pops in and out, the close button goes back, and a show puts it on
/// the current scene's panel stack. Follow-up work after it closes goes into `callBack_HideOver`. A dialog
/// with values to show sets its own fields, calls `ShowIn`, and fills its widgets in `Init`.
class DlgPanel : public DoTweenAnimationPanel {
 public:
  FIELDS(DoTweenAnimationPanel, closeBtn)
  ACTIONS(DoTweenAnimationPanel, OnClose)

  Maybe<Button> closeBtn;

  void Create() override;
  void ShowIn(float duration) override;
  void HideOut(float duration) override;
  void HideOver() override;
  /// It stays open when something in it has been taken, over the purse of the page below.
  virtual bool StaysWhenTaken() const { return IsOpen(); }

 protected:
  /// Fills the content; at the end of every show.
  virtual void Init() {}
  Node& Content();

 private:
  Ref<Node> _content;
};

/// A full-screen page: only fades.
class Page : public DlgPanel {
 public:
  void ShowIn(float duration) override;
  void HideOut(float duration) override;
};
