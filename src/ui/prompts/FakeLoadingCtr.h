#pragma once
#include "ui/LoadingView.h"
#include "ui/prompts/PromptDlg.h"

/// Shows a loading bar for some seconds, then restarts the game with another account.
class FakeLoadingCtr : public PromptDlg {
 public:
  FIELDS(PromptDlg, view)
  Ref<LoadingView> view;

  void ShowIn(float seconds) override;
  void Update(float dt) override;

 private:
  float totalTime = 3, timeElapsed = 0;
};
