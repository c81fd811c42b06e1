#pragma once
#include <string>
#include <string_view>

#include "engine/ui/Controls.h"
#include "ui/panel/DoTweenAnimationPanel.h"

/// A button with a badge at its corner. If the layout sets `dlg`, a click opens that dialog. The badge stays
/// until it is changed, even when the button is hidden and shown again.
class UIBadgeButton : public Component {
 public:
  FIELDS(Component, badge, caption, dlg)
  Ref<Node> badge;
  Maybe<Label> caption;
  Maybe<DoTweenAnimationPanel> dlg;

  virtual void ShowBadge() { SetBadgeVisible(true); }
  virtual void HideBadge() { SetBadgeVisible(false); }
  /// Shows the badge with a number, "!", or a sign such as 💬. An empty text hides the badge.
  void SetText(std::string_view text);

  void Create() override;
  /// When a screen is shown, its nodes get the state that they have in the layout. So this sets the badge
  /// again.
  void Enable() override { SetBadgeVisible(isBadgeVisible_); }

 private:
  void SetBadgeVisible(bool visible);
  bool isBadgeVisible_ = false;
};
