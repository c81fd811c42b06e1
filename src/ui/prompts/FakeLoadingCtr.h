#pragma once
#include "ui/LoadingView.h"
#include "ui/prompts/PromptDlg.h"

/// A loading bar that only takes its time: behind it the game starts over with another account.
class FakeLoadingCtr : public PromptDlg {
 public:
  FIELDS(PromptDlg, view)
  Ref<LoadingView> view;

  void ShowIn(float seconds) override;
  void Update(float dt) override;

 private:
  float totalTime = 3, timeElapsed = 0;
};
