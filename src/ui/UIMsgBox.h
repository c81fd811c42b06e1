#pragma once
#include <deque>
#include <functional>
#include <string>
#include <vector>

#include "engine/ui/Controls.h"
#include "ui/panel/DoTweenAnimationPanel.h"

/// The shared message box: title, text and a few buttons. It is on no panel stack. While it is open, the back
/// key does nothing.
class UIMsgBox : public DoTweenAnimationPanel {
 public:
  FIELDS(DoTweenAnimationPanel, contentObj, titleLabel, contentLabel, buttons, captions)

  using CloseEvent = std::function<void(int button)>;

  Ref<Node> contentObj;
  Ref<Label> titleLabel, contentLabel;
  std::vector<Ref<Button>> buttons;  ///< the last button is the main one: a message with one button uses it
  std::vector<Ref<Label>> captions;  ///< one for each button

  void Create() override;
  /// `btnText`: the captions, separated by "|". If a message is already open, the new message waits
  /// until the first has closed. So a press that was meant for the first message can't answer the second.
  void Show(const std::string& title, const std::string& content, const std::string& btnText,
            CloseEvent onClose);
  /// Closes the message and passes `button` to `onClose`. The button on the left is 0.
  void Close(int button);
  void Hide();  ///< doesn't call `onClose`
  void ForceHide() override;
  void ShowIn(float duration) override;
  void HideOut(float duration) override;
  void HideOver() override;

 private:
  struct Message {
    std::string title, content, btnText;
    CloseEvent onClose;
  };
  void ShowMessage(Message message);

  int firstButton_ = 0;  // index of the first button that the open message uses
  CloseEvent onClose_;
  std::deque<Message> waiting_;
};

/// Opens the message box.
struct UIAPI {
  static UIMsgBox* ShowMsgBox(const std::string& title, const std::string& content,
                              const std::string& btnText, UIMsgBox::CloseEvent onClose = {});
};
