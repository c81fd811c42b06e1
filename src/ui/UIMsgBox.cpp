#include "ui/UIMsgBox.h"

#include <utility>

#include "ui/host/DlgPanelCtr.h"
#include "ui/host/UIMgr2D.h"

void UIMsgBox::Create() {
  for (size_t i = 0; i < buttons.size(); ++i)
    buttons[i]->onClick.connect(*this, [this, i] {
      if (m_IsVisible) Close(int(i) - firstUsed_);
    });
}

void UIMsgBox::Show(const std::string& title, const std::string& content, const std::string& btnText,
                    CloseEvent onClose) {
  ShowIn(0.3f);
  titleLabel->setText(title);
  contentLabel->setText(content);
  std::vector<std::string> texts(1);
  for (const char c : btnText)
    if (c == '|')
      texts.emplace_back();
    else
      texts.back() += c;
  if (texts.size() > buttons.size()) texts.resize(buttons.size());
  constexpr float kPitch = 123;
  const float first = (1 - float(texts.size())) * kPitch / 2;
  firstUsed_ = int(buttons.size() - texts.size());
  for (size_t i = 0; i < buttons.size(); ++i) {
    const int text = int(i) - firstUsed_;
    SetItemVisible(buttons[i], text >= 0);
    if (text < 0) continue;
    buttons[i]->node().setX(first + float(text) * kPitch);
    captions[i]->setText(texts[size_t(text)]);
  }
  if (onClose) onClose_.push_back(std::move(onClose));
}

void UIMsgBox::Close(int button) {
  Hide();
  for (const auto& listener : std::exchange(onClose_, {})) listener(button);
}

void UIMsgBox::Hide() {
  HideOut(0.2f);
  m_IsVisible = false;
}

void UIMsgBox::ForceHide() {
  DoTweenAnimationPanel::ForceHide();
  onClose_.clear();  // nobody is left to press a button
}

void UIMsgBox::ShowIn(float duration) {
  PlayPopIn(*contentObj, duration);
  Appear();
}

void UIMsgBox::HideOut(float duration) { PlayPopOut(*contentObj, duration); }

UIMsgBox* UIAPI::ShowMsgBox(const std::string& title, const std::string& content, const std::string& btnText,
                            UIMsgBox::CloseEvent onClose) {
  return DlgPanelCtr::Open<UIMsgBox>(title, content, btnText, std::move(onClose));
}
