#pragma once
#include "engine/ui/Label.h"
#include "engine/ui/UiTweens.h"
#include "ui/panel/DoTweenAnimationPanel.h"

/// A seat in the waiting room: empty, or with a player's face.
class TourSeatCtr : public Component {
 public:
  FIELDS(Component, chair, face, gold)

  Ref<Node> chair;  ///< shown while the seat is empty
  /// Golden frame around the face. Until the room is full, only the player at this device has it; then all
  /// players have it.
  Ref<Node> gold;
  Ref<Sprite> face;

  void ShowEmpty();
  void ShowPlayer(int avatarId, bool isSelf);
  void SpringIn();
};

/// The waiting room of a tournament: eight seats and the waiting time. When all seats are taken, the bracket
/// follows.
class TourPrepareGroupCtr : public DoTweenAnimationPanel {
 public:
  FIELDS(DoTweenAnimationPanel, name, rule, prize, seats, count, cancelBtn, coming)
  ACTIONS(DoTweenAnimationPanel, OnCancle)

  Ref<Label> name, rule, prize;
  std::vector<Ref<TourSeatCtr>> seats;
  Ref<Label> count;  ///< the number of players, and the waiting time
  Ref<Node> cancelBtn;
  Ref<TweenGroup> coming;  ///< played when a player arrives

  void Create() override;
  void ShowIn(float duration) override;
  void ForceHide() override;
  /// The player can only leave until all seats are taken. After that the match has been paid for.
  bool IOnBackHide() override;
  /// Does nothing: only a dialog was open above the room, and the room has continued below it.
  void IOnBackShow() override {}
  void Update(float dt) override;
  void OnCancle();

 private:
  void Fill();
  void UpdateSeats();
  void UpdateCount();
  void BeginMatch();  ///< shows the full room, then the bracket, which starts the match
  void ShowBracket();

  enum class Phase { Closed, Waiting, Full } phase_ = Phase::Closed;
  std::vector<std::string> playerIds_;  // in the order of their arrival
  float secondsUntilRequest_ = 0;       // until the game requests a seat; below 0: the request was sent
  float waitedSeconds_ = 0;
  int64_t updatedAt_ = 0;  // time of the last update while waiting: ms, as in Clock::wallMs
};
