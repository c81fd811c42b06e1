/*
 * Shows one message at a time and keeps the others in a queue. `Show` displays a message at once
 * or appends it to `waiting_`. A press goes through `Close`, which hides the box and then reports
 * the answer, and `HideOver` takes the next message from the queue.
 */
#include "ui/UIMsgBox.h"

#include <utility>

#include "core/log/Debuger.h"
#include "ui/host/DlgPanelCtr.h"
#include "ui/host/UIMgr2D.h"

void UIMsgBox::Create() {
  // `firstButton_` is read at the press, because each message can use a different number of
  // buttons.
  for (size_t i = 0; i < buttons.size(); ++i)
    buttons[i]->onClick.connect(*this, [this, i] { Close(int(i) - firstButton_); });
}

void UIMsgBox::Show(const std::string& title, const std::string& content, const std::string& btnText,
                    CloseEvent onClose) {
  Message message{title, content, btnText, std::move(onClose)};
  if (!m_IsVisible && !IsHiding()) return ShowMessage(std::move(message));
  waiting_.push_back(std::move(message));
  // The first message may already be closing. Set the flag again, so that no other dialog opens before the
  // new message.
  SetVisible(true);
}

void UIMsgBox::ShowMessage(Message message) {
  Debuger::Log("MsgBox", message.title);
  ShowIn(0.3f);
  titleLabel->setText(message.title);
  contentLabel->setText(message.content);
  onClose_ = std::move(message.onClose);
  // Starts with one empty caption, so a text without "|" still gives one button.
  std::vector<std::string> texts(1);
  for (const char c : message.btnText)
    if (c == '|')
      texts.emplace_back();
    else
      texts.back() += c;
  // Drops the surplus captions at the end; otherwise `firstButton_` would become negative.
  if (texts.size() > buttons.size()) texts.resize(buttons.size());
  // Two captions use the last two buttons, placed around the middle.
  constexpr float kButtonDistance = 123;
  // Two captions give -61.5 and 61.5, three give -123, 0 and 123.
  const float firstX = (1 - float(texts.size())) * kButtonDistance / 2;
  // With three buttons and two captions this is 1, so buttons 1 and 2 answer 0 and 1.
  firstButton_ = int(buttons.size() - texts.size());
  for (size_t i = 0; i < buttons.size(); ++i) {
    const int position = int(i) - firstButton_;
    SetItemVisible(buttons[i], position >= 0);
    if (position < 0) continue;
    buttons[i]->node().setX(firstX + float(position) * kButtonDistance);
    captions[i]->setText(texts[size_t(position)]);
  }
}

void UIMsgBox::Close(int button) {
  Hide();
  // `onClose_` is emptied before the call, so a second press during the closing animation reports
  // nothing.
  if (const auto onClose = std::exchange(onClose_, {})) onClose(button);
}

void UIMsgBox::Hide() {
  HideOut(0.2f);
  SetVisible(!waiting_.empty());  // stays set while another message waits
}

void UIMsgBox::ForceHide() {
  DoTweenAnimationPanel::ForceHide();
  onClose_ = {};  // the player hasn't answered
  waiting_.clear();
}

void UIMsgBox::ShowIn(float duration) {
  PlayPopIn(*contentObj, duration);
  Appear();
}

void UIMsgBox::HideOut(float duration) { PlayPopOut(*contentObj, duration); }

void UIMsgBox::HideOver() {
  DoTweenAnimationPanel::HideOver();
  if (waiting_.empty()) return;
  Message next = std::move(waiting_.front());
  waiting_.pop_front();
  ShowMessage(std::move(next));
}

UIMsgBox* UIAPI::ShowMsgBox(const std::string& title, const std::string& content, const std::string& btnText,
                            UIMsgBox::CloseEvent onClose) {
  return DlgPanelCtr::Open<UIMsgBox>(title, content, btnText, std::move(onClose));
}
