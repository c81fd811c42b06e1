/*
 * Pure functions that check an address, grade a shot's strength and scale cue units by Var's
 * limits.
 */
#include "core/values/Var.h"

bool Var::IsIPValid(std::string_view ip) { return !ip.empty() && ip != INVALID_IP; }

int Var::GetStrenthRangeId(float strength) {
  // The bounds are 4000 and 8000; a strength exactly on one gets the higher id.
  if (strength < MAX_STRENGTH / 3) return 1;
  return strength < 2 * MAX_STRENGTH / 3 ? 2 : 3;
}

float Var::GetCueForce(float forceUnit, float strengthUnit) {
  // The base leaves a cue of 0 units 12000 * 4 / 14, about 3429 mm/s, at full strength.
  return MAX_STRENGTH * (CUE_STRENGTH_UNIT_BASE + forceUnit) / CUE_STRENTH_UNIT_MAX * strengthUnit;
}

float Var::GetCueSpin(float spinUnit, float sp) {
  return MAX_SPIN * (CUE_SPIN_UNIT_BASE + spinUnit) / CUE_SPIN_UNIT_MAX * sp;
}

float Var::GetCueAimLength(float aimUnit) {
  return MAX_AIM_LENGTH * (CUE_AIM_UNIT_BASE + aimUnit) / CUE_AIM_UNIT_MAX;
}

float Var::GetCueSensitive(int level) {
  switch (level) {
    case CUE_SENSITIVE_LEVEL_LOW:
      return CUE_SENSITIVE_LOW;
    case CUE_SENSITIVE_LEVEL_NORMAL:
      return CUE_SENSITIVE_NORMAL;
    case CUE_SENSITIVE_LEVEL_HIGH:
      return CUE_SENSITIVE_HIGH;
    default:
      // Larger than even the high level's 0.6.
      return 1;
  }
}
