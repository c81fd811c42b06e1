#include "engine/io/StoredValues.h"

#include <cstdio>
#include <nlohmann/json.hpp>

#include "engine/base/Log.h"
#include "engine/io/Files.h"

using Json = nlohmann::json;

std::string StoredValues::get(std::string_view key) {
  load();
  const auto found = values_.find(key);
  return found == values_.end() ? "" : found->second;
}

void StoredValues::set(std::string_view key, std::string_view text) {
  load();
  const auto found = values_.find(key);
  if (found != values_.end() && found->second == text) return;
  if (found != values_.end())
    found->second = text;
  else
    values_.emplace(key, text);
  changed_ = true;
}

void StoredValues::remove(std::string_view key) {
  load();
  const auto found = values_.find(key);
  if (found == values_.end()) return;
  values_.erase(found);
  changed_ = true;
}

bool StoredValues::flush() {
  if (!changed_) return true;
  if (!writeFile(path(), Json(values_).dump(1, ' ', false, Json::error_handler_t::replace))) {
    logLine(LogLevel::Error, "StoredValues", "cannot write " + path());
    return false;
  }
  changed_ = false;
  return true;
}

void StoredValues::forget() {
  values_.clear();
  loaded_ = changed_ = false;
}

std::string StoredValues::path() const { return file_.starts_with('/') ? file_ : dataFolder() + "/" + file_; }

void StoredValues::load() {
  if (loaded_) return;
  loaded_ = true;
  const auto text = readTextFile(path());
  if (!text) return;
  const Json json = Json::parse(*text, nullptr, false);
  if (!json.is_object()) {
    // The next flush must not bury what a person could still mend.
    std::rename(path().c_str(), (path() + ".broken").c_str());
    return logLine(LogLevel::Error, "StoredValues", path() + " cannot be read; kept beside it as .broken");
  }
  for (const auto& [key, value] : json.items())
    if (value.is_string()) values_.emplace(key, value.get<std::string>());
}

StoredValues& storedValues() {
  static StoredValues& instance = *new StoredValues;
  return instance;
}
