#pragma once
#include "ui/panel/DoTweenAnimationPanel.h"

/// A prompt that opens and closes without animation.
class PromptDlg : public DoTweenAnimationPanel {
 protected:
  void Open() { Appear(); }
  void Close() {
    SetItemVisible(&node(), false);
    SetVisible(false);
  }
  /// Clears the callback, closes the prompt, then calls the callback, which may open the same prompt again.
  void CloseAndRun(Callback& callback);
};
