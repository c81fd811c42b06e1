#pragma once
#include <string_view>

struct NetUtils {
  /// Whether the text is no player's id.
  static bool isNull(std::string_view text) { return text.empty() || text == "null" || text == "NULL"; }
};
