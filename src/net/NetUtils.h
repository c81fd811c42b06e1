#pragma once
#include <string_view>

struct NetUtils {
  /// Returns whether the text is a missing player id.
  static bool isNull(std::string_view text) { return text.empty() || text == "null" || text == "NULL"; }
};
