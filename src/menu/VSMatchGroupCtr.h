#pragma once
#include "data/records/PlayerData.h"
#include "menu/MatchReveal.h"
#include "ui/panel/DoTweenAnimationPanel.h"

/// Searches for an opponent for the chosen room, introduces both players and starts the match.
class VSMatchGroupCtr : public DoTweenAnimationPanel {
 public:
  FIELDS(DoTweenAnimationPanel, reveal, logo, room, rule, prize, prizeAmount, fixedPrize, allIn, cancelBtn)
  ACTIONS(DoTweenAnimationPanel, OnCancle)

  Ref<MatchReveal> reveal;
  Ref<Sprite> logo;
  Ref<Label> room, rule;
  Ref<Node> prize;  ///< shown during the search; then `reveal` shows the coins of both entry fees
  Ref<Label> prizeAmount;
  Ref<Node> fixedPrize, allIn;  ///< the prize, or for an all-in room a text about its fee
  Ref<Node> cancelBtn;

  void Create() override;
  void ShowIn(float duration) override;
  void ForceHide() override;
  /// The player can only leave until an opponent is found. After that the match has been paid for.
  bool IOnBackHide() override;
  /// A dialog above has closed. The search has continued, so this screen must not start again.
  void IOnBackShow() override {}
  void Update(float dt) override;
  void OnCancle();

 protected:
  virtual void RequestMatch();
  virtual void CancelMatch();  ///< called when the player leaves during the search
  virtual PlayerData Opponent() const;

  bool isSearching_ = false;

 private:
  void Fill();
  void BeginMatch();  ///< introduces the players, then starts the match that was found

  float secondsUntilRequest_ = 0;  // below 0: the request was sent
  int64_t updatedAt_ = 0;          // time of the last update of the search: ms, as in Clock::wallMs
};
