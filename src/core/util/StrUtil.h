#pragma once
#include <string>
#include <string_view>

class StrUtil {
 public:
  /// Groups of `span` characters, counted from the right: "123456789", "-", 4 gives "1-2345-6789".
  static std::string FormatInsertRight(std::string_view src, std::string_view format, int span);
};
