#pragma once
// Converts records to JSON text and back. Only for .cpp files.
#include <nlohmann/json.hpp>

#include <map>
#include <optional>
#include <type_traits>

#include "core/util/MathUtil.h"
#include "data/records/RWData.h"

using RecordJson = nlohmann::ordered_json;

std::string StoredTimeText(StoredTime time);
bool ReadStoredTime(std::string_view text, StoredTime& time);

template <class T>
concept WithMembers = requires {
  T::MemberNames;
};

/// Converts a record or a map to an object, a list to an array, and an empty text to null.
template <class T>
RecordJson ToRecordJson(const T& value) {
  if constexpr (WithMembers<T>) {
    auto json = RecordJson::object();
    auto names = T::MemberNames;
    value.Members([&](const auto&... member) {
      ((json[std::string(NextMemberName(names))] = ToRecordJson(member)), ...);
    });
    return json;
  } else if constexpr (std::is_same_v<T, std::string>) {
    return value.empty() ? RecordJson(nullptr) : RecordJson(value);
  } else if constexpr (std::is_same_v<T, StoredTime>) {
    return StoredTimeText(value);
  } else if constexpr (requires { value.has_value(); }) {
    return value ? ToRecordJson(*value) : RecordJson(nullptr);
  } else if constexpr (requires { typename T::mapped_type; }) {
    auto json = RecordJson::object();
    for (const auto& [key, entry] : value) json[key] = ToRecordJson(entry);
    return json;
  } else if constexpr (requires { value.begin(); }) {
    auto json = RecordJson::array();
    for (const auto& entry : value) json.push_back(ToRecordJson(entry));
    return json;
  } else {
    return value;
  }
}

/// Reads the values that the JSON contains. A missing member keeps its value. So does a member of the wrong
/// type, and its path is added to `faults`; an optional one is reset to its default. Null clears a member.
template <class T>
void FromRecordJson(const RecordJson& json, T& value, const std::string& path,
                    std::vector<std::string>& faults) {
  const auto fault = [&] { faults.push_back(path); };
  if (json.is_null()) {
    value = {};
  } else if constexpr (WithMembers<T>) {
    if (!json.is_object()) return fault();
    auto names = T::MemberNames;
    const auto read = [&](auto& member) {
      const std::string name(NextMemberName(names));
      if (const auto found = json.find(name); found != json.end())
        FromRecordJson(*found, member, path.empty() ? name : path + "." + name, faults);
    };
    value.Members([&](auto&... member) { (read(member), ...); });
  } else if constexpr (std::is_same_v<T, std::string>) {
    if (!json.is_string()) return fault();
    value = json.get<std::string>();
  } else if constexpr (std::is_same_v<T, StoredTime>) {
    if (!json.is_string() || !ReadStoredTime(json.get<std::string>(), value)) fault();
  } else if constexpr (requires { value.has_value(); }) {
    value.emplace();
    FromRecordJson(json, *value, path, faults);
  } else if constexpr (requires { typename T::mapped_type; }) {
    if (!json.is_object()) return fault();
    value.clear();
    for (const auto& [key, entry] : json.items()) {
      auto& item = value[key];
      FromRecordJson(entry, item, path + "." + key, faults);
      // Remove an entry whose id is damaged, because the player may not own this item.
      if (std::to_string(item.id) != key) value.erase(key);
    }
  } else if constexpr (requires { value.begin(); }) {
    if (!json.is_array()) return fault();
    value.clear();
    for (const auto& entry : json)
      FromRecordJson(entry, value.emplace_back(), path + "[" + std::to_string(value.size() - 1) + "]",
                     faults);
  } else if constexpr (std::is_same_v<T, bool>) {
    if (!json.is_boolean()) return fault();
    value = json.get<bool>();
  } else if constexpr (std::is_floating_point_v<T>) {
    if (!json.is_number()) return fault();
    value = T(MathUtil::ClampToSafeRange(json.get<double>()));
  } else {
    static_assert(std::is_integral_v<T>);
    const bool isInRange = json.is_number_integer() &&
                           (!json.is_number_unsigned() || json.get<uint64_t>() <= INT64_MAX) &&
                           std::in_range<T>(json.get<int64_t>());
    if (!isInRange) return fault();
    value = MathUtil::ClampToSafeRange(json.get<T>());
  }
}

/// Reads a record from JSON text. Returns the paths of the members that couldn't be read.
template <class Record>
std::vector<std::string> ReadRecordText(std::string_view text, Record& record) {
  const auto json = RecordJson::parse(text, /*cb=*/nullptr, /*allow_exceptions=*/false);
  if (!json.is_object()) return {"the whole text"};
  std::vector<std::string> faults;
  FromRecordJson(json, record, "", faults);
  return faults;
}

/// Returns the JSON as a single line. Invalid UTF-8 is replaced.
inline std::string RecordText(const RecordJson& json) {
  return json.dump(/*indent=*/-1, ' ', /*ensure_ascii=*/false, RecordJson::error_handler_t::replace);
}
