#pragma once
#include "core/state/StateMachine.h"

class PoolCtr;

/// The states of a match. They have no data, so all matches share them.
struct MatchStates {
  static State<PoolCtr>* Aim();      ///< a player aims, and the shot clock runs
  static State<PoolCtr>* Running();  ///< the balls roll
  static State<PoolCtr>* GameEnd();  ///< the match is over
  // Online only.
  static State<PoolCtr>* RoundPrepare();      ///< both games get ready for the next shot
  static State<PoolCtr>* WaitResult();        ///< the server compares both games' results of the last shot
  static State<PoolCtr>* ReLogin();           ///< the match is paused while the game logs in again
  static State<PoolCtr>* ReconnectGivenUp();  ///< the login has failed, and the player is asked what to do
};
