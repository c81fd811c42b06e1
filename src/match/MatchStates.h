#pragma once
#include "core/state/StateMachine.h"

class PoolCtr;

/// What a match can be doing. The states hold nothing, so all matches share them.
struct MatchStates {
  static State<PoolCtr>* Aim();      ///< somebody looks for a shot, and the clock runs
  static State<PoolCtr>* Running();  ///< the balls roll
  static State<PoolCtr>* GameEnd();  ///< it is nobody's turn any more
  // Online only.
  static State<PoolCtr>* RoundPrepare();      ///< both sides get ready for the next shot
  static State<PoolCtr>* WaitResult();        ///< the server compares what came of the last
  static State<PoolCtr>* ReLogin();           ///< the line is lost, and the table stands still
  static State<PoolCtr>* ReconnectGivenUp();  ///< and nobody tries to get it back
};
