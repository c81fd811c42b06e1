#pragma once
#include "engine/ui/Label.h"
#include "engine/ui/Widget.h"

/// The menu's button for the current festival. It shows the player's festival coins.
class UIFestivalBtn : public Component {
 public:
  FIELDS(Component, picture, has, festivalCoinNumLabel)
  Ref<Sprite> picture;
  Ref<Node> has;  ///< visible while the player has coins
  Ref<Label> festivalCoinNumLabel;

  void Create() override;
  void Enable() override { UpdateUi(); }

  /// Registers the screen "festival", which the menu's buttons open, while a festival is running and
  /// downloaded, or while the letters of the winter festival can still be exchanged for prizes. Otherwise
  /// removes the screen.
  static void UpdateMenuLink();

 private:
  void UpdateUi();
};
