#pragma once
#include "engine/base/Loop.h"
#include "engine/ui/Label.h"

/// Shows toasts when the game runs on a computer: short texts over the whole game, for two seconds. A new
/// text replaces the old text.
class ToastBox : public Component {
 public:
  FIELDS(Component, toast, label)

  Ref<Node> toast;
  Ref<Label> label;

  void Create() override;

 private:
  void Show(const std::string& text);
  Handle hide_;
};
