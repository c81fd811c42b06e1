/*
 * Lets an answer's callback run at most once, after its prompt has closed.
 */
#include "ui/prompts/PromptDlg.h"

#include <utility>

void PromptDlg::CloseAndRun(Callback& callback) {
  const Callback call = std::exchange(callback, nullptr);
  Close();
  if (call) call();
}
