/*
 * Turns configuration text into typed values. The text is first split into records; the header is
 * then matched once against the member names, which gives a list of positions. Each row is walked
 * along this list, and each cell is converted according to the pointer type of its member. Bad
 * input raises ConfigError, which ends the parse.
 */
#include "data/tables/ParseData.h"

#include <fmt/format.h>

#include <charconv>

#include "engine/io/Files.h"
#include "engine/scene/Resources.h"

namespace {

// Returns one part more than there are separators: "a,b," gives "a", "b" and an empty part, and an
// empty text gives one empty part.
std::vector<std::string> SplitBy(std::string_view text, std::string_view separator) {
  std::vector<std::string> parts;
  for (size_t from = 0;;) {
    const size_t to = text.find(separator, from);
    // At the last part `to` is npos; the length is then larger than the rest, and substr cuts it
    // to the end of the text.
    parts.emplace_back(text.substr(from, to - from));
    if (to == text.npos) return parts;
    from = to + separator.size();
  }
}

std::string_view Trim(std::string_view text) {
  constexpr std::string_view blanks = " \t\r\n\v\f";
  const size_t from = text.find_first_not_of(blanks);
  if (from == text.npos) return {};
  return text.substr(from, text.find_last_not_of(blanks) - from + 1);
}

template <class Number>
void ReadNumber(std::string_view cell, Number& value) {
  auto digits = Trim(cell);
  // std::from_chars doesn't accept a plus sign, so remove it. But "+-5" must stay invalid.
  if (digits.size() > 1 && digits[0] == '+' && digits[1] != '-') digits.remove_prefix(1);
  const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value);
  // The check of `end` rejects cells that only begin with a number, such as "12x", or "1.5" for an
  // int. A value too large for the type sets `error`.
  if (error != std::errc() || end != digits.data() + digits.size() || digits.empty())
    throw ConfigError(fmt::format("\"{}\" is not a number of the column's type", cell));
}

std::string BuiltInText(std::string_view path) {
  auto text = findText(path);
  if (!text) throw ConfigError(fmt::format("the built-in text {} is missing", path));
  return *std::move(text);
}

std::string FileText(const std::string& file) {
  auto text = readTextFile(file);
  if (!text) throw ConfigError(fmt::format("{} cannot be read", file));
  return *std::move(text);
}

}  // namespace

std::vector<std::string> TxtReadUtil::Split(std::string_view text) {
  // Whatever follows the last separator becomes a record of its own, even if it is empty.
  return SplitBy(text, text.find("\r\n") != text.npos ? "[sp]\r\n" : "[sp]\n");
}

std::vector<std::string> TxtReadUtil::SplitLines(std::string_view text) { return SplitBy(text, "\n"); }

std::vector<std::string> TxtReadUtil::ReadFromFileInResourcesBySplit(std::string_view path) {
  return Split(BuiltInText(path));
}

std::vector<std::string> TxtReadUtil::ReadFromFileInResources(std::string_view path) {
  return SplitLines(BuiltInText(path));
}

std::vector<std::string> TxtReadUtil::ReadExternalFileBySplit(const std::string& file) {
  return Split(FileText(file));
}

std::vector<std::string> TxtReadUtil::ReadExternalFile(const std::string& file) {
  return SplitLines(FileText(file));
}

void ParseData::GetValue(std::string_view cell, Member member) {
  std::visit(
      [cell](auto* value) {
        using Value = std::remove_reference_t<decltype(*value)>;
        // The type of the member decides how the cell is read. Texts are taken unchanged,
        // including blanks at either end; the other types are trimmed first.
        if constexpr (std::is_same_v<Value, std::string>) {
          *value = cell;
        } else if constexpr (std::is_same_v<Value, bool>) {
          std::string word(Trim(cell));
          for (char& c : word) c = char(c >= 'A' && c <= 'Z' ? c - 'A' + 'a' : c);
          if (word != "true" && word != "false")
            throw ConfigError(fmt::format("\"{}\" is neither true nor false", cell));
          *value = word == "true";
        } else {
          ReadNumber(cell, *value);
        }
      },
      member);
}

std::vector<int> ParseData::ColumnMembers(const std::vector<std::string>& values, int startRow, int num,
                                          std::string_view names) {
  // The negative values must be ruled out before the casts to size_t. With the header at record 2
  // and 3 rows, at least 2 + 1 + 3 = 6 records are needed; further ones are allowed.
  if (startRow < 0 || num < 0 || size_t(startRow) + 1 + size_t(num) > values.size())
    throw ConfigError(
        fmt::format("the table should have {} rows, but has only {} records", num, values.size()));
  std::vector<std::string_view> members;
  while (!names.empty()) members.push_back(NextMemberName(names));  // removes it from `names`

  std::vector<int> columns;
  auto header = SplitBy(values[size_t(startRow)], ",");
  header.pop_back();  // not a column: what follows the comma at the end of the record
  for (const auto& name : header) {
    int position = -1;
    // Names must match exactly, including case and blanks. A column without a match keeps -1, and
    // `FillRow` skips its cell.
    for (size_t i = 0; i < members.size(); ++i)
      if (members[i] == name) position = int(i);
    columns.push_back(position);
  }
  return columns;
}

void ParseData::FillRow(std::string_view record, const std::vector<int>& columns,
                        const std::vector<Member>& members) {
  size_t from = 0;
  for (const int column : columns) {
    // `from` equal to the size is still an empty cell; only beyond it is the cell missing. In
    // "7,Ann", the cells start at 0 and 2, then `from` becomes 6, more than the size 5, so a third
    // column throws. This also applies to skipped columns.
    if (from > record.size()) throw ConfigError(fmt::format("a row ends too early: {}", record));
    const size_t to = std::min(record.find(',', from), record.size());
    if (column >= 0) GetValue(record.substr(from, to - from), members[size_t(column)]);
    from = to + 1;
  }
}
