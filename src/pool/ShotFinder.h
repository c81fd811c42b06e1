#pragma once

#include <array>
#include <optional>
#include <span>

#include "pool/PoolBall.h"

namespace pool {

/// The computer opponent's eye: which straight roads over the table are free, and what shots they make. It
/// looks at the balls once and then tries the cue ball at any spot; it never moves a ball of the table.
class ShotFinder {
 public:
  static constexpr int kAimPoints = 18;  // three in each pocket
  static constexpr int PocketOf(int aimPoint) { return aimPoint / 3; }

  struct Shot {
    float way = 0;       // mm that the balls travel
    float angle = 0;     // degrees
    float strength = 0;  // mm/s
    float cosda = 0;     // cosine of the cut: 1 is straight on
  };
  struct Placement {
    float x = 0, y = 0;  // the cue ball
    Shot shot;
  };

  explicit ShotFinder(std::span<const PoolBall> balls);

  void PutCueBall(float x, float y) { balls_[0].x = x, balls_[0].y = y; }

  /// Ball `ind` straight into an aim point. Only looked into when its cut is better than `cosda`.
  std::optional<Shot> checkStraightPot(int ind, int hole, float cosda);
  /// The same, with the cue ball off one rail first.
  std::optional<Shot> checkPotByBlocker(int ind, int hole);
  /// A plain contact with ball `ind`. When another ball stands in the way, it is passed as closely as can be.
  /// Only looked into when it can be nearer than `way`.
  std::optional<Shot> checkStraightShot(int ind, float way) const;
  /// The contact as the crow flies, whatever is in the way.
  Shot DirectShot(int ind) const;
  /// A contact with ball `ind`, off one rail first.
  std::optional<Shot> checkShotByBlocker(int ind) const;
  /// Where to place the cue ball for a straight pot of ball `ind` into an aim point.
  std::optional<Placement> checkFreeballPot(int ind, int hole);

 private:
  struct Point {
    float x, y;
  };
  struct Spot : Point {
    bool onTable;
  };
  // A cue ball's way off a rail: to `contact`, and from there as if it had come straight from `mirror`.
  struct Bank {
    int side;
    Point mirror, contact;
    float length;  // mm, in all
    float angle;   // degrees
  };
  // An object ball's way to an aim point, and where the cue ball must stand when it hits it.
  struct Pot {
    float vx, vy, length;
    Point ghost;
  };

  Pot PotTo(int ind, int hole) const;
  std::optional<Bank> FindBank(int side, Point target) const;
  bool IsBankFree(const Bank& bank, Point target, int ind) const;
  int FirstBallBetween(Point from, Point to, int moving, int ignored) const;
  static bool MissesRails(Point from, Point to, int touchedSide);
  bool checkRoad(Point from, Point to, int ignored, int touchedSide = -1) const;
  bool checkRoad1(int ind, int hole);

  std::array<Spot, 16> balls_{};
  int count_ = 0;
  // The object balls' roads to the pockets don't depend on the cue ball, so each is looked at only once.
  enum class Path : char { Unknown, Free, Blocked };
  std::array<std::array<Path, kAimPoints>, 16> potPaths_{};
};

}  // namespace pool
