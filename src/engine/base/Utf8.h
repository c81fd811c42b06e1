#pragma once
#include <cstddef>
#include <string_view>

// All texts are UTF-8; what comes from outside may be broken.

/// How many bytes the first character of the text has; 0 when they are broken.
size_t characterLength(std::string_view text);
/// Takes the first character off a text that has one. Broken bytes read as U+FFFD, one at a time.
char32_t takeCharacter(std::string_view& text);
int countCharacters(std::string_view text);
/// Whether the byte goes on with the character before it.
constexpr bool isInsideCharacter(char byte) { return (byte & 0xC0) == 0x80; }
/// Belongs to the character before it: an accent, a skin tone, a joiner, a letter of a flag.
bool isMark(char32_t c);
