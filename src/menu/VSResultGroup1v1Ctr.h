#pragma once
#include "engine/tween/Tween.h"
#include "menu/ResultPage.h"
#include "ui/panel/DoTweenAnimationPanel.h"

/// The result of an online match, and the way to the next one: either player may ask for it, and it begins
/// when both want it.
class VSResultGroup1v1Ctr : public DoTweenAnimationPanel {
 public:
  void Create() override;
  void ShowIn(float duration) override;
  void ShowOver() override;
  void HideOver() override;
  void ForceHide() override;
  /// Not before all has been shown. Whoever goes tells the opponent, who may be waiting for a rematch.
  bool IOnBackHide() override;
  void IOnBackShow() override {}  // what lay over it was a dialog

  void OnRematch();
  void OnAccept() { Answer(true); }
  void OnReject() { Answer(false); }

 private:
  void OnNetResponse_RematchRequest();
  void OnNetResponse_RematchAccpet(bool accept);  ///< also when the opponent has gone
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
  double shownAt_ = 0;             // game time
  bool oppoWantsRematch_ = false;  // the opponent would like to play again
  bool oppoRefused_ = false;       // the opponent would not, or has gone
  Tween computer_;                 // thinks about it
};
