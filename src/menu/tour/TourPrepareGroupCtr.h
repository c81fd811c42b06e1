#pragma once
#include "engine/ui/Label.h"
#include "engine/ui/UiTweens.h"
#include "ui/panel/DoTweenAnimationPanel.h"

/// A seat of the waiting room: empty, or with somebody's face.
class TourSeatCtr : public Component {
 public:
  FIELDS(Component, chair, face, gold)

  Ref<Node> chair, gold;
  Ref<Sprite> face;

  void Empty();
  void Take(int avatarId, bool isSelf);
  void SpringIn();
};

/// Eight seats fill, and a clock counts. With the last of them the bracket follows.
class TourPrepareGroupCtr : public DoTweenAnimationPanel {
 public:
  FIELDS(DoTweenAnimationPanel, name, rule, prize, seats, count, cancelBtn, coming)
  ACTIONS(DoTweenAnimationPanel, OnCancle)

  Ref<Label> name, rule, prize;
  std::vector<Ref<TourSeatCtr>> seats;
  Ref<Label> count;  ///< how many are here, and since when one waits
  Ref<Node> cancelBtn;
  Ref<TweenGroup> coming;  ///< moves when somebody comes

  void Create() override;
  void ShowIn(float duration) override;
  void ForceHide() override;
  /// Only while somebody is missing: from then on the match is paid.
  bool IOnBackHide() override;
  void IOnBackShow() override {}  // what lay over it was a dialog: the seats have filled on
  void Update(float dt) override;
  void OnCancle();

 private:
  void Fill();
  void UpdateSeats();
  void Count();
  void Leave();

  enum class Phase { Closed, Waits, Full } phase_ = Phase::Closed;
  std::vector<std::string> here_;  // in the order in which they came
  float wait_ = 0;                 // seconds until the server is asked; below 0: it was
  float time_ = 0;                 // waited so far
};
