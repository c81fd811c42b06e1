/*
 * Keeps the badge in step with the last text or call, so `Enable` can restore it.
 */
#include "ui/UIBadgeButton.h"

void UIBadgeButton::Create() {
  HideBadge();
  if (auto* button = node().get<Button>(); button && dlg)
    button->onClick.connect(*this, [this] { dlg->ShowIn(0.5f); });
}

void UIBadgeButton::SetText(std::string_view text) {
  // An empty text leaves the old caption in place.
  if (caption && !text.empty()) caption->setText(text);
  text.empty() ? HideBadge() : ShowBadge();
}

void UIBadgeButton::SetBadgeVisible(bool visible) {
  isBadgeVisible_ = visible;
  SetItemVisible(badge, visible);
}
