#pragma once
#include <cstdint>
#include <nlohmann/json.hpp>

/// The time of a festival, in the house's milliseconds. After its end a week remains for exchanging what one
/// has won.
struct Season {
  int64_t start = 0, end = 0, exchangeEnd = 0;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Season, start, end, exchangeEnd)
  bool operator==(const Season&) const = default;

  bool Runs(int64_t now) const { return start <= now && now < end; }
  bool IsOver(int64_t now) const { return now >= std::max(end, exchangeEnd); }

  /// The winter festival (5) fills December, midsummer (3) the second half of June; the event centre (10000)
  /// is always open. That of this year, or last year's while one can still exchange.
  static Season ByDate(int activity, int64_t now);
};
