#pragma once
#include <string>

#include "engine/scene/Component.h"

/// Puts one layout on the screen as the game draws it, at the window's own factors but without the game
/// behind it. A dialog opens as a script's `open` does, with its sample data. False when there is no such
/// layout.
bool ShowAlone(const std::string& path);

/// Opens a dialog in the same way, above the layout that it stands in: demo/ shows it over the menu.
class SampleDialog : public Component {
 public:
  std::string dialog;  ///< its layout's name
  FIELDS(Component, dialog)
  void Start() override;
};
