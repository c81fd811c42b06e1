#pragma once
#include "data/GameData.h"
#include "data/match/PoolData.h"
#include "proto/shared.h"

/// Takes over the own record that an answer brings. One that was accepted may still bring none: then nothing
/// changes.
template <class Answer>
void TakePlayer(const Answer& answer) {
  if (answer.has_player()) GameData::Instance().poolData.UpdateSelfData_Base(answer.player());
}

/// The older answers say it with a status; the reason goes to the log.
bool IsError(const CCStatus& status);
