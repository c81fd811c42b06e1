#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "data/Members.h"

/// A record that survives a restart: one JSON text under its own key in the stored values.
class RWData {
 public:
  virtual ~RWData() = default;

  virtual std::string ToJsonString() const = 0;
  /// Reads the members that the text contains; the others keep their values. Returns the names of those that
  /// could not be read.
  virtual std::vector<std::string> ReadJsonString(std::string_view text) = 0;

  /// Stores the text. It reaches the disk with the next GameData::Save or SaveFlush.
  void Save(std::string_view prefsKey) const;

  /// Returns the stored record, or a new record. Members that can't be read keep their defaults; then the log
  /// names them, and the old text is kept under "<key>.broken".
  template <class Record>
  static Record Load(std::string_view prefsKey) {
    Record record;
    LoadInto(record, prefsKey);
    return record;
  }

 private:
  static void LoadInto(RWData& record, std::string_view prefsKey);
};

/// A moment of the device clock (TimeUtil): local milliseconds since the year 1, stored as "MM/dd/yyyy
/// HH:mm:ss".
struct StoredTime {
  int64_t ms = 0;
};
