#pragma once
#include "engine/ui/Label.h"
#include "ui/panel/DoTweenAnimationPanel.h"

/// How long the match still waits for an opponent whose line is gone: first a white bar while the other side
/// tries to come back, then a red one of 15 s.
class OppoNetStateCtr : public DoTweenAnimationPanel {
 public:
  FIELDS(DoTweenAnimationPanel, dsp_UILabel, progress_UISprite)
  Ref<Label> dsp_UILabel;
  Ref<Sprite> progress_UISprite;

  /// As MatchHud tells it.
  void UpdateState(int state, float leftTime);
  void _Reset();
  void ShowIn(float duration) override;
  void HideOut(float duration) override;
  void Update(float dt) override;

 private:
  void UpdateUI(int state, float seconds);
  Tween timer;
  float currLeftTime = 0, leftTime = 1;
};
