#include "engine/base/Utf8.h"

#include <algorithm>
#include <cstdint>

size_t characterLength(std::string_view text) {
  const auto byte = [&](size_t i) { return i < text.size() ? uint8_t(text[i]) : 0; };
  const auto continues = [&](size_t i) { return i < text.size() && isInsideCharacter(text[i]); };
  const int first = byte(0), second = byte(1);
  if (first < 0x80) return 1;
  // "Overlong" characters have more bytes than they need. UTF-8 forbids them. 0xC0 and 0xC1 start only such
  // characters.
  if (first >= 0xC2 && first < 0xE0 && continues(1)) return 2;
  if (first >= 0xE0 && first < 0xF0 && continues(1) && continues(2)) {
    const bool overlong = first == 0xE0 && second < 0xA0, surrogate = first == 0xED && second >= 0xA0;
    return overlong || surrogate ? 0 : 3;
  }
  if (first >= 0xF0 && first < 0xF5 && continues(1) && continues(2) && continues(3)) {
    const bool overlong = first == 0xF0 && second < 0x90, tooHigh = first == 0xF4 && second >= 0x90;
    return overlong || tooHigh ? 0 : 4;
  }
  return 0;
}

char32_t takeCharacter(std::string_view& text) {
  const size_t length = characterLength(text);
  const auto lead = uint8_t(text[0]);
  // The first byte of a longer character starts with `length` bits that are 1, and a 0.
  char32_t code = length == 0 ? 0xFFFD : length == 1 ? lead : lead & (0xFF >> (length + 1));
  for (size_t i = 1; i < length; ++i) code = code << 6 | (uint8_t(text[i]) & 0x3F);
  text.remove_prefix(std::max(length, size_t(1)));
  return code;
}

int countCharacters(std::string_view text) {
  return int(std::count_if(text.begin(), text.end(), [](char c) { return !isInsideCharacter(c); }));
}

bool extendsCharacter(char32_t c) {
  const bool isAccent = c >= 0x300 && c <= 0x36F, isJoiner = c == 0x200D, isKeycap = c == 0x20E3;
  const bool isStyleSelector = c >= 0xFE00 && c <= 0xFE0F;  // chooses between a text sign and an emoji
  const bool isSkinTone = c >= 0x1F3FB && c <= 0x1F3FF;
  const bool isFlagLetter = c >= 0xE0020 && c <= 0xE007F;  // invisible; names the region of a flag
  return isAccent || isJoiner || isKeycap || isStyleSelector || isSkinTone || isFlagLetter;
}
