#pragma once
#include "server/house/House.h"

bool IsFriendOf(Account& one, const Account& other);
