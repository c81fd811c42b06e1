#pragma once
#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "data/Members.h"

/// An error in a configuration text. It ends the attempt to load the table.
struct ConfigError : std::runtime_error {
  using std::runtime_error::runtime_error;
};

/// Splits a configuration text into records or lines. A record ends with "[sp]" and a line break, and can
/// contain more line breaks.
class TxtReadUtil {
 public:
  /// With a CR LF anywhere in the text, only "[sp]\r\n" ends a record.
  static std::vector<std::string> Split(std::string_view text);
  /// Splits at each line feed; a carriage return before it stays in the line.
  static std::vector<std::string> SplitLines(std::string_view text);

  /// These two read a built-in text, such as "Datas/Tips". They throw ConfigError if it is missing.
  static std::vector<std::string> ReadFromFileInResourcesBySplit(std::string_view path);
  static std::vector<std::string> ReadFromFileInResources(std::string_view path);
  /// These two read a file from the data folder. They throw ConfigError if it can't be read.
  static std::vector<std::string> ReadExternalFileBySplit(const std::string& file);
  static std::vector<std::string> ReadExternalFile(const std::string& file);
};

/// Turns a header and its rows into row objects: each column fills the member with its name. The columns can
/// have any order, and those without a member are skipped. Each record ends with a comma. Text after
/// this comma is never read.
class ParseData {
 public:
  /// Reads a whole table. Its records are: a description, the number of rows, the header, the rows.
  template <class Row>
  static std::vector<Row> ParseTable(const std::vector<std::string>& records) {
    if (records.size() < 3) throw ConfigError("a table has at least a description, a count and a header");
    std::string count = records[1];
    std::erase(count, ',');  // the comma at the end
    int num = 0;
    GetValue(count, &num);
    return ParseObjects<Row>(records, /*startRow=*/2, num);
  }
  /// Reads `num` rows. The header is record `startRow`, and the rows follow it. Throws ConfigError for
  /// missing rows, missing cells and cells of the wrong type.
  template <class Row>
  static std::vector<Row> ParseObjects(const std::vector<std::string>& values, int startRow, int num) {
    const auto columns = ColumnMembers(values, startRow, num, Row::MemberNames);
    std::vector<Row> rows(static_cast<size_t>(num));
    for (int i = 0; i < num; ++i) {
      const auto members =
          rows[size_t(i)].Members([](auto&... member) { return std::vector<Member>{&member...}; });
      FillRow(values[size_t(startRow + 1 + i)], columns, members);
    }
    return rows;
  }

  /// Reads one cell as the member's type. Throws ConfigError if the cell has another type.
  using Member = std::variant<int*, int64_t*, float*, double*, bool*, std::string*>;
  static void GetValue(std::string_view cell, Member member);

 private:
  /// Returns for each column the position of its member; -1: none.
  static std::vector<int> ColumnMembers(const std::vector<std::string>& values, int startRow, int num,
                                        std::string_view names);
  static void FillRow(std::string_view record, const std::vector<int>& columns,
                      const std::vector<Member>& members);
};
