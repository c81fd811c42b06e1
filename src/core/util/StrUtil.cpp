/*
 * Fills placeholders and groups or ungroups digits, with no state between calls.
 */
#include "core/util/StrUtil.h"

std::string StrUtil::Replace(std::string text, std::string_view placeholder, std::string_view value) {
  // Only the first placeholder is replaced.
  const size_t at = text.find(placeholder);
  return at == text.npos ? text : text.replace(at, placeholder.size(), value);
}

std::string StrUtil::FormatInsertRight(std::string_view src, std::string_view format, int span) {
  if (span <= 0 || size_t(span) >= src.size()) return std::string(src);
  std::string grouped;
  for (size_t i = 0; i < src.size(); ++i) {
    // Counts the characters that remain: "1234567" with a span of 3 gets separators before the 2
    // and the 5.
    if (i > 0 && (src.size() - i) % size_t(span) == 0) grouped += format;
    grouped += src[i];
  }
  return grouped;
}

std::string StrUtil::UngroupNumber(std::string text) {
  std::string number = text;
  std::erase(number, '-');
  const bool isNumber = number.find_first_not_of("0123456789") == number.npos;
  // Grouping the digits again must give the same text, so "12-345" stays as it is.
  return isNumber && FormatInsertRight(number, "-", 4) == text ? number : text;
}
