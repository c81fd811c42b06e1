#pragma once

// The plain C door to the 8-ball rule, for callers that know no C++.

extern "C" {

/// A new rule; give it back to Internal_DestroyNativeObject.
void* Internal_CreateEightBallVsRule();
int Internal_GetBallCount(void* rule);
void Internal_DestroyNativeObject(void* rule);
}
