#pragma once
#include <cstdint>
#include <string>

/// Turns times (ms of the server's clock) and numbers into short texts.
struct TimeText {
  static std::string Day(int64_t moment);    ///< "Today", "Yesterday", "3 days ago", "2026/03/14"
  static std::string Clock(int64_t moment);  ///< "18:42"
  static std::string Count(int64_t num, const char* unit);  ///< "1 day", "3 days"
};
