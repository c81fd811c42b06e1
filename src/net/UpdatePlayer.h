#pragma once
#include "data/GameData.h"
#include "data/match/PoolData.h"
#include "proto/shared.h"

/// Stores the player's record from an answer. An answer without a record changes nothing.
template <class Answer>
void UpdatePlayer(const Answer& answer) {
  if (answer.has_player()) GameData::Instance().poolData.UpdateSelfData_Base(answer.player());
}

/// Returns whether the status of an answer reports an error, and logs the server's reason. Newer answers have
/// a `result` instead of a status.
bool IsError(const CCStatus& status);
