#pragma once
#include "engine/base/Math.h"
#include "engine/tween/Tween.h"

class Match;

/// Handles touches on the table: the player turns the cue, calls a pocket, or moves the ball in hand. Also
/// handles the fine-aim wheel. For both players, it shows the ball in hand and the break area.
class TableTouch {
 public:
  explicit TableTouch(Match& match) : match(match) {}

  void Reset();      ///< call when a match begins
  void StartTurn();  ///< call when a turn begins: shows whether the shooter may move the cue ball
  /// Call when a player stops aiming: ends the touch, and hides the break area and the signs at the ball in
  /// hand (the hand and the arrows).
  void EndTurn();
  void Update();  ///< call each step: moves the ball in hand to the finger

  // ---- input from the HUD. Points and distances are pixels
  void Down(Vec2 point);
  void Drag(Vec2 delta);
  void Up(Vec2 point);
  void QuickTap(Vec2 point);
  bool FineAdjustCueDir(Vec2 delta);  ///< turns the cue with the wheel; false: the player can't aim now

  /// Call when the player aims or pulls the cue: from now on, the ball in hand counts as placed.
  void FixBallInHand();

  // ---- the ball in hand, for both players
  void PickUpBall();            ///< hides the cue, and shows arrows around the ball
  void PutDownBall();           ///< shows the cue again
  void ShowBreakArea();         ///< before the break, flashes the area where the cue ball may lie
  bool isCarryingBall = false;  ///< a player is moving the ball in hand

 private:
  bool IsOnBallInHand(Vec2 point) const;         ///< also if the point is close to the ball
  void AdjustCueDir(Vec2 touchPos, Vec2 delta);  ///< turns the cue with a drag from `touchPos`
  /// Returns whether a point is on a ball of the 2D view. `fromCentre`: from the ball's centre to the point,
  /// pixels.
  bool IsWithinBallRadius(Vec2 fromCentre) const;
  void QuickAjustCueDir(Vec2 point);  ///< points the cue at a tap, in the 2D view
  float GetCueSensitive() const;
  void ShowHand(bool visible);  ///< a sign at the ball in hand: the player can move the ball
  void MoveBall();

  Match& match;
  bool touchBeganInTurn = false;  // false: the finger was down before the turn, or is up
  bool isBallUntouched = false;   // the ball is in hand, and the shooter has neither moved it nor aimed
  // A player has already had a turn to break in this match. If another turn to break follows, the cue stays
  // hidden until the player aims or places the ball.
  bool hadBreakTurn = false;
  Vec2 fingerPosition{0};
  Vec2 fingerToBall{0};  // from the finger to the centre of the ball in hand
  Tween breakAreaFlash;
};
