#pragma once
#include "engine/tween/Tween.h"
#include "menu/ResultPage.h"
#include "ui/panel/DoTweenAnimationPanel.h"

/// Shows the result of an online match, and offers a rematch. Either player may request it, and it begins
/// when both have agreed.
class VSResultGroup1v1Ctr : public DoTweenAnimationPanel {
 public:
  void Create() override;
  void ShowIn(float duration) override;
  void ShowOver() override;
  void HideOver() override;
  void ForceHide() override;
  /// The player can only leave when all has been shown. Notifies the opponent, who may be waiting for a
  /// rematch.
  bool IOnBackHide() override;
  void IOnBackShow() override {}  // only a dialog was open above

  void OnRematch();
  void OnAccept() { Answer(true); }
  void OnReject() { Answer(false); }

 private:
  void OnNetResponse_RematchRequest();
  void OnNetResponse_RematchAccpet(bool accept);  ///< also called when the opponent has left
  void DropPage();
  void AllAnimationOver();
  void ShowNewLevelDlg(std::function<void()> goOn);
  void TakeLateResult();
  void UpdateUI_RematchBtn();
  void Answer(bool accept);
  void PlayAgain();
  void BackToBracket();
  void BackToBracketInTime();

  Ref<ResultPage> page_;
  bool ready_ = false;             // all has been shown
  double shownAt_ = 0;             // game time when the screen was opened, seconds
  bool oppoWantsRematch_ = false;  // the opponent would like to play again
  bool oppoRefused_ = false;       // the opponent has refused or left
  Tween computer_;                 // delay before the computer refuses
};
