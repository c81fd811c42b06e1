#pragma once
#include "engine/base/Math.h"

class TableView;
namespace pool {
class PoolTable;
}

/// The cue behind the cue ball: its angle, its pull and its tilt. Also shows the cue on the table, with the
/// ghost ball and the guide lines. Angles are degrees: 0 along the long side (+z), 90 along +x.
class CueAim {
 public:
  static constexpr float cueLength = 145;          ///< scene units
  static constexpr float cuePullMaxDistance = 20;  ///< scene units, at full power

  /// The values for PoolTable::click.
  struct Shot {
    float strength = 0;      ///< mm/s
    float spx = 0, spy = 0;  ///< where the tip hits the cue ball, see Match::spx
    float angle = 0;
  };

  float angle = 0;
  float pull = 0;  ///< fraction of full power, 0 to 1
  bool shown = false;
  int targetBall = -1;  ///< the ball that the cue ball would hit first; -1: none

  static Vec3 Direction(float degrees);
  static float AngleOf(Vec3 direction);
  /// Returns the same angle as a number from -180 to 180.
  static float NormalizeAngle(float degrees);
  /// Returns the shortest turn from one angle to another, -180 to 180.
  static float ShortestTurn(float from, float to);

  /// Call each step with the cue ball's position. A rolling ball draws the cue behind it like a trailer, so
  /// the next aim starts in the direction in which the ball rolled. `keepsAngle`: the cue follows without
  /// turning, because the ball was placed by hand or racked. Between PickUpBall and PutDownBall,
  /// `keepsAngle` has no effect.
  void FollowBall(Vec3 ball, bool keepsAngle);
  /// Call when a player picks up the cue ball. Until PutDownBall, the cue keeps its angle or, with
  /// `keepsGhostBall`, keeps pointing at the ghost ball's present position.
  void PickUpBall(pool::PoolTable& table, bool keepsGhostBall);
  void PutDownBall() { isBallCarried_ = false; }
  /// Shows where the shot would lead: the aim line, the ghost ball, and with `showsBallPaths` also the
  /// directions of both balls after the contact. `pathLength`: the greatest length of the object ball's line;
  /// 1 means 1.2 ball radii. The cue ball's line is at most 0.6 times as long.
  void ShowGuide(pool::PoolTable& table, TableView& view, bool showsBallPaths, float pathLength);
  /// Call each step in the 3D view. Raises the butt by a degree when the cue touches a rail or a ball, and
  /// lowers it by a degree when there is room.
  void RaiseButt(const pool::PoolTable& table);
  /// Call when the ball is struck. The cue finishes its stroke and disappears.
  void Strike();
  void ShowCue(TableView& view, int cueId, bool in2D);  ///< call each step; `in2D`: for the 2D view
  float Tilt() const { return tilt_; }                  ///< degrees by which the butt is raised
  /// Returns whether a position is inside the cue or close to it.
  bool IsNear(Vec3 position) const;

 private:
  /// The movement of the cue after the contact with the ball.
  struct Stroke {
    Vec3 ball{0};
    float angle = 0, tilt = 0;
    float force = 0;    ///< fraction of full power
    int stepsLeft = 0;  ///< until the cue disappears
  } stroke_;
  Vec3 ballPosition_{0};
  Vec3 ghostBall_{0};  // the ghost ball's position when the ball was picked up
  bool isBallCarried_ = false, keepsGhostBall_ = false;
  float tilt_ = 0;  // degrees
};
