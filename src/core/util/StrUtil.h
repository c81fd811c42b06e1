#pragma once
#include <cstdint>
#include <string>
#include <string_view>

/// Formats numbers and texts for the player.
class StrUtil {
 public:
  /// Replaces a placeholder in one of the game's texts: Replace(Dsp::PLAY_TURN, Dsp::PLAYER_REPLACE,
  /// name). A text without the placeholder stays as it is.
  static std::string Replace(std::string text, std::string_view placeholder, std::string_view value);
  /// Returns 1284500 as "1,284,500".
  static std::string GetNumWithComma(int64_t num) {
    const std::string text = std::to_string(num);
    const size_t signLength = num < 0 ? 1 : 0;
    return text.substr(0, signLength) + FormatInsertRight(std::string_view(text).substr(signLength), ",", 3);
  }
  /// Returns a quantity as "x1,200"; empty for 1.
  static std::string FormatQuantity(int64_t num) { return num == 1 ? "" : "x" + GetNumWithComma(num); }
  /// Inserts `format` between groups of `span` characters, counted from the right: "123456789", "-", 4 gives
  /// "1-2345-6789".
  static std::string FormatInsertRight(std::string_view src, std::string_view format, int span);
  /// Removes the dashes from a player's number as profiles show it: "1-2345-6789" gives "123456789". Any
  /// other text stays as it is.
  static std::string UngroupNumber(std::string text);
};
