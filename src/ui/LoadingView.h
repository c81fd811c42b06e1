#pragma once
#include "engine/ui/Controls.h"

/// The hall, a bar with a spark on its front, and a line that says what is going on.
class LoadingView : public Component {
 public:
  FIELDS(Component, loadingBar, light_UISprite, infoLabel)

  Ref<Slider> loadingBar;
  Ref<Sprite> light_UISprite;
  Ref<Label> infoLabel;

  void SetText(std::string_view text) { infoLabel->setText(text); }
  void SetProgress(int percent);
};
