#pragma once

#include <array>
#include <optional>
#include <span>

#include "pool/PoolBall.h"

namespace pool {

/// Finds shots for the computer opponent: which straight paths over the table are free, and which shots they
/// allow. Copies the balls' positions at the start. So it can try the cue ball at any position, and never
/// moves a ball of the table.
class ShotFinder {
 public:
  static constexpr int kPointsPerPocket = 3;
  static constexpr int kAimPoints = 6 * kPointsPerPocket;
  /// Returns the pocket of an aim point. Each pocket has three aim points in its opening. The parameter
  /// `hole` of the functions below is the index of an aim point.
  static constexpr int PocketOf(int aimPoint) { return aimPoint / kPointsPerPocket; }

  struct Shot {
    // How far the balls travel, mm. In a Placement: only the object ball. In a shot that pots no ball: only
    // the cue ball, and the value may be up to two radii too high.
    float distance = 0;
    float angle = 0;     // direction in which the cue ball starts: degrees, 0: along +x, 90: along +y
    float strength = 0;  // mm/s; 0: the shot pots no ball, and the caller chooses the strength
    float cosda = 0;     // cosine of the cut angle; 1: a straight shot; 0: the shot pots no ball
  };
  struct Placement {
    float x = 0, y = 0;  // the cue ball's position
    Shot shot;
  };

  explicit ShotFinder(std::span<const PoolBall> balls);

  void PutCueBall(float x, float y) { balls_[0].x = x, balls_[0].y = y; }

  /// Returns a direct pot of ball `ind` into an aim point. Returns nothing unless the cosine of the cut angle
  /// is greater than `cosda`.
  std::optional<Shot> checkStraightPot(int ind, int hole, float cosda);
  /// Returns a pot of ball `ind` into an aim point for which the cue ball first bounces off a rail.
  std::optional<Shot> checkPotByBlocker(int ind, int hole);
  /// Returns a direct contact with ball `ind`. If another ball is in the way, the cue ball passes it as
  /// closely as possible. Only for balls that are nearer than `maxDistance`.
  std::optional<Shot> checkStraightShot(int ind, float maxDistance) const;
  /// Returns the shot straight at ball `ind`, even if something is in the way.
  Shot DirectShot(int ind) const;
  /// Returns a contact with ball `ind` after the cue ball has bounced off a rail.
  std::optional<Shot> checkShotByBlocker(int ind) const;
  /// Returns where to place the cue ball for a straight pot of ball `ind` into an aim point.
  std::optional<Placement> checkFreeballPot(int ind, int hole);

 private:
  struct Point {
    float x, y;
  };
  struct Spot : Point {
    bool onTable;
  };
  // The cue ball's path with a bounce off a rail. It leads to `contact`, and then continues as if the cue
  // ball had come straight from `mirror`, its mirror image behind the rail.
  struct Bank {
    int side;
    Point mirror, contact;
    float length;  // of the whole path, mm
    float angle;   // degrees
  };
  // An object ball's path to an aim point. `ghost` is where the cue ball must be when it hits the object
  // ball.
  struct Pot {
    float vx, vy, length;
    Point ghost;
  };

  Pot PotTo(int ind, int hole) const;
  std::optional<Bank> FindBank(int side, Point target) const;
  bool IsBankFree(const Bank& bank, Point target, int ind) const;
  // Returns the object ball with the lowest number that a ball would touch on its path; 0: none. `moving` and
  // `ignored` are the numbers of balls that don't count.
  int LowestBallBetween(Point from, Point to, int moving, int ignored) const;
  // touchedSide: a rail that the ball touches at one end of the path, and that is therefore ignored; -1:
  // none.
  static bool MissesRails(Point from, Point to, int touchedSide);
  /// Returns whether the cue ball's path is free. Ignores one ball, and the rail that the cue ball touches at
  /// one end of the path.
  bool checkRoad(Point from, Point to, int ignored, int touchedSide = -1) const;
  /// Returns whether the path of ball `ind` to an aim point is free.
  bool checkRoad1(int ind, int hole);

  std::array<Spot, 16> balls_{};
  int count_ = 0;
  // The paths of the object balls to the pockets don't depend on the cue ball, so each path is checked only
  // once.
  enum class Path : char { Unknown, Free, Blocked };
  std::array<std::array<Path, kAimPoints>, 16> potPaths_{};
};

}  // namespace pool
