#pragma once
#include <string>

#include "engine/ui/Label.h"

/// Returns "x120", or "x100 + 20" when the VIP card has added 20. A single item has no text. `num`: the
/// total; `preNum`: the amount without the card; `vipBet`: the factor of the card.
std::string RewardText(int64_t num, int64_t preNum, float vipBet);
/// Sets the text of `RewardText` on a label. A sum is aligned left at the label's position, a single number
/// is centred there.
void SetRewardLabelTxt(Label& label, int64_t num, int64_t preNum, float vipBet);
