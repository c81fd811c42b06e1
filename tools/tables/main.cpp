// tables IN.table OUT.txt: converts the readable source of a data table into the text that the game reads.
//
// Source: a line "# description", a line with the column names, then a line for each row. " | " separates the
// cells, and <br> is a line break in a cell.
// Result: description, number of rows, column names and rows, each with ",[sp]" at its end. Commas separate
// the cells, so a cell can't contain a comma.
#include <fstream>
#include <iostream>
#include <string>
#include <vector>

namespace {

std::string trim(const std::string& text) {
  const size_t from = text.find_first_not_of(' ');
  return from == text.npos ? "" : text.substr(from, text.find_last_not_of(' ') - from + 1);
}

std::vector<std::string> cells(const std::string& line) {
  std::vector<std::string> found;
  for (size_t from = 0; from <= line.size();) {
    const size_t to = std::min(line.find('|', from), line.size());
    std::string cell = trim(line.substr(from, to - from));
    for (size_t at; (at = cell.find("<br>")) != cell.npos;) cell.replace(at, 4, "\n");
    found.push_back(std::move(cell));
    from = to + 1;
  }
  return found;
}

int fail(const std::string& file, int line, const std::string& what) {
  std::cerr << file << ":" << line << ": " << what << "\n";
  return 1;
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 3) return std::cerr << "tables IN.table OUT.txt\n", 2;
  std::ifstream in(arguments[1]);
  std::string line, description, rows;
  size_t columns = 0;
  int lineNumber = 0, rowCount = 0;  // `rowCount` includes the column names
  while (std::getline(in, line)) {
    ++lineNumber;
    if (line.empty()) continue;
    if (line[0] == '#') {
      if (description.empty()) description = trim(line.substr(1));
      continue;
    }
    const auto row = cells(line);
    if (columns == 0) columns = row.size();
    if (row.size() != columns)
      return fail(arguments[1], lineNumber,
                  std::to_string(row.size()) + " cells, not " + std::to_string(columns));
    for (const auto& cell : row) {
      if (cell.find(',') != cell.npos) return fail(arguments[1], lineNumber, "a comma in \"" + cell + "\"");
      rows += cell + ",";
    }
    rows += "[sp]\n";
    ++rowCount;
  }
  if (rowCount == 0) return fail(arguments[1], lineNumber, "no column names");
  for (char& c : description)
    if (c == ',') c = ';';
  std::ofstream out(arguments[2], std::ios::binary);
  out << description << ",[sp]\n" << rowCount - 1 << ",[sp]\n" << rows;
  out.close();
  return out ? 0 : fail(arguments[2], 0, "cannot be written");
}
