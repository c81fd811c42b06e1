#include "data/records/RWData.h"

#include <fmt/format.h>

#include <charconv>
#include <chrono>

#include "core/log/Debuger.h"
#include "data/records/RecordJson.h"
#include "engine/io/StoredValues.h"

void RWData::Save(std::string_view prefsKey) const { storedValues().set(prefsKey, ToJsonString()); }

void RWData::LoadInto(RWData& record, std::string_view prefsKey) {
  const auto text = storedValues().get(prefsKey);
  const auto faults = text.empty() ? std::vector<std::string>() : record.ReadJsonString(text);
  if (faults.empty()) {
    // `StoredValues::flush` writes only changed members, because several copies of the game may share the
    // file. The conversion from an older format and the defaults of a new record must not count as changes.
    const auto currentText = record.ToJsonString();
    storedValues().set(prefsKey, currentText);
    return storedValues().setComparisonText(prefsKey, currentText);
  }
  // Log only the names, because the values may be credentials.
  for (const auto& fault : faults) Debuger::LogWarning(prefsKey, "stored record: cannot read " + fault);
  // Keep the text that cannot be read. If an earlier broken text is already stored, the key gets a number.
  std::string copy = std::string(prefsKey) + ".broken";
  for (int n = 2; !storedValues().get(copy).empty() && storedValues().get(copy) != text; ++n)
    copy = std::string(prefsKey) + ".broken" + std::to_string(n);
  storedValues().set(copy, text);
}

namespace {

using namespace std::chrono;
constexpr sys_days kYearOne = year(1) / January / 1;

}  // namespace

std::string StoredTimeText(StoredTime time) {
  const auto moment = kYearOne + floor<seconds>(milliseconds(std::max<int64_t>(time.ms, 0)));
  const auto day = floor<days>(moment);
  const year_month_day date(day);
  const hh_mm_ss clock(moment - day);
  return fmt::format("{:02}/{:02}/{:04} {:02}:{:02}:{:02}", unsigned(date.month()), unsigned(date.day()),
                     int(date.year()), clock.hours().count(), clock.minutes().count(),
                     clock.seconds().count());
}

bool ReadStoredTime(std::string_view text, StoredTime& time) {
  int part[6] = {};  // month, day, year, hours, minutes, seconds
  const char* at = text.data();
  const char* const end = at + text.size();
  constexpr std::string_view separators = "// ::";  // one after each part, except the last
  for (size_t i = 0; i < 6; ++i) {
    const auto read = std::from_chars(at, end, part[i]);
    if (read.ec != std::errc()) return false;
    at = read.ptr;
    if (i < 5 && (at == end || *at++ != separators[i])) return false;
  }
  const year_month_day date = year(part[2]) / part[0] / part[1];
  if (at != end || !date.ok() || part[2] < 1 || part[2] > 9999 || part[3] < 0 || part[3] > 23 ||
      part[4] < 0 || part[4] > 59 || part[5] < 0 || part[5] > 59)
    return false;
  const auto moment = sys_days(date) - kYearOne + hours(part[3]) + minutes(part[4]) + seconds(part[5]);
  time.ms = duration_cast<milliseconds>(moment).count();
  return true;
}
