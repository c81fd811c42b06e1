#pragma once
#include <string>
#include <vector>

#include "ui/panel/DlgPanel.h"

/// A dialog with a title, a text and buttons. Any button or the back key closes it.
class AskDlg : public DlgPanel {
 public:
  FIELDS(DlgPanel, titleLabel, desLabel)
  Ref<Label> titleLabel, desLabel;
  bool IOnBackHide() override;

 protected:
  void Ask(float duration, const std::string& title, const std::string& text);
  void CloseAndRun(Callback& callback);
};

/// Asks a question with the answers yes and no. The recommended answer is yellow: "yes" in a question,
/// "no" in a warning about an action that can't be undone. The back key runs neither `ok` nor `cancel`.
class ConfirmDlgCtr : public AskDlg {
 public:
  FIELDS(AskDlg, usual, careful)
  ACTIONS(AskDlg, OnYes, OnNo)
  using AskDlg::ShowIn;

  std::vector<Ref<Node>> usual, careful;  ///< buttons of a question, and of a warning

  void ShowIn(float duration, const std::string& title, const std::string& text, Callback ok,
              Callback cancel = {});
  /// For actions that can't be undone: no is yellow, yes is red.
  void ShowWarning(float duration, const std::string& title, const std::string& text, Callback ok,
                   Callback cancel = {});
  void OnYes() { CloseAndRun(OkAction); }
  void OnNo() { CloseAndRun(CancelAction); }

 private:
  void ShowButtons(bool isWarning);
  Callback OkAction, CancelAction;
};

/// Shows the result of an action.
class ResultDlgCtr : public AskDlg {
 public:
  ACTIONS(AskDlg, OnOk)
  using AskDlg::ShowIn;
  void ShowIn(float duration, const std::string& title, const std::string& text, Callback ok = {});
  void OnOk() { CloseAndRun(OkAction); }

 private:
  Callback OkAction;
};

/// A tip with a title.
class SpecialTipDlgCtr : public AskDlg {
 public:
  ACTIONS(AskDlg, OnClose)
  using AskDlg::ShowIn;
  void ShowIn(float duration, const std::string& title, const std::string& text) {
    Ask(duration, title, text);
  }
};
