#pragma once
#include "engine/base/Math.h"

class TableView;
namespace pool {
class PoolTable;
}

/// The cue behind its ball: where it points, how far it is drawn back, how high its butt must be, and what
/// the ghost ball and the guide lines tell of the shot. Angles are degrees: 0 along the long side (+z), 90
/// along +x.
class CueAim {
 public:
  static constexpr float cueLength = 145;          ///< scene units
  static constexpr float cuePullMaxDistance = 20;  ///< at full power

  /// A stroke as the table takes it: see PoolTable::click.
  struct Shot {
    float strength = 0, spx = 0, spy = 0, angle = 0;
  };

  float angle = 0;
  float pull = 0;  ///< part of full power
  bool shown = false;
  int targetBall = -1;  ///< the first ball on the way; -1: a cushion, or nothing

  static Vec3 Direction(float degrees);
  static float AngleOf(Vec3 direction);
  /// A difference of angles the short way round, -180 to 180.
  static float Between(float from, float to);

  /// Keeps the cue on the table as the ball moves away: it trails behind like a cart, so the next aim begins
  /// with the way that the ball came. A ball that is held takes the cue along instead.
  void Follow(Vec3 ball, bool held);
  /// The ball is taken up: the cue rests. Its line goes on pointing at what it pointed at, or else the same
  /// way.
  void PickUpBall(pool::PoolTable& table, bool keepsGoal);
  void PutDownBall() { carried_ = false; }
  bool IsBallCarried() const { return carried_; }
  /// Looks where the shot would lead, and draws it. The two lines behind the contact show only with `lines`;
  /// `length` is that of a full hit's, mm.
  void ShowGuide(pool::PoolTable& table, TableView& view, bool lines, float length);
  /// One step of keeping the butt clear of rails and balls: a degree up when it touches, a degree down when
  /// it may.
  void RaiseButt(const pool::PoolTable& table);
  /// The ball is struck: the cue goes through with the stroke, and is gone.
  void Strike();
  void ShowCue(TableView& view, int cueId, bool flat);  ///< each step
  float Tilt() const { return tilt_; }                  ///< of the raised butt
  /// Is this place within the cue, or nearly?
  bool IsNear(Vec3 place) const;

 private:
  struct Stroke {
    Vec3 ball{0};
    float angle = 0, tilt = 0, force = 0;
    int left = 0;  ///< steps
  } stroke_;
  Vec3 ball_{0};
  Vec3 ghostBall_{0};  // while the ball is carried: where the ghost ball stays
  bool carried_ = false, keepsGhostBall_ = false;
  float tilt_ = 0;  // degrees
};
