#pragma once
#include <string>
#include <string_view>

/// Returns a short text of a message for the log, for example "112 CCBuyItemResponse id 3, type 10, result
/// 0". It contains only the message's numbers, because its texts may be secret or private: tokens, addresses,
/// and messages of players.
std::string MessageText(int code, std::string_view body);
