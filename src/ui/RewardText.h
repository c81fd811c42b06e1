#pragma once
#include <string>

#include "engine/ui/Label.h"

/// "x120", or with what the VIP card adds "x100 + 20": `num` is all of it, `preNum` what there was without
/// the card, `vipBet` its factor.
std::string RewardText(int64_t num, int64_t preNum, float vipBet);
/// The same on a label: a sum begins at the node's place, a single number stands around it.
void SetRewardLabelTxt(Label& label, int64_t num, int64_t preNum, float vipBet);
