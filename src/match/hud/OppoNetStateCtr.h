#pragma once
#include "engine/ui/Label.h"
#include "ui/panel/DoTweenAnimationPanel.h"

/// Shows how long the match still waits for an opponent who has lost the connection: a white bar at first,
/// and a red bar for the last 15 s. The red bar always takes 15 s, even if less time is left. For the
/// state kOffline, the first bar is red, too.
class OppoNetStateCtr : public DoTweenAnimationPanel {
 public:
  FIELDS(DoTweenAnimationPanel, dsp_UILabel, progress_UISprite)
  Ref<Label> dsp_UILabel;
  Ref<Sprite> progress_UISprite;

  /// `state`: MatchHud::kConnected, kReconnecting or kOffline. `leftTime`: how long the match still waits for
  /// the opponent, in seconds.
  void UpdateState(int state, float leftTime);
  void _Reset();
  void ShowIn(float duration) override;
  void HideOut(float duration) override;
  void Update(float dt) override;

 private:
  void UpdateUI(int state, float seconds);
  Tween timer;             // until the red bar appears
  float currLeftTime = 0;  // seconds until the visible bar is empty
  float leftTime = 1;      // seconds from the full bar to the empty bar
};
