#pragma once
#include <string>

#include "ui/panel/DlgPanel.h"

/// A title, a text and buttons that pop in; any button or the back key closes it.
class AskDlg : public DlgPanel {
 public:
  FIELDS(DlgPanel, titleLabel, desLabel)
  Ref<Label> titleLabel, desLabel;
  bool IOnBackHide() override;

 protected:
  void Ask(float duration, const std::string& title, const std::string& text);
  void CloseAndRun(Callback& callback);
};

/// Yes or no.
class ConfirmDlgCtr : public AskDlg {
 public:
  ACTIONS(AskDlg, OnYes, OnNo)
  using AskDlg::ShowIn;
  void ShowIn(float duration, const std::string& title, const std::string& text, Callback ok,
              Callback cancel = {});
  void OnYes() { CloseAndRun(OkAction); }
  void OnNo() { CloseAndRun(CancelAction); }

 private:
  Callback OkAction, CancelAction;
};

/// Says how something ended.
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
