/*
 * Fills the question and result dialogs and runs the player's answer. The callbacks are stored
 * before the dialog opens, and a button takes its callback out, closes the dialog and then calls
 * it.
 */
#include "ui/prompts/AskDlgs.h"

#include <utility>

void AskDlg::Ask(float duration, const std::string& title, const std::string& text) {
  titleLabel->setText(title);
  desLabel->setText(text);
  DlgPanel::ShowIn(duration);
}

bool AskDlg::IOnBackHide() {
  HideOut(0.5f);
  return true;
}

void AskDlg::CloseAndRun(Callback& callback) {
  // The member is emptied before the call, so a callback can open this dialog again and store a
  // new answer that stays.
  const Callback call = std::exchange(callback, nullptr);
  CloseThis();  // the player has answered, so this closes even if the back key is blocked
  if (call) call();
}

void ConfirmDlgCtr::ShowIn(float duration, const std::string& title, const std::string& text, Callback ok,
                           Callback cancel) {
  // Replaces both answers, including one left over from a close by the back key.
  OkAction = std::move(ok);
  CancelAction = std::move(cancel);
  Ask(duration, title, text);
  ShowButtons(/*isWarning=*/false);
}

void ConfirmDlgCtr::ShowWarning(float duration, const std::string& title, const std::string& text,
                                Callback ok, Callback cancel) {
  ShowIn(duration, title, text, std::move(ok), std::move(cancel));
  // `ShowIn` has chosen the usual buttons, so this must come after it.
  ShowButtons(/*isWarning=*/true);
}

void ConfirmDlgCtr::ShowButtons(bool isWarning) {
  for (auto& button : usual) SetItemVisible(button, !isWarning);
  for (auto& button : careful) SetItemVisible(button, isWarning);
}

void ResultDlgCtr::ShowIn(float duration, const std::string& title, const std::string& text, Callback ok) {
  OkAction = std::move(ok);
  Ask(duration, title, text);
}
