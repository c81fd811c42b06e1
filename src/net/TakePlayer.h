#pragma once
#include "data/GameData.h"
#include "data/match/PoolData.h"
#include "proto/shared.h"

/// Takes the player's record over from an answer. An answer without a record changes nothing.
template <class Answer>
void TakePlayer(const Answer& answer) {
  if (answer.has_player()) GameData::Instance().poolData.UpdateSelfData_Base(answer.player());
}

/// Whether an answer with a CCStatus reports an error; logs the server's reason. Newer answers have a
/// `result` instead.
bool IsError(const CCStatus& status);
