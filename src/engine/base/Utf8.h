#pragma once
#include <cstddef>
#include <string_view>

// All texts are UTF-8. Texts from outside may contain invalid bytes.

/// Returns how many bytes the first character has, or 0 when the text starts with an invalid byte. The text
/// must not be empty.
size_t characterLength(std::string_view text);
/// Removes the first character from a text that isn't empty, and returns it. An invalid byte counts as a
/// character, U+FFFD.
char32_t takeCharacter(std::string_view& text);
int countCharacters(std::string_view text);
/// Returns whether a byte belongs to a character but isn't its first byte.
constexpr bool isInsideCharacter(char byte) { return (byte & 0xC0) == 0x80; }
/// Returns whether a code point belongs to the character before it, such as an accent or a skin tone.
bool extendsCharacter(char32_t c);
