#pragma once
#include <string_view>

struct NetUtils {
  /// An id that nobody has.
  static bool isNull(std::string_view text) { return text.empty() || text == "null" || text == "NULL"; }
};
