#pragma once
#include <string>
#include <string_view>

#include "engine/ui/Controls.h"
#include "ui/panel/DoTweenAnimationPanel.h"

/// A button with a badge at its corner, which may open a dialog of the same layout. What it shows stays until
/// it is told something else, however often the button comes and goes.
class UIBadgeButton : public Component {
 public:
  FIELDS(Component, badge, caption, dlg)
  Ref<Node> badge;
  Maybe<Label> caption;
  Maybe<DoTweenAnimationPanel> dlg;

  virtual void ShowBadge() { Turn(true); }
  virtual void HideBadge() { Turn(false); }
  /// A number, "!", or a sign such as 💬; nothing hides it.
  void SetText(std::string_view sign);

  void Create() override;
  /// Whoever shows a bar revives what its layout shows, and hides the rest.
  void Enable() override { Turn(shown_); }

 private:
  void Turn(bool shown);
  bool shown_ = false;
};
