#pragma once
#include <functional>

#include "engine/ui/Controls.h"
#include "engine/ui/UiTweens.h"
#include "menu/DuelPlayer.h"
#include "menu/TalkGroupCtr.h"
#include "ui/BalanceLabel.h"

/// What the end of an online match looks like: the ribbon flies to the winner, who pushes the blade between
/// the two sides over to the other one; coins and experience follow. Made anew for each match, from the
/// layout menu/Result, menu/ResultLost or menu/ResultChampion; its places are those at the end.
class ResultPage : public Component {
 public:
  FIELDS(Component, logo, room, left, right, self, oppo, selfTalk, oppoTalk, light, pot, heap, trophy, amount,
         ribbon, ribbonText, coinBack, coinBackText, exp, gain, bar, barEnd, fromLv, toLv, credit, back,
         rematch, fee, accept, acceptFee, reject, balance, confetti, won)
  ACTIONS(Component, OnBack, OnRematch, OnAccept, OnReject)

  Ref<Sprite> logo;
  Ref<Label> room;
  Ref<Anchor> left, right;  ///< the two sides; the blade lies between them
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
  Ref<Node> barEnd;  ///< the spark that rides on the bar's front end
  Ref<Label> fromLv, toLv;
  Ref<Node> credit;  ///< shown by the step "credit bar"
  Ref<Node> back, rematch;
  Ref<Label> fee, acceptFee;
  Ref<Node> accept, reject;  ///< in their places when the opponent has asked first
  Ref<BalanceLabel> balance;
  Maybe<Node> confetti;  ///< for a champion
  bool won = true;

  /// Of the tournament that this match was the last of.
  static bool IsChampion();

  /// What the buttons do.
  std::function<void()> onBack, onRematch, onAccept, onReject;

  void Fill();
  /// Ribbon, coins, experience; `over` comes at the end.
  void Reveal(std::function<void()> over);
  /// The server tells only now what the match has brought.
  void CorrectExp();

  /// Answer: yes or no to the other one's wish. Accepted: the way back stands aside, not where the yes was.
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

  int parts_ = 1;  // of the reveal that still run
  float backX_ = 0;
  float leftEnd_ = 0, rightEnd_ = 0;  // of the blade
  int lvNow_ = 0;                     // from 1
  float before_ = 0, after_ = 0;      // parts of a level
  bool levelUp_ = false;
  int levelGift_ = 0;  // coins
  Vec3 oppoEnd_{0};
  std::function<void()> over_;
};
