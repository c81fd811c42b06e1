#pragma once
#include "engine/ui/Label.h"
#include "ui/avatar/AvatarCtr.h"
#include "ui/panel/DoTweenAnimationPanel.h"

/// The result of an offline match: the winner, and the score since the first match. The player can play again
/// or go back to the menu.
class OfflineResultDlgCtr : public DoTweenAnimationPanel {
 public:
  FIELDS(DoTweenAnimationPanel, result_UILabel, score1, score2, winner, loser, winnerFace, loserFace,
         winnerName, loserName, cup)
  ACTIONS(DoTweenAnimationPanel, OnRestart, OnMenu)

  Ref<Label> result_UILabel, score1, score2;
  /// The halves of the dialog for the winner and the loser. Player 0 is always at the left, so `Show` moves
  /// the winner's half to the left or to the right.
  Ref<Node> winner, loser;
  Ref<Node> cup;
  Ref<AvatarCtr> winnerFace, loserFace;
  Ref<Label> winnerName, loserName;

  void Show();
  void OnRestart();
  void OnMenu();
};
