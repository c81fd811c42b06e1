#pragma once
#include "engine/ui/Label.h"
#include "ui/panel/DoTweenAnimationPanel.h"

/// Who has won an offline match, and the running score: again, or back to the menu.
class OfflineResultDlgCtr : public DoTweenAnimationPanel {
 public:
  FIELDS(DoTweenAnimationPanel, result_UILabel, score1, score2, winner1, winner2, loser1, loser2, oppoFaces)
  ACTIONS(DoTweenAnimationPanel, OnRestart, OnMenu)

  Ref<Label> result_UILabel, score1, score2;
  Ref<Node> winner1, winner2, loser1, loser2;  ///< how each player looks either way

  std::vector<Ref<Label>> oppoFaces;

  void Show();
  void OnRestart();
  void OnMenu();
};
