#pragma once
#include "engine/ui/Controls.h"

/// The button that plays a video, and what the next one brings.
class VideoBtn : public Component {
 public:
  FIELDS(Component, bonusIcon, bonusNum)
  Maybe<Sprite> bonusIcon;
  Maybe<Label> bonusNum;

  /// Off without a server. Without a video ready it is grey, but answers: then one is looked for.
  void UpdateUI(bool online, bool available);
};
