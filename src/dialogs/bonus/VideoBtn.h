#pragma once
#include "engine/ui/Controls.h"

/// The button that plays a video ad, with the reward for the next video.
class VideoBtn : public Component {
 public:
  FIELDS(Component, bonusIcon, bonusNum)
  Maybe<Sprite> bonusIcon;
  Maybe<Label> bonusNum;

  /// Disables the button when the game is offline. While no video is ready, the button is grey but still
  /// works: a press looks for a video.
  void UpdateUI(bool isOnline, bool isVideoAvailable);
};
