#pragma once
#include <memory>
#include <vector>

/// The rows of one configuration table, in the order of its text. A download replaces them, but pointers to
/// the old rows stay valid.
template <class Row>
class Table {
 public:
  int size() const { return rows_ ? int(rows_->size()) : 0; }
  bool empty() const { return size() == 0; }
  Row* begin() const { return rows_ ? rows_->data() : nullptr; }
  Row* end() const { return begin() + size(); }

  /// Returns the row at that position, or null.
  Row* At(int position) const { return position >= 0 && position < size() ? begin() + position : nullptr; }
  /// Returns the first row for which `test` returns true, or null.
  template <class Test>
  Row* Find(Test test) const {
    for (Row& row : *this)
      if (test(row)) return &row;
    return nullptr;
  }

  void Replace(std::vector<Row> rows) {
    generations_.push_back(std::make_unique<std::vector<Row>>(std::move(rows)));
    rows_ = generations_.back().get();
  }

 private:
  std::vector<std::unique_ptr<std::vector<Row>>> generations_;  // all versions, because of the old pointers
  std::vector<Row>* rows_ = nullptr;
};

/// Gives a row class its table: `VsModeData::Datas()`.
template <class Row>
struct Rows {
  static Table<Row>& Datas() {
    static auto& table = *new Table<Row>;
    return table;
  }
};

/// The same for a table with an id column. Its rows can be found by their id.
template <class Row>
struct RowsById : Rows<Row> {
  static Row* GetDataById(int id) {
    return Rows<Row>::Datas().Find([id](const Row& row) { return row.m_Id == id; });
  }
};
