#pragma once
#include "engine/tween/Tween.h"
#include "engine/ui/Label.h"
#include "ui/host/RootView.h"

class VsModeCardBtn;

/// The tutorial for a new player: a table without an opponent, two balls to pot, and a hand that shows how.
/// Then the hand points at the card of the first room. The tutorial ends when the player taps that card.
///
///   welcome -> aim -> shoot -> the view from above -> aim -> shoot -> ready -> the rooms
class TutorialGroupCtr : public Component, public RootView {
 public:
  FIELDS(Component, prompt, title, promptText, startText, bubble, bubbleText, about, target, sweep, climb,
         pull, view)
  ACTIONS(Component, OnStart, OnStart2D)

  Ref<Node> prompt;  ///< the dialogs at the beginning and at the end
  Ref<Label> title, promptText, startText;
  Ref<Node> bubble;  ///< the instructions during the steps between these dialogs
  Ref<Label> bubbleText;
  Ref<Sprite> about;       ///< an image of what the instruction is about
  Ref<Node> target;        ///< a ring around the ball to pot
  Ref<Node> sweep, climb;  ///< the hand that shows how to aim, in the 3D view and from above
  Ref<Node> pull;          ///< the hand that shows how to pull the power bar
  Ref<Node> view;          ///< the button that changes the view, in its usual position

  static TutorialGroupCtr* Instance();
  /// Returns whether the tutorial must be shown, because the player has never played. Scripts skip it, unless
  /// the game was started with `--newcomer`.
  static bool IsPending();
  static inline bool showsInScripts = false;  ///< `--newcomer`

  bool tutorailing = false;  ///< from the start of the tutorial until the tap on the card

  void InitView() override;
  void HideAtOnce() override;
  void Update(float dt) override;

  void StartPlayTutorail();
  /// Ends the tutorial early. Only a player who has finished it before can leave.
  void ExitTutorial();
  void EndModeTutorail();  ///< call when the player has tapped the card

 private:
  void OnStart();
  void OnStart2D();
  void SetStep(int stepId);
  void LookAtFirstBall();
  void TryAgain();
  void OnShot(bool potted);
  void OnReleased();
  void ShowAimHand();
  void PointAtPowerBar();
  void EndPlayTutorial();
  void StartModeTutorail();
  void EndTutorial();

  int curStepId = 0;
  bool isTutorial3D = true;  // false: the second part, in the view from above
  // How the aiming hand was last shown, see `ShowAimHand`. -1: the hand must start again.
  int lastHandState = -1;
  Tween nextStepTimer_;           // the pause after a pot
  Ref<VsModeCardBtn> firstRoom_;  // the card to tap at the end
};
