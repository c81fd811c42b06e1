#pragma once
#include "data/records/PlayerData.h"
#include "menu/MatchReveal.h"
#include "ui/panel/DoTweenAnimationPanel.h"

/// Looks for an opponent for the room that was chosen, introduces both, and leads them to the table.
class VSMatchGroupCtr : public DoTweenAnimationPanel {
 public:
  FIELDS(DoTweenAnimationPanel, reveal, logo, room, rule, prize, prizeAmount, fixedPrize, allIn, cancelBtn)
  ACTIONS(DoTweenAnimationPanel, OnCancle)

  Ref<MatchReveal> reveal;
  Ref<Sprite> logo;
  Ref<Label> room, rule;
  Ref<Node> prize;  ///< what there is to win; the pot takes its place
  Ref<Label> prizeAmount;
  Ref<Node> fixedPrize, allIn;  ///< the amount with its signs; an all-in room says it in words
  Ref<Node> cancelBtn;

  void Create() override;
  void ShowIn(float duration) override;
  void ForceHide() override;
  /// Only while nobody has been found: from then on the match is paid.
  bool IOnBackHide() override;
  void IOnBackShow() override {}  // what lay over it was a dialog: the search has gone on
  void Update(float dt) override;
  void OnCancle();

 protected:
  // How the other one is found, and what becomes of it when the player leaves
  virtual void Ask();
  virtual void Quit();
  virtual PlayerData Opponent() const;

  bool searching_ = false;

 private:
  void Fill();

  float wait_ = 0;  // seconds until the server is asked; below 0: it was
};
