#pragma once
#include "data/GameData.h"
#include "data/NetData.h"
#include "data/match/PoolData.h"

/// The running match and the connection, for whoever asks them in every other line.
inline PoolData& PData() { return GameData::Instance().poolData; }
inline NetData& NData() { return GameData::Instance().netData; }
