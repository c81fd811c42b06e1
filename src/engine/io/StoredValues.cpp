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
/// Returns whether the file exists, or may exist where this program can't reach it.
bool mayExist(const std::string& path) {
  struct stat info {};
  return lstat(path.c_str(), &info) == 0 || errno != ENOENT;
}

/// Converts to JSON. Invalid UTF-8 is replaced, instead of throwing. With `indent` -1, the result has a
/// single line.
std::string toText(const Json& json, int indent) {
  return json.dump(indent, ' ', /*ensure_ascii=*/false, Json::error_handler_t::replace);
}

/// Returns `fileValue` after making the same changes to it that turned `oldValue` into `newValue`.
Json mergeChanges(Json fileValue, const Json& oldValue, const Json& newValue) {
  if (!fileValue.is_object() || !oldValue.is_object() || !newValue.is_object()) return newValue;
  for (const auto& [name, value] : newValue.items()) {
    const auto old = oldValue.find(name);
    if (old == oldValue.end())
      fileValue[name] = value;
    else if (*old != value)
      fileValue[name] = mergeChanges(fileValue.value(name, Json()), *old, value);
  }
  for (const auto& [name, value] : oldValue.items())
    if (!newValue.contains(name)) fileValue.erase(name);
  return fileValue;
}

/// Merges JSON texts in the same way. When one of them isn't a JSON object, returns `newText`.
std::string mergeChanges(const std::string& fileText, const std::string& oldText,
                         const std::string& newText) {
  const auto json = [](const std::string& text) {
    return Json::parse(text, nullptr, /*allow_exceptions=*/false);
  };
  const Json result = mergeChanges(json(fileText), json(oldText), json(newText));
  return result.is_object() ? toText(result, /*indent=*/-1) : newText;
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

void StoredValues::setComparisonText(std::string_view key, std::string_view text) {
  load();
  values_[std::string(key)].oldText = text;
}

bool StoredValues::flush() {
  const auto isChanged = [](const auto& entry) { return entry.second.text != entry.second.oldText; };
  if (std::ranges::none_of(values_, isChanged)) return true;
  if (mustNotReplaceFile_) return false;
  const auto fileWithChanges = [&]() -> std::optional<std::string> {
    Texts texts;
    if (!read(texts)) return std::nullopt;
    for (const auto& [key, value] : values_) {
      std::string& text = texts[key];
      // A value that the file has lost is written again, even if it hasn't changed.
      if (text.empty() || value.text != value.oldText) text = mergeChanges(text, value.oldText, value.text);
      if (text.empty()) texts.erase(key);
    }
    return toText(texts, /*indent=*/1);
  };
  if (!changeFile(path(), fileWithChanges)) {
    logLine(LogLevel::Error, "StoredValues", "cannot write " + path());
    return false;
  }
  for (auto& [key, value] : values_) value.oldText = value.text;
  return true;
}

void StoredValues::clearCache() {
  values_.clear();
  loaded_ = mustNotReplaceFile_ = false;
}

std::string StoredValues::path() const { return file_.starts_with('/') ? file_ : dataFolder() + "/" + file_; }

void StoredValues::load() {
  if (std::exchange(loaded_, true)) return;
  Texts texts;
  mustNotReplaceFile_ = !read(texts);
  for (const auto& [key, text] : texts) values_[key] = {text, text};
}

bool StoredValues::read(Texts& texts) const {
  const bool exists = mayExist(path());
  const auto text = readTextFile(path());
  if (!text) {
    // The file may belong to another user, or a failing disk may be able to read it the next time.
    if (exists) logLine(LogLevel::Error, "StoredValues", path() + " cannot be read, so nothing is saved");
    return !exists;
  }
  std::string key;
  // Takes each value as soon as it is parsed. So a damaged file still gives its first values, and the
  // player's account may be among them.
  const auto takeValue = [&](int depth, Json::parse_event_t event, Json& item) {
    if (depth == 1 && event == Json::parse_event_t::key) key = item.get<std::string>();
    if (depth == 1 && event == Json::parse_event_t::value && item.is_string())
      texts.insert_or_assign(key, item.get<std::string>());
    return true;
  };
  return Json::parse(*text, takeValue, /*allow_exceptions=*/false).is_object() || renameDamagedFile();
}

bool StoredValues::renameDamagedFile() const {
  std::string newPath = path() + ".broken";
  struct stat info {};
  for (int n = 2; lstat(newPath.c_str(), &info) == 0; ++n) newPath = path() + ".broken" + std::to_string(n);
  const bool isRenamed = std::rename(path().c_str(), newPath.c_str()) == 0;
  logLine(LogLevel::Error, "StoredValues",
          path() + " is damaged; " +
              (isRenamed ? "kept as " + newPath : "nothing is saved, because it cannot be renamed"));
  return isRenamed;
}

StoredValues& storedValues() {
  static StoredValues& instance = *new StoredValues;
  return instance;
}
