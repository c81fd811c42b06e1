#pragma once
#include "ui/panel/DoTweenAnimationPanel.h"

/// A prompt that is there at once and gone at once. While it is open the back key rests.
class PromptDlg : public DoTweenAnimationPanel {
 protected:
  void Open() { Appear(); }
  void Close() {
    SetItemVisible(&node(), false);
    SetVisible(false);
  }
  /// Takes the callback out, closes, then calls it: it may open this very prompt again.
  void CloseAndRun(Callback& callback);
};
