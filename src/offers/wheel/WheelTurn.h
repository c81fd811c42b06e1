#pragma once
#include "engine/scene/Fields.h"

/// A turn of a prize wheel: the wheel speeds up, runs until its prize is known, and brakes into the prize's
/// field. Angles are degrees, clockwise. At angle 0, row `kTopRow` of the wheel's table is under the pointer,
/// and the next rows follow clockwise.
class WheelTurn {
 public:
  static constexpr int kTopRow = 10;
  static constexpr float kAcceleration = 180;  ///< degrees per second squared
  static constexpr float kSpeedUpSeconds = 3;
  static constexpr float kMinTurnSeconds = 4;  ///< before the wheel may brake
  static constexpr float kPauseSeconds = 1;    ///< between the stop and the prize
  static constexpr float kMaxOffset = 0.45f;   ///< of the stop from the middle of a field, in fields

  enum class Phase { Resting, SpeedingUp, Running, Braking, Pausing };

  Curve brake;  ///< fraction of the braking distance by fraction of the braking time
  int rows = 20;

  float FieldAngle() const { return 360.0f / float(rows); }
  /// Returns how many fields the wheel turns from angle 0 until this row is under the pointer: 1 to `rows`.
  int GetWheelItemIdx(int row) const;
  /// Returns the row that is under the pointer when the wheel has turned by `field` fields from angle 0.
  int GetAwardItemIdx(int field) const;
  /// Returns how many fields the wheel has turned at this angle: 0 to `rows` - 1.
  int FieldAt(float angle) const;
  int PointedRow() const { return GetAwardItemIdx(FieldAt(angle_)); }

  float Angle() const { return angle_; }
  Phase CurrentPhase() const { return phase_; }
  float Speed() const { return speed_; }   ///< degrees per second
  float Seconds() const { return time_; }  ///< since the start; valid until the wheel brakes
  float BrakeProgress() const { return phase_ == Phase::Braking ? time_ / brakeSeconds_ : 0; }  ///< 0 to 1
  /// Returns whether the wheel turns and its prize isn't set yet.
  bool IsWaiting() const {
    return (phase_ == Phase::SpeedingUp || phase_ == Phase::Running) && prizeRow_ < 0;
  }

  void StopAt(float angle);  ///< without braking
  void Stop() { StopAt(angle_); }
  void Start();
  /// Sets the row where the wheel stops. `offset`: where in the row's field, from -1 to 1. 0 is the middle,
  /// and 1 is `kMaxOffset` away from it. Does nothing unless the wheel is speeding up or running.
  void SetPrize(int row, float offset);
  /// Returns true when the pause after the stop is over: the caller then gives the prize.
  bool Step(float dt);

 private:
  void Brake();
  void SetAngle(float angle);

  Phase phase_ = Phase::Resting;
  float angle_ = 0, speed_ = 0;
  float time_ = 0;  // in this phase; `SpeedingUp` and `Running` count together
  int prizeRow_ = -1;
  float offset_ = 0;  // of the stop from the middle of the prize's field, in fields
  float brakeStart_ = 0, brakeDistance_ = 0, brakeSeconds_ = 1;
};
