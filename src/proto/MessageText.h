#pragma once
#include <string>
#include <string_view>

/// What the log tells of a message: "112 CCBuyItemResponse id 3, type 10, result 0". Numbers and nothing
/// else: whatever is secret or private, a token, an address, what players write, is a text.
std::string MessageText(int code, std::string_view body);
