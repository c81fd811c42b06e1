/*
 * Computes the wheel's angle step by step, from `Start` to the pause after the stop. The wheel
 * speeds up, then keeps its speed until `SetPrize` has given it a row. `Brake` fixes the distance
 * and time of the stop once, and `Step` then reads the angle from the `brake` curve.
 */
#include "offers/wheel/WheelTurn.h"

#include <cmath>

namespace {
// The C++ remainder keeps the sign of `value`: -1 % 20 is -1, which becomes 19 here.
int Modulo(int value, int divisor) { return (value % divisor + divisor) % divisor; }
}  // namespace

// Turning clockwise brings earlier rows to the pointer: with 20 rows, row 9 needs 1 field, and row
// 10 a whole turn of 20.
int WheelTurn::GetWheelItemIdx(int row) const { return rows - Modulo(row - kTopRow, rows); }
int WheelTurn::GetAwardItemIdx(int field) const { return Modulo(kTopRow - field, rows); }
int WheelTurn::FieldAt(float angle) const {
  return Modulo(int(std::floor(angle / FieldAngle() + 0.5f)), rows);
}

void WheelTurn::SetAngle(float angle) { angle_ = std::fmod(angle, 360.0f); }

void WheelTurn::StopAt(float angle) {
  phase_ = Phase::Resting;
  SetAngle(angle);
}

void WheelTurn::Start() {
  phase_ = Phase::SpeedingUp;
  speed_ = time_ = 0;
  prizeRow_ = -1;
}

void WheelTurn::SetPrize(int row, float offset) {
  if (phase_ != Phase::SpeedingUp && phase_ != Phase::Running) return;
  prizeRow_ = Modulo(row, rows);
  offset_ = offset * kMaxOffset;
}

/// Starts to brake. The braking distance is at least as long as the distance in which the wheel has sped up.
void WheelTurn::Brake() {
  constexpr float kMinDistance = 0.5f * kAcceleration * kSpeedUpSeconds * kSpeedUpSeconds;
  phase_ = Phase::Braking;
  brakeStart_ = angle_;
  // For row 9, offset 0 and a start at 100 degrees: 18 - 100 = -82, and three more turns give 998,
  // the first value that isn't below 810.
  brakeDistance_ = (float(GetWheelItemIdx(prizeRow_)) + offset_) * FieldAngle() - brakeStart_;
  while (brakeDistance_ < kMinDistance) brakeDistance_ += 360;
  // The time in which a wheel that slows down by `kAcceleration` covers this distance and stops.
  brakeSeconds_ = std::sqrt(2 * brakeDistance_ / kAcceleration);
  time_ = 0;
}

bool WheelTurn::Step(float dt) {
  // A `dt` of 0 must end here, since the speed while braking is a distance divided by `dt`.
  if (phase_ == Phase::Resting || dt <= 0) return false;
  time_ += dt;
  switch (phase_) {
    case Phase::SpeedingUp:
      speed_ += kAcceleration * dt;
      SetAngle(angle_ + speed_ * dt);
      if (time_ >= kSpeedUpSeconds) phase_ = Phase::Running;
      return false;
    case Phase::Running:
      SetAngle(angle_ + speed_ * dt);
      if (time_ >= kMinTurnSeconds && prizeRow_ >= 0) Brake();
      return false;
    case Phase::Braking: {
      const float fraction = brake.at(std::fmin(time_ / brakeSeconds_, 1.0f));
      const float fractionBefore = brake.at(std::fmax(time_ - dt, 0.0f) / brakeSeconds_);
      speed_ = brakeDistance_ * (fraction - fractionBefore) / dt;
      SetAngle(brakeStart_ + brakeDistance_ * fraction);
      if (time_ >= brakeSeconds_) {
        phase_ = Phase::Pausing;
        time_ = 0;
      }
      return false;
    }
    default:  // Pausing
      if (time_ < kPauseSeconds) return false;
      phase_ = Phase::Resting;
      return true;
  }
}
