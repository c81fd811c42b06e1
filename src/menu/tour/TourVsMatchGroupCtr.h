#pragma once
#include "engine/ui/Particles.h"
#include "menu/tour/TourRoomCtr.h"
#include "ui/panel/DoTweenAnimationPanel.h"

/// The tournament's tree of seven tables. Between two matches the own face moves one table nearer to the
/// trophy, the others can be watched, and the next match begins from here. Who has lost may watch to the end.
class TourVsMatchGroupCtr : public DoTweenAnimationPanel {
 public:
  FIELDS(DoTweenAnimationPanel, tables, ways, glow, sparks, trophy, glint, cup, round, prize, news, backBtn)
  ACTIONS(DoTweenAnimationPanel, OnBack)

  std::vector<Ref<TourRoomCtr>> tables;  ///< four, two, and the final
  std::vector<Ref<Sprite>> ways;         ///< gold, from each table to the next
  Ref<Sprite> glow;                      ///< rays behind the own table
  Ref<Particles> sparks;
  Ref<Node> trophy;
  Ref<Sprite> glint;
  Ref<Label> cup, round, prize, news;
  Ref<Node> backBtn;

  void FirstEnter();              ///< all seats are taken
  void BackEnter(bool hasWon);    ///< from the result of a match
  void ResumeEnter(bool hasWon);  ///< the last match, before the line was lost
  /// The server knows nothing of it any more.
  void TourIsOver();

  void ShowIn(float duration) override;
  void ShowOver() override;
  void ForceHide() override;
  void Disable() override { Stop(); }
  /// Only for who has lost: whoever is in the game has a match to play.
  bool IOnBackHide() override;
  void IOnBackShow() override {}
  void Update(float dt) override;
  void OnBack();

 private:
  void Enter(bool hasWon);
  void Stop();
  void Draw();
  void ShowNews();
  int OwnTable() const;                    ///< where the player goes, or has lost; -1: not known yet
  const TourRoomPlayer* Opponent() const;  ///< of the next match; null until they are known

  // ---- the own step
  void FollowTree();
  void MoveUp(int table);
  void Land(int table);
  void GoOut(int table);

  void FlashTable(int table);
  void StartGame();
  void CheckResult();

  enum class Step { Waits, Runs, Lands, Seen } step_ = Step::Seen;
  bool isIn_ = false;  // has faded in
  bool hasWon_ = true;
  bool isOver_ = false;
  Tween move_, flash_;
  float silence_ = 0;  // seconds without a word of the tournament
};
