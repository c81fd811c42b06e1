/*
 * Gives the round time as a share of Var::FINAL_ROUNDTIME, at most 1.
 */
#include "data/match/RunningData.h"

#include <algorithm>

#include "core/values/Var.h"

float RunningData::RoundTimePrecent() const {
  return std::clamp(roundTime / Var::FINAL_ROUNDTIME, 0.0f, 1.0f);
}
