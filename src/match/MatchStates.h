#pragma once
#include "core/state/StateMachine.h"

class PoolCtr;

/// What a match can be doing. The states hold nothing, so all matches share them.
struct MatchStates {
  static State<PoolCtr>* Aim();      ///< somebody looks for a shot, and the clock runs
  static State<PoolCtr>* Running();  ///< the balls roll
  static State<PoolCtr>* GameEnd();

 private:
  struct Does;
};
