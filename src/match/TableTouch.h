#pragma once
#include "engine/base/Math.h"
#include "engine/tween/Tween.h"

class Match;

/// What a finger on the table does: it turns the cue, as does one on the wheel, calls a pocket, or carries
/// the cue ball in hand. Also shows the ball in hand and the area of the break, whoever places the ball.
class TableTouch {
 public:
  explicit TableTouch(Match& match) : match(match) {}

  void Reset();      ///< a new rack
  void StartTurn();  ///< offers the ball when it is in hand
  void PutAway();    ///< the turn is over: nothing of all this is left
  void Update();     ///< carries the ball toward the finger

  // ---- by way of the HUD. Points and ways are pixels
  void Down(Vec2 point);
  void Drag(Vec2 delta);
  void Up(Vec2 point);
  void QuickTap(Vec2 point);
  bool FineAdjustCueDir(Vec2 delta);  ///< with the wheel; false: not now

  void Accept();  ///< the player aims or pulls: the ball in hand stays where it lies

  // ---- the ball in hand, also the computer's or the other player's
  void Take();  ///< the cue gives way to the arrows around the ball
  void Drop();
  void ShowBreakArea();         ///< flashes, before the break
  bool isCarryingBall = false;  ///< it is being carried, and takes the cue along

 private:
  bool IsOnBall(Vec2 point) const;  ///< on the ball in hand, or a fingertip beside it
  void AdjustCueDir(Vec2 touchPos, Vec2 delta);
  bool IsWithinBall(Vec2 fromMiddle) const;  ///< seen from above
  void QuickAjustCueDir(Vec2 point);
  float GetCueSensitive() const;
  void ShowHand(bool visible);
  void MoveBall();

  Match& match;
  bool down = false;   // a finger, since this turn began
  bool isNew = false;  // the ball in hand: nobody has touched it yet, or aimed
  Vec2 at{0};
  Vec2 toBall{0};  // from the finger that has taken it
  Tween area;
  bool cueWaits = false;  // after the break's first turn the cue hides until a touch
};
