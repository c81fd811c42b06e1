#pragma once
#include "engine/ui/Particles.h"
#include "menu/tour/TourRoomCtr.h"
#include "ui/panel/DoTweenAnimationPanel.h"

/// The tournament's bracket with its seven tables. Between two matches, the player's face moves to the next
/// table, the other matches can be watched, and the player's next match begins. A player who has lost can
/// watch until the end.
class TourVsMatchGroupCtr : public DoTweenAnimationPanel {
 public:
  FIELDS(DoTweenAnimationPanel, tables, ways, glow, sparks, trophy, glint, cup, round, prize, news, backBtn)
  ACTIONS(DoTweenAnimationPanel, OnBack)

  std::vector<Ref<TourRoomCtr>> tables;  ///< 0 to 3: first round, 4 and 5: second round, 6: final
  std::vector<Ref<Sprite>> ways;         ///< golden lines, from each table to the next
  Ref<Sprite> glow;                      ///< rays behind the player's face
  Ref<Particles> sparks;
  Ref<Node> trophy;
  Ref<Sprite> glint;  ///< a flash on the trophy
  Ref<Label> cup;     ///< the tournament's name
  Ref<Label> round, prize;
  Ref<Label> news;  ///< the player's next match, or who has won
  Ref<Node> backBtn;

  void FirstEnter();              ///< call when all seats are taken
  void BackEnter(bool hasWon);    ///< call after the result of a match
  void ResumeEnter(bool hasWon);  ///< call after a reconnection; `hasWon`: the last match before it
  /// Call when the tournament doesn't exist on the server any more.
  void TourIsOver();

  void ShowIn(float duration) override;
  void ShowOver() override;
  void ForceHide() override;
  void Disable() override { Stop(); }
  /// The player can only leave after losing, or when the tournament is over.
  bool IOnBackHide() override;
  void IOnBackShow() override {}
  void Update(float dt) override;
  void OnBack();

 private:
  void Enter(bool hasWon);
  void Stop();
  void DrawBracket();
  void ShowNews();
  int OwnTable() const;  ///< the player's next table, or where the player has lost; -1: unknown
  /// Returns the opponent of the next match; null: unknown, or the animation still runs.
  const TourRoomPlayer* Opponent() const;

  // ---- the player's move to the next table
  void CorrectRound();  ///< takes the player's round from the server's bracket, if it was counted wrongly
  void MoveToTable(int table);
  void CelebrateAt(int table);
  void ShowLoss(int table);

  void FlashTable(int table);
  void StartGame();
  void CheckResult();

  /// The animation after a match:
  ///   Waiting   until the screen has faded in and the bracket contains the player's next table
  ///   Moving    the golden line grows to the next table, or the player is marked as the loser
  ///   Arriving  the player's face appears at the next table
  ///   Finished  everything has been shown
  enum class Step { Waiting, Moving, Arriving, Finished } step_ = Step::Finished;
  bool hasFadedIn_ = false;
  bool hasWon_ = true;   // the last match; also true before the first match
  bool isOver_ = false;  // the tournament doesn't exist on the server any more
  Tween move_, flash_;
  float secondsWithoutMessage_ = 0;  // since the last message about the tournament
};
