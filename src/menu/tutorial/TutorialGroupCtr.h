#pragma once
#include "engine/tween/Tween.h"
#include "engine/ui/Label.h"
#include "ui/host/RootView.h"

class VsModeCardBtn;

/// A new player's first minutes: a table without an opponent, two balls to pot, and a hand that shows how;
/// then the same hand at the card of the first room. The tap on that card ends the lesson.
///
///   welcome -> aim -> shoot -> the view from above -> aim -> shoot -> ready -> the rooms
class TutorialGroupCtr : public Component, public RootView {
 public:
  FIELDS(Component, prompt, title, promptText, startText, bubble, bubbleText, about, target, sweep, climb,
         pull, view)
  ACTIONS(Component, OnStart, OnStart2D)

  Ref<Node> prompt;  ///< greets, and sends the player off
  Ref<Label> title, promptText, startText;
  Ref<Node> bubble;  ///< one sentence for each step between
  Ref<Label> bubbleText;
  Ref<Sprite> about;       ///< what the sentence is about
  Ref<Node> target;        ///< stays around the ball that counts
  Ref<Node> sweep, climb;  ///< the hand over the cloth, from behind the cue and from above
  Ref<Node> pull;          ///< the same down the power bar
  Ref<Node> view;          ///< the button that changes the view, where every match has it

  static TutorialGroupCtr* Instance();
  /// Whoever has never played is taught first. A script has been, unless the game was started with
  /// `--newcomer`.
  static bool IsPending();
  static inline bool showsInScripts = false;

  bool tutorailing = false;  ///< from before the table shows until the tap on the card

  void InitView() override;
  void HideForMenu() override;
  void Update(float dt) override;

  void StartPlayTutorail();
  void ExitTutorial();     ///< whoever repeats the lesson may leave it
  void EndModeTutorail();  ///< the card has been tapped

 private:
  void OnStart();
  void OnStart2D();
  void SetStep(int stepId);
  void LookAtFirstBall();
  void TryAgain();
  void OnShot(bool potted);
  void OnReleased();
  void PointTheWay();
  void PointAtPowerBar();
  void EndPlayTutorial();
  void StartModeTutorail();
  void EndTutorial();

  int curStepId = 0;
  bool isTutorial3D = true;
  int lastState = -1;  // of the hand over the cloth
  Tween next_;         // the view lingers on a pot
  Ref<VsModeCardBtn> target_;
};
