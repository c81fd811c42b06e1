#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "data/Members.h"

/// A record that is stored on the device, as a JSON text with its own key in the stored values.
class RWData {
 public:
  virtual ~RWData() = default;

  virtual std::string ToJsonString() const = 0;
  /// Reads the members that the text contains; all others keep their values. Returns the names of the members
  /// that can't be read.
  virtual std::vector<std::string> ReadJsonString(std::string_view text) = 0;

  /// Puts the record into the stored values. The next GameData::Save or SaveFlush writes them to the disk.
  void Save(std::string_view prefsKey) const;

  /// Returns the stored record, or a new record. Members that can't be read get their defaults. The log names
  /// them, and the old text is stored under "<key>.broken", or "<key>.broken2" and so on if that key already
  /// contains another text.
  template <class Record>
  static Record Load(std::string_view prefsKey) {
    Record record;
    LoadInto(record, prefsKey);
    return record;
  }

 private:
  static void LoadInto(RWData& record, std::string_view prefsKey);
};

/// A time of the device clock (TimeUtil), in local time: ms since the start of the year 1. Stored as
/// "MM/dd/yyyy HH:mm:ss".
struct StoredTime {
  int64_t ms = 0;
};
