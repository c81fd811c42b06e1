#pragma once
#include "server/house/House.h"

/// Who asks for a match in a tournament's mode (2) comes here.
void EnterTournament(House& house, const std::shared_ptr<Account>& account, int mode);
