#pragma once
#include "engine/scene/Fields.h"

/// A turn of a prize wheel: the wheel speeds up, runs until its prize is known, and brakes into the prize's
/// field. Angles are degrees, clockwise. At angle 0, row `kFirst` of the wheel's table is under the pointer,
/// and the next rows follow clockwise.
class WheelTurn {
 public:
  static constexpr int kFirst = 10;
  static constexpr float kAcceleration = 180, kSpeedUp = 3;  ///< degrees per second squared; seconds
  static constexpr float kLeast = 4;                         ///< seconds before the wheel may brake
  static constexpr float kPause = 1;                         ///< seconds between the stop and the prize
  static constexpr float kInside = 0.45f;  ///< largest distance from a field's middle at the stop, in fields

  enum class Phase { Rests, SpeedsUp, Runs, Brakes, Stands };

  Curve brake;  ///< fraction of the braking distance by fraction of the braking time
  int rows = 20;

  float FieldAngle() const { return 360.0f / float(rows); }
  /// Returns how many fields the wheel turns from angle 0 until this row is under the pointer: 1 to `rows`.
  int GetWheelItemIdx(int row) const;
  int GetAwardItemIdx(int field) const;
  int Field(float angle) const;  ///< the field under the pointer at this angle: 0 to `rows` - 1
  int Row() const { return GetAwardItemIdx(Field(angle_)); }

  float Angle() const { return angle_; }
  Phase Now() const { return phase_; }
  float Speed() const { return speed_; }   ///< degrees per second
  float Seconds() const { return time_; }  ///< since the start; valid until the wheel brakes
  float Braked() const { return phase_ == Phase::Brakes ? time_ / duration_ : 0; }  ///< 0 to 1
  /// Returns whether the wheel turns and its prize isn't set yet.
  bool IsWaiting() const { return (phase_ == Phase::SpeedsUp || phase_ == Phase::Runs) && prize_ < 0; }

  void Rest(float angle);  ///< stops at this angle at once
  void Stop() { Rest(angle_); }
  void Start();
  /// Sets the row where the wheel stops. `inside`: position in the field, -1 to 1. Ignored when the wheel is
  /// braking already.
  void SetPrize(int row, float inside);
  /// Returns true when the pause after the stop is over: the caller then gives the prize.
  bool Step(float dt);

 private:
  void Brake();
  void Turn(float angle);

  Phase phase_ = Phase::Rests;
  float angle_ = 0, speed_ = 0;
  float time_ = 0;  // in this phase; `SpeedsUp` and `Runs` count together
  int prize_ = -1;
  float inside_ = 0;
  float from_ = 0, way_ = 0, duration_ = 1;  // of the braking: start angle, distance, seconds
};
