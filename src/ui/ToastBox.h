#pragma once
#include "engine/base/Loop.h"
#include "engine/ui/Label.h"

/// The desktop's toast: a short text over the whole game for two seconds. A newer one takes its place.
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
