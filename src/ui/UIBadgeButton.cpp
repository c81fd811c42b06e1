#include "ui/UIBadgeButton.h"

void UIBadgeButton::Create() {
  HideBadge();
  if (auto* button = node().get<Button>(); button && dlg)
    button->onClick.connect(*this, [this] { dlg->ShowIn(0.5f); });
}

void UIBadgeButton::SetText(std::string_view sign) {
  if (caption && !sign.empty()) caption->setText(sign);
  sign.empty() ? HideBadge() : ShowBadge();
}

void UIBadgeButton::Turn(bool shown) {
  shown_ = shown;
  SetItemVisible(badge, shown);
}
