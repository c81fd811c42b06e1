#include "offers/wheel/WheelTurn.h"

#include <cmath>

namespace {
int Modulo(int value, int by) { return (value % by + by) % by; }
}  // namespace

int WheelTurn::GetWheelItemIdx(int row) const { return rows - Modulo(row - kFirst, rows); }
int WheelTurn::GetAwardItemIdx(int field) const { return Modulo(kFirst - field, rows); }
int WheelTurn::Field(float angle) const { return Modulo(int(std::floor(angle / FieldAngle() + 0.5f)), rows); }

void WheelTurn::Turn(float angle) { angle_ = std::fmod(angle, 360.0f); }

void WheelTurn::Rest(float angle) {
  phase_ = Phase::Rests;
  Turn(angle);
}

void WheelTurn::Start() {
  phase_ = Phase::SpeedsUp;
  speed_ = time_ = 0;
  prize_ = -1;
}

void WheelTurn::SetPrize(int row, float inside) {
  if (phase_ != Phase::SpeedsUp && phase_ != Phase::Runs) return;
  prize_ = Modulo(row, rows);
  inside_ = inside * kInside;
}

/// The wheel needs the same distance to brake as it needed to speed up. So the braking distance is at least
/// that long.
void WheelTurn::Brake() {
  constexpr float kWay = 0.5f * kAcceleration * kSpeedUp * kSpeedUp;
  phase_ = Phase::Brakes;
  from_ = angle_;
  way_ = (float(GetWheelItemIdx(prize_)) + inside_) * FieldAngle() - from_;
  while (way_ < kWay) way_ += 360;
  duration_ = std::sqrt(2 * way_ / kAcceleration);
  time_ = 0;
}

bool WheelTurn::Step(float dt) {
  if (phase_ == Phase::Rests || dt <= 0) return false;
  time_ += dt;
  switch (phase_) {
    case Phase::SpeedsUp:
      speed_ += kAcceleration * dt;
      Turn(angle_ + speed_ * dt);
      if (time_ >= kSpeedUp) phase_ = Phase::Runs;
      return false;
    case Phase::Runs:
      Turn(angle_ + speed_ * dt);
      if (time_ >= kLeast && prize_ >= 0) Brake();
      return false;
    case Phase::Brakes: {
      const float done = brake.at(std::fmin(time_ / duration_, 1.0f));
      const float before = brake.at(std::fmax(time_ - dt, 0.0f) / duration_);
      speed_ = way_ * (done - before) / dt;
      Turn(from_ + way_ * done);
      if (time_ >= duration_) {
        phase_ = Phase::Stands;
        time_ = 0;
      }
      return false;
    }
    default:
      if (time_ < kPause) return false;
      phase_ = Phase::Rests;
      return true;
  }
}
