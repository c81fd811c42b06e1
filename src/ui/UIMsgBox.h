#pragma once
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
  /// `btnText`: the captions, joined by "|". Shown again while open it takes the new texts; both listeners
  /// are called.
  void Show(const std::string& title, const std::string& content, const std::string& btnText,
            CloseEvent onClose);
  void Close(int button);
  void Hide();  ///< without telling the listeners
  void ForceHide() override;
  void ShowIn(float duration) override;
  void HideOut(float duration) override;

 private:
  int firstUsed_ = 0;
  std::vector<CloseEvent> onClose_;
};

/// The face that modules and the network layer use.
struct UIAPI {
  static UIMsgBox* ShowMsgBox(const std::string& title, const std::string& content,
                              const std::string& btnText, UIMsgBox::CloseEvent onClose = {});
};
