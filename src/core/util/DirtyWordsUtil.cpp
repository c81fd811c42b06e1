/*
 * Finds and masks listed words in a text. The words and the text go through the same conversion to
 * capitals, so case doesn't matter, while the original bytes are kept beside them to rebuild the
 * parts that didn't match. The list is loaded on first use and shared by later calls until it is
 * cleared.
 */
#include "core/util/DirtyWordsUtil.h"

#include <clocale>
#include <cwctype>

#include "core/log/Debuger.h"
#include "engine/base/Utf8.h"
#include "engine/scene/Resources.h"

namespace {
/// A text as a list of characters: in capitals, and the original bytes of each.
struct Characters {
  // Entry i of both lists belongs to the same character, which is what lets a match in one be
  // masked in the other.
  std::u32string capitals;
  std::vector<std::string> original;

  explicit Characters(std::string_view text) {
    while (!text.empty()) {
      std::string_view rest = text;
      capitals += Capital(takeCharacter(rest));
      // The bytes that takeCharacter removed from `rest` are those of this character, so "é" keeps
      // both of its bytes in one entry.
      original.emplace_back(text.substr(0, text.size() - rest.size()));
      text = rest;
    }
  }

  static char32_t Capital(char32_t code) {
    static const locale_t unicode = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    if (unicode) return char32_t(towupper_l(wint_t(code), unicode));
    // Without the locale, only ASCII letters match in both cases.
    return code < 0x80 ? char32_t(std::toupper(int(code))) : code;
  }
};

struct DirtyWord {
  std::string text;
  std::u32string capitals;
};

std::vector<DirtyWord>& WordList() {
  // Never destroyed, so the list stays usable while static objects are destroyed at exit.
  static std::vector<DirtyWord>& words = *new std::vector<DirtyWord>;
  return words;
}

const std::vector<DirtyWord>& DirtyWords() {
  auto& words = WordList();
  // An empty list counts as not loaded, so a failed load is tried again on the next use.
  if (words.empty()) {
    for (std::string& word : DirtyWordsUtil::LoadData("Datas/DirtyWords")) {
      std::u32string capitals = Characters(word).capitals;
      words.push_back({std::move(word), std::move(capitals)});
    }
    if (words.empty()) Debuger::LogError("DirtyWordsUtil", "Load DirtyWords failed.");
  }
  return words;
}
}  // namespace

std::vector<std::string> DirtyWordsUtil::LoadData(std::string_view assetName) {
  constexpr std::string_view kLineEnd = "\r\n", kSpace = " \t\r\n\v\f";
  const std::string file = findText(assetName).value_or("");
  std::string_view text = file;
  text.remove_prefix(std::min(text.find_first_not_of(kSpace), text.size()));
  // For a text of only spaces, npos + 1 is 0 and nothing remains.
  text = text.substr(0, text.find_last_not_of(kSpace) + 1);
  std::vector<std::string> lines;
  while (!text.empty()) {
    // The last line has no line end and runs to the end of the text.
    const size_t end = std::min(text.find(kLineEnd), text.size());
    if (end > 0) lines.emplace_back(text.substr(0, end));
    text.remove_prefix(std::min(end + kLineEnd.size(), text.size()));
  }
  return lines;
}

void DirtyWordsUtil::ClearWordList() { WordList().clear(); }

bool DirtyWordsUtil::IsDirty(std::string_view text) {
  const std::u32string capitals = Characters(text).capitals;
  for (const DirtyWord& word : DirtyWords()) {
    if (capitals.find(word.capitals) == std::u32string::npos) continue;
    Debuger::LogWarning("DirtyWordsUtil", "Matched dirty word: {}", word.text);
    return true;
  }
  return false;
}

std::string DirtyWordsUtil::ReplaceIfDirty(std::string_view text) {
  Characters characters(text);
  for (const DirtyWord& word : DirtyWords()) {
    const size_t length = word.capitals.size();
    size_t at = 0;
    // An empty word would match without moving `at` and loop for ever; LoadData returns no empty
    // lines. With the word "bad", "Bad day" becomes "*** day".
    while ((at = characters.capitals.find(word.capitals, at)) != std::u32string::npos)
      for (const size_t end = at + length; at < end; ++at) {
        characters.capitals[at] = U'*';
        characters.original[at] = "*";
      }
  }
  std::string masked;
  for (const std::string& character : characters.original) masked += character;
  return masked;
}
