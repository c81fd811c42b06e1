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
  /// The player can only leave when everything has been shown. Notifies the opponent, who may be waiting for
  /// a rematch.
  bool IOnBackHide() override;
  void IOnBackShow() override {}  // only a dialog was open above

  void OnRematch();
  void OnAccept() { AnswerRematch(/*accept=*/true); }
  void OnReject() { AnswerRematch(/*accept=*/false); }

 private:
  void OnNetResponse_RematchRequest();
  /// Called with false when the opponent has refused a rematch or has left.
  void OnNetResponse_RematchAccpet(bool accept);
  void DestroyPage();
  void AllAnimationOver();
  void ShowNewLevelDlg(std::function<void()> onDone);
  void ShowLateRewards();
  void UpdateUI_RematchBtn();
  void AnswerRematch(bool accept);
  void StartRematch();
  void ReturnToBracket();
  void ReturnToBracketLater();

  Ref<ResultPage> page_;
  bool isRevealOver_ = false;      // the page has shown everything, and its buttons are visible
  double openedAt_ = 0;            // game time in seconds
  bool oppoWantsRematch_ = false;  // the opponent would like to play again
  bool oppoRefused_ = false;       // the opponent has refused or left
  Tween computerRefusal_;          // delay before the computer refuses a rematch
};
