#pragma once

// A C interface to the 8-ball rule. EightBallVsRuleWrapper uses it.

extern "C" {

/// Returns a new rule. Release it with Internal_DestroyNativeObject.
void* Internal_CreateEightBallVsRule();
int Internal_GetBallCount(void* rule);
void Internal_DestroyNativeObject(void* rule);
}
