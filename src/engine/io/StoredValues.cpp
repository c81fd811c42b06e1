#include "engine/io/StoredValues.h"

#include <sys/stat.h>
#include <unistd.h>

#include <cstdio>
#include <nlohmann/json.hpp>

#include "engine/base/Log.h"
#include "engine/io/Files.h"

using Json = nlohmann::json;

namespace {
bool anythingAt(const std::string& path) {
  struct stat about {};
  return lstat(path.c_str(), &about) == 0 || errno != ENOENT;
}
}  // namespace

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
  if (untouchable_) return false;
  if (!writeFile(path(), Json(values_).dump(1, ' ', false, Json::error_handler_t::replace))) {
    logLine(LogLevel::Error, "StoredValues", "cannot write " + path());
    return false;
  }
  changed_ = false;
  return true;
}

void StoredValues::forget() {
  values_.clear();
  loaded_ = changed_ = untouchable_ = false;
}

std::string StoredValues::path() const { return file_.starts_with('/') ? file_ : dataFolder() + "/" + file_; }

void StoredValues::load() {
  if (loaded_) return;
  loaded_ = true;
  // Until it has been read: it may be somebody else's, or on a failing disk that reads it the next time
  untouchable_ = anythingAt(path());
  const auto text = readTextFile(path());
  if (!text) {
    if (untouchable_)
      logLine(LogLevel::Error, "StoredValues", path() + " cannot be read; nothing is saved until it can");
    return;
  }
  std::string key;
  // What is whole counts, even where the file ends in the middle: who plays here may stand in it.
  const auto take = [&](int depth, Json::parse_event_t event, Json& part) {
    if (depth == 1 && event == Json::parse_event_t::key) key = part.get<std::string>();
    if (depth == 1 && event == Json::parse_event_t::value && part.is_string())
      values_.insert_or_assign(key, part.get<std::string>());
    return true;
  };
  const bool isWhole = Json::parse(*text, take, false).is_object();
  untouchable_ = !isWhole && !putAside();
  changed_ = !isWhole && !values_.empty();
}

bool StoredValues::putAside() const {
  std::string aside = path() + ".broken";
  struct stat there {};
  for (int n = 2; lstat(aside.c_str(), &there) == 0; ++n) aside = path() + ".broken" + std::to_string(n);
  const bool isAside = std::rename(path().c_str(), aside.c_str()) == 0;
  logLine(LogLevel::Error, "StoredValues",
          path() + " is damaged; " + (isAside ? "kept as " + aside : "nothing is saved over it"));
  return isAside;
}

StoredValues& storedValues() {
  static StoredValues& instance = *new StoredValues;
  return instance;
}
