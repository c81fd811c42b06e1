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
  void Update(float dt) override;  ///< updates the button when the festival ends

  /// Registers or removes the screen "festival", which the menu's buttons open. The screen exists while a
  /// festival is running and downloaded. After the winter festival, it stays while the player can still
  /// exchange the collected letters of the alphabet for prizes.
  static void UpdateMenuLink();

 private:
  void UpdateUi();
  float secondsSinceCheck_ = 0;  ///< since the last check whether the festival has ended
};
