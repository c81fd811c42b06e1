#pragma once
#include <functional>

#include "engine/ui/Controls.h"
#include "engine/ui/UiTweens.h"
#include "menu/DuelPlayer.h"
#include "menu/TalkGroupCtr.h"
#include "ui/BalanceLabel.h"

/// Shows the result of an online match. A ribbon flies to the winner, the border between the two sides (the
/// "blade") moves towards the loser, and coins and experience follow. A new page is created for each match,
/// from the layout menu/Result, menu/ResultLost or menu/ResultChampion. The layouts contain the final
/// positions.
class ResultPage : public Component {
 public:
  FIELDS(Component, logo, room, left, right, self, oppo, selfTalk, oppoTalk, light, pot, heap, trophy, amount,
         ribbon, ribbonText, coinBack, coinBackText, exp, gain, bar, barEnd, fromLv, toLv, credit, back,
         rematch, fee, accept, acceptFee, reject, balance, confetti, won)
  ACTIONS(Component, OnBack, OnRematch, OnAccept, OnReject)

  Ref<Sprite> logo;
  Ref<Label> room;
  Ref<Anchor> left, right;  ///< the two sides, with the blade between them
  Ref<DuelPlayer> self, oppo;
  Ref<TalkGroupCtr> selfTalk, oppoTalk;
  Ref<Panel> light;  ///< glow and rays behind the pot
  Ref<Node> pot, heap, trophy;
  Ref<Label> amount;  ///< the coins in the pot, or the round of the tournament
  Ref<Node> ribbon;
  Ref<Label> ribbonText;
  Ref<Panel> coinBack;  ///< after a loss: the part of the entry fee that the player gets back
  Ref<Label> coinBackText;
  Ref<Widget> exp;  ///< the row with the experience: `gain`, `bar` and the levels at its ends
  Ref<Label> gain;
  Ref<Slider> bar;
  Ref<Node> barEnd;  ///< the spark at the front end of the bar
  Ref<Label> fromLv, toLv;
  Ref<Node> credit;  ///< lets the player rate the opponent; see "credit bar" in ResultSteps
  Ref<Node> back, rematch;
  Ref<Label> fee, acceptFee;
  Ref<Node> accept, reject;  ///< replace `rematch` and `back` when the opponent has requested a rematch
  Ref<BalanceLabel> balance;
  Maybe<Node> confetti;  ///< only for a champion
  bool won = true;

  /// Returns whether the player has won a tournament with this match.
  static bool IsChampion();

  /// Called by the buttons.
  std::function<void()> onBack, onRematch, onAccept, onReject;

  void Fill();
  /// Plays the ribbon, the coins and the experience, then calls `onFinished`.
  void Reveal(std::function<void()> onFinished);
  /// Updates the experience when the server has sent the match's rewards late.
  void UpdateExp();

  /// The buttons that the player can press:
  ///   OnlyBack  the back button, in the middle
  ///   Rematch   request a rematch, or back
  ///   Answer    accept or reject the opponent's request
  ///   Accepted  the back button, at the side, where a second tap on the accept button doesn't press it
  enum class Buttons { OnlyBack, Rematch, Answer, Accepted };
  void ShowButtons(Buttons buttons);

  void OnBack() { onBack(); }
  void OnRematch() { onRematch(); }
  void OnAccept() { onAccept(); }
  void OnReject() { onReject(); }

 private:
  void FillExp();
  void ShowNextLevel();
  void MoveBlade(float progress);  ///< 0: in the middle, 1: at its final position
  void ShowPot();
  void ShowCoins();
  void ShowExp();
  void OnPartFinished();
  void SetBar(float value);
  bool HasPrize() const;

  // Parts of the reveal that are still running. 2: after a loss, the coins fly to the opponent while the
  // experience is shown.
  int runningParts_ = 1;
  // Final positions, from the layout.
  float backX_ = 0;
  float leftEdge_ = 0, rightEdge_ = 0;  // of the two sides, at the blade
  Vec3 oppoPosition_{0};

  int currentLv_ = 0;  // the level after the match, as the player sees it: the first level is 1
  float progressBefore_ = 0, progressAfter_ = 0;  // experience within the level, 0 to 1
  bool isLevelUp_ = false;
  int levelGift_ = 0;  // coins for the new level
  std::function<void()> onFinished_;
};
