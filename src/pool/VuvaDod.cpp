/*
 * Hands out an EightBallVsRule as an untyped pointer; the other functions cast it back unchecked,
 * so pass only that pointer.
 */
#include "pool/VuvaDod.h"

#include "pool/EightBallVsRule.h"

using pool::EightBallVsRule;

void* Internal_CreateEightBallVsRule() { return new EightBallVsRule; }

int Internal_GetBallCount(void* rule) { return static_cast<EightBallVsRule*>(rule)->getBallCount(); }

void Internal_DestroyNativeObject(void* rule) { delete static_cast<EightBallVsRule*>(rule); }
