#pragma once
#include <string>
#include <string_view>

/// Returns the text of a rule's tip (pool::VSRule::TIP_...) about a player; empty for an unknown tip.
/// `playerName`: Dsp::PLAY_SELF for the player at this device.
std::string TipText(int tipId, std::string_view playerName);
