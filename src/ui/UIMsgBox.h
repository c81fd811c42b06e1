#pragma once
#include <deque>
#include <functional>
#include <string>
#include <vector>

#include "engine/ui/Controls.h"
#include "ui/panel/DoTweenAnimationPanel.h"

/// The shared message box: title, text and up to a few buttons. On no stack: while it is open the back key
/// rests.
class UIMsgBox : public DoTweenAnimationPanel {
 public:
  FIELDS(DoTweenAnimationPanel, contentObj, titleLabel, contentLabel, buttons, captions)

  using CloseEvent = std::function<void(int button)>;

  Ref<Node> contentObj;
  Ref<Label> titleLabel, contentLabel;
  std::vector<Ref<Button>> buttons;  ///< the last one is the main one: a box with one button shows it
  std::vector<Ref<Label>> captions;  ///< one for each button

  void Create() override;
  /// `btnText`: the captions, joined by "|". While another one is open this one waits until that has closed:
  /// a press meant for the one never answers the other.
  void Show(const std::string& title, const std::string& content, const std::string& btnText,
            CloseEvent onClose);
  void Close(int button);
  void Hide();  ///< without telling who asked
  void ForceHide() override;
  void ShowIn(float duration) override;
  void HideOut(float duration) override;
  void HideOver() override;

 private:
  struct Message {
    std::string title, content, btnText;
    CloseEvent onClose;
  };
  void Put(Message message);

  int firstUsed_ = 0;
  CloseEvent onClose_;
  std::deque<Message> waiting_;
};

/// The face that modules and the network layer use.
struct UIAPI {
  static UIMsgBox* ShowMsgBox(const std::string& title, const std::string& content,
                              const std::string& btnText, UIMsgBox::CloseEvent onClose = {});
};
