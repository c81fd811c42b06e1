/*
 * Turns the elapsed time into a percentage, and at 100 closes the prompt and restarts the game.
 */
#include "ui/prompts/FakeLoadingCtr.h"

#include "ui/GameMgr.h"

void FakeLoadingCtr::ShowIn(float seconds) {
  totalTime = seconds;
  timeElapsed = 0;
  Open();
  view->SetProgress(0);
}

void FakeLoadingCtr::Update(float dt) {
  timeElapsed += dt;
  // After 1.5 of 3 seconds this is 50. Fractions are cut off, so 99.9 still counts as 99.
  const int percent = int(100 * timeElapsed / totalTime);
  view->SetProgress(percent);
  if (percent <= 99) return;
  Close();
  GameMgr::Instance().RestartGameWhenChangeAccount();
}
