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
  Ref<Panel> light;
  Ref<Node> pot, heap, trophy;
  Ref<Label> amount;
  Ref<Node> ribbon;
  Ref<Label> ribbonText;
  Ref<Panel> coinBack;
  Ref<Label> coinBackText;
  Ref<Widget> exp;
  Ref<Label> gain;
  Ref<Slider> bar;
  Ref<Node> barEnd;  ///< the spark at the front end of the bar
  Ref<Label> fromLv, toLv;
  Ref<Node> credit;  ///< shown by the step "credit bar"
  Ref<Node> back, rematch;
  Ref<Label> fee, acceptFee;
  Ref<Node> accept, reject;  ///< replace `rematch` and `back` when the opponent has requested a rematch
  Ref<BalanceLabel> balance;
  Maybe<Node> confetti;  ///< only for a champion
  bool won = true;

  /// Whether the player has won a tournament with this match.
  static bool IsChampion();

  /// Called by the buttons.
  std::function<void()> onBack, onRematch, onAccept, onReject;

  void Fill();
  /// Plays the ribbon, the coins and the experience, then calls `over`.
  void Reveal(std::function<void()> over);
  /// Updates the experience when the server has sent the match's rewards late.
  void CorrectExp();

  /// Answer: the player can accept or reject the opponent's request. Accepted: only the back button, at the
  /// side, because the accept button was in the middle.
  enum class Offer { WayBack, Rematch, Answer, Accepted };
  void ShowButtons(Offer offer);

  void OnBack() { onBack(); }
  void OnRematch() { onRematch(); }
  void OnAccept() { onAccept(); }
  void OnReject() { onReject(); }

 private:
  void FillExp();
  void ShowNextLevel();
  void PushBlade(float part);
  void ShowPot();
  void ShowCoins();
  void ShowExp();
  void PartOver();
  void SetBar(float value);
  bool HasPot() const;

  int parts_ = 1;  // parts of the reveal that are still running
  float backX_ = 0;
  float leftEnd_ = 0, rightEnd_ = 0;  // final edges of the two sides
  int lvNow_ = 0;                     // from 1
  float before_ = 0, after_ = 0;      // progress within the level, 0 to 1
  bool levelUp_ = false;
  int levelGift_ = 0;  // coins
  Vec3 oppoEnd_{0};
  std::function<void()> over_;
};
