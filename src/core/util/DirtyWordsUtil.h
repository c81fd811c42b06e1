#pragma once
#include <string>
#include <string_view>
#include <vector>

/// The filter for bad words in names: "Datas/DirtyWords", one word or phrase a line, found anywhere in a text
/// and whatever the case.
class DirtyWordsUtil {
 public:
  /// The lines of a built-in text, which end with "\r\n"; without the empty ones.
  static std::vector<std::string> LoadData(std::string_view assetName);
  static void Forget();  ///< reads the list anew at the next use; for tests
  static bool IsDirty(std::string_view text);
  /// As many "*" as the word has characters.
  static std::string ReplaceIfDirty(std::string_view text);
};
