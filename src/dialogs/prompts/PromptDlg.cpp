/*
 * Closes a prompt first, then runs its callback, cleared beforehand against repeats.
 */
#include "dialogs/prompts/PromptDlg.h"

#include <utility>

#include "core/sound/AudioManager.h"

void PromptDlg::CloseAndRun(Callback& callback) {
  const Callback call = std::exchange(callback, nullptr);
  Close();
  AudioManager::PlaySound_Btn();
  if (call) call();
}
