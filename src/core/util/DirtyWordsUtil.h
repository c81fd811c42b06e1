#pragma once
#include <string>
#include <string_view>
#include <vector>

/// Filters bad words from names. "Datas/DirtyWords" contains a word or phrase per line. This class
/// finds them anywhere in a text, in upper and lower case.
class DirtyWordsUtil {
 public:
  /// Returns the lines of a built-in text, without empty lines. The lines must end with "\r\n".
  static std::vector<std::string> LoadData(std::string_view assetName);
  static void ClearWordList();  ///< for tests: the next use reads the file again
  static bool IsDirty(std::string_view text);
  /// Replaces each character of a bad word with "*".
  static std::string ReplaceIfDirty(std::string_view text);
};
