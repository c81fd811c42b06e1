#pragma once
#include <string>

#include "engine/scene/Component.h"

/// Shows one layout as the game draws it, scaled for this window, but without the game behind it. A dialog
/// opens with its sample data, as with the script command `open`. Returns false if there is no such layout.
bool ShowAlone(const std::string& path);

/// Opens a dialog with its sample data, above the layout that contains this component. The layouts in demo/
/// use it to show dialogs over the menu.
class SampleDialog : public Component {
 public:
  std::string dialog;  ///< name of the dialog's layout
  FIELDS(Component, dialog)
  void Start() override;
};
