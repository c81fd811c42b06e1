#pragma once
#include "engine/ui/Label.h"
#include "engine/ui/Widget.h"

/// The menu's way to the festival that runs: its coin, and how many of them one has.
class UIFestivalBtn : public Component {
 public:
  FIELDS(Component, picture, has, festivalCoinNumLabel)
  Ref<Sprite> picture;
  Ref<Node> has;  ///< while there are any
  Ref<Label> festivalCoinNumLabel;

  void Create() override;
  void Enable() override { UpdateUi(); }

  /// Hangs the door "festival", or takes it away, as the time and what has been downloaded say.
  static void UpdateLink();

 private:
  void UpdateUi();
};
