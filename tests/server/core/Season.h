#pragma once
#include <cstdint>
#include <nlohmann/json.hpp>

/// The time of a festival: ms, server time.
struct Season {
  int64_t start = 0, end = 0;
  int64_t exchangeEnd = 0;  ///< until then, players can exchange festival goods for prizes
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Season, start, end, exchangeEnd)
  bool operator==(const Season&) const = default;

  bool IsRunning(int64_t now) const { return start <= now && now < end; }
  bool IsOver(int64_t now) const { return now >= std::max(end, exchangeEnd); }

  /// Returns when this year's festival starts and ends. In the first week of January, returns the times of
  /// last year's festival, because players can still exchange its goods for prizes. The winter festival (5)
  /// takes all of December, midsummer (3) the second half of June; the event centre (10000) is always open.
  static Season ByDate(int activity, int64_t now);
};
