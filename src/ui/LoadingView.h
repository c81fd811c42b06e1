#pragma once
#include "engine/ui/Controls.h"

/// An image of the hall, with a progress bar and a line of status text.
class LoadingView : public Component {
 public:
  FIELDS(Component, loadingBar, light_UISprite, infoLabel)

  Ref<Slider> loadingBar;
  Ref<Sprite> light_UISprite;  ///< shines at the end of the bar's filled part
  Ref<Label> infoLabel;

  void SetText(std::string_view text) { infoLabel->setText(text); }
  void SetProgress(int percent);
};
