#pragma once
#include "data/GameData.h"
#include "data/NetData.h"
#include "data/match/PoolData.h"

/// Short forms for code that often uses the data of the match and of the connection.
inline PoolData& PData() { return GameData::Instance().poolData; }
inline NetData& NData() { return GameData::Instance().netData; }
