#include "engine/io/StoredValues.h"

#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <nlohmann/json.hpp>
#include <utility>

#include "engine/base/Log.h"
#include "engine/io/Files.h"

using Json = nlohmann::ordered_json;

namespace {
bool anythingAt(const std::string& path) {
  struct stat about {};
  return lstat(path.c_str(), &about) == 0 || errno != ENOENT;
}

/// Returns `there` with the changes from `before` to `now`.
Json changed(Json there, const Json& before, const Json& now) {
  if (!there.is_object() || !before.is_object() || !now.is_object()) return now;
  for (const auto& [name, value] : now.items()) {
    const auto old = before.find(name);
    if (old == before.end())
      there[name] = value;
    else if (*old != value)
      there[name] = changed(there.value(name, Json()), *old, value);
  }
  for (const auto& [name, value] : before.items())
    if (!now.contains(name)) there.erase(name);
  return there;
}

std::string changed(const std::string& there, const std::string& before, const std::string& now) {
  const auto json = [](const std::string& text) { return Json::parse(text, nullptr, false); };
  const Json result = changed(json(there), json(before), json(now));
  return result.is_object() ? result.dump(-1, ' ', false, Json::error_handler_t::replace) : now;
}
}  // namespace

std::string StoredValues::get(std::string_view key) {
  load();
  const auto found = values_.find(key);
  return found == values_.end() ? "" : found->second.text;
}

void StoredValues::set(std::string_view key, std::string_view text) {
  load();
  values_[std::string(key)].text = text;
}

void StoredValues::compareWith(std::string_view key, std::string_view text) {
  load();
  values_[std::string(key)].before = text;
}

bool StoredValues::flush() {
  const auto isChanged = [](const auto& entry) { return entry.second.text != entry.second.before; };
  if (std::ranges::none_of(values_, isChanged)) return true;
  if (untouchable_) return false;
  const auto withChanges = [&]() -> std::optional<std::string> {
    Texts texts;
    if (!read(texts)) return std::nullopt;
    for (const auto& [key, value] : values_) {
      std::string& text = texts[key];
      if (text.empty() || value.text != value.before) text = changed(text, value.before, value.text);
      if (text.empty()) texts.erase(key);
    }
    return Json(texts).dump(1, ' ', false, Json::error_handler_t::replace);
  };
  if (!changeFile(path(), withChanges)) {
    logLine(LogLevel::Error, "StoredValues", "cannot write " + path());
    return false;
  }
  for (auto& [key, value] : values_) value.before = value.text;
  return true;
}

void StoredValues::forget() {
  values_.clear();
  loaded_ = untouchable_ = false;
}

std::string StoredValues::path() const { return file_.starts_with('/') ? file_ : dataFolder() + "/" + file_; }

void StoredValues::load() {
  if (std::exchange(loaded_, true)) return;
  Texts texts;
  untouchable_ = !read(texts);
  for (const auto& [key, text] : texts) values_[key] = {text, text};
}

bool StoredValues::read(Texts& texts) const {
  const bool isThere = anythingAt(path());
  const auto text = readTextFile(path());
  if (!text) {
    // The file may belong to another user, or a failing disk may be able to read it the next time
    if (isThere)
      logLine(LogLevel::Error, "StoredValues", path() + " cannot be read; nothing is saved until it can");
    return !isThere;
  }
  std::string key;
  // Of a damaged file, the complete values are used: the player's account may be among them.
  const auto take = [&](int depth, Json::parse_event_t event, Json& part) {
    if (depth == 1 && event == Json::parse_event_t::key) key = part.get<std::string>();
    if (depth == 1 && event == Json::parse_event_t::value && part.is_string())
      texts.insert_or_assign(key, part.get<std::string>());
    return true;
  };
  return Json::parse(*text, take, false).is_object() || putAside();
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
