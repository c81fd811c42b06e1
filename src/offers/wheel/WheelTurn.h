#pragma once
#include "engine/scene/Fields.h"

/// One turn of a prize wheel: it speeds up, runs until its prize is known, and brakes into that field. Angles
/// are degrees, clockwise. Row r of the wheel's table lies r fields after the one that is up at rest, less
/// `kFirst`: at angle 0 row 10 is under the pointer.
class WheelTurn {
 public:
  static constexpr int kFirst = 10;
  static constexpr float kAcceleration = 180, kSpeedUp = 3;  ///< degrees per second squared; seconds
  static constexpr float kLeast = 4;                         ///< seconds before it may brake
  static constexpr float kPause = 1;                         ///< it stands before the prize is given
  static constexpr float kInside = 0.45f;                    ///< rests so far from a field's middle at most

  enum class Phase { Rests, SpeedsUp, Runs, Brakes, Stands };

  Curve brake;  ///< from 0 to 1: how much of the last way is done
  int rows = 20;

  float FieldAngle() const { return 360.0f / float(rows); }
  /// The field of a row, counted from the one that is up at angle 0: 1 to `rows`, which is that one again.
  int GetWheelItemIdx(int row) const;
  int GetAwardItemIdx(int field) const;
  int Field(float angle) const;  ///< under the pointer
  int Row() const { return GetAwardItemIdx(Field(angle_)); }

  float Angle() const { return angle_; }
  Phase Now() const { return phase_; }
  float Speed() const { return speed_; }   ///< degrees per second
  float Seconds() const { return time_; }  ///< since the start, until it brakes
  float Braked() const { return phase_ == Phase::Brakes ? time_ / duration_ : 0; }  ///< 0 to 1
  /// It turns, and nobody has said where to stop.
  bool IsWaiting() const { return (phase_ == Phase::SpeedsUp || phase_ == Phase::Runs) && prize_ < 0; }

  void Rest(float angle);  ///< here, whatever it did
  void Stop() { Rest(angle_); }
  void Start();
  /// It may stop on this row; `inside` is the place in the field, -1 to 1. Too late once it brakes.
  void SetPrize(int row, float inside);
  /// True when the pause is over: now the prize is given, and the wheel rests.
  bool Step(float dt);

 private:
  void Brake();
  void Turn(float angle);

  Phase phase_ = Phase::Rests;
  float angle_ = 0, speed_ = 0;
  float time_ = 0;  // in this phase; while it speeds up and runs, since the start
  int prize_ = -1;
  float inside_ = 0;
  float from_ = 0, way_ = 0, duration_ = 1;  // of the braking
};
