#pragma once
#include <string>
#include <string_view>

/// Returns the log's text for a message, for example "112 CCBuyItemResponse id 3, type 10, result 0". It
/// contains only numbers, because everything secret or private is a text: tokens, addresses, and what players
/// write.
std::string MessageText(int code, std::string_view body);
