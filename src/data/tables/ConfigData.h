#pragma once
#include <string>
#include <vector>

#include "data/tables/ParseData.h"
#include "data/tables/Table.h"

/// Loads one configuration table: the copy in the data folder, which a download may have replaced, or else
/// the built-in table.
class ConfigData {
 public:
  struct Rule {
    bool isDownloadable = true;  ///< a download may replace the table
    /// Limit of attempts to load the table in one run of the game; each copy counts. 0: no limit.
    int maxAttempts = 0;
    bool countsOnlyFailures = false;  ///< a successful attempt resets the count
  };

  ConfigData(std::string name, Rule rule);
  virtual ~ConfigData() = default;

  const std::string Name;
  const std::string InternalPath;
  const std::string ExternalPath;

  /// Replaces the rows. If neither copy can be loaded, returns false, and the rows stay as they are.
  bool LoadData();

 private:
  virtual void Read(const std::vector<std::string>& records) = 0;
  bool TryLoad(bool isExternal);  ///< isExternal: from the data folder, otherwise the built-in table

  Rule rule_;
  int attempts_ = 0;
};

/// Loads the rows of `Row::Datas()`. If the row class has a function `Prepare`, this function changes the
/// rows first.
template <class Row>
class ConfigTable : public ConfigData {
 public:
  using ConfigData::ConfigData;

 private:
  void Read(const std::vector<std::string>& records) override {
    auto rows = ParseData::ParseTable<Row>(records);
    if constexpr (requires { Row::Prepare(rows); }) Row::Prepare(rows);
    Row::Datas().Replace(std::move(rows));
  }
};
