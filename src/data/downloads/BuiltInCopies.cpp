#include "data/downloads/BuiltInCopies.h"

#include <cctype>
#include <utility>

#include "data/downloads/AssetFileInfo.h"

namespace {

std::string ListFile() { return ConfigFileInfo::Folder() + "copied.md5"; }

}  // namespace

BuiltInCopies& builtInCopies() {
  static BuiltInCopies copies;
  return copies;
}

void BuiltInCopies::Load() {
  if (loaded_) return;
  loaded_ = true;
  digests_.clear();
  const auto text = readTextFile(ListFile()).value_or("");
  for (size_t at = 0; at + 32 <= text.size(); at += 33) digests_.insert(text.substr(at, 32));
}

bool BuiltInCopies::IsOutdated(std::string_view copy, std::string_view builtIn) {
  if (copy == builtIn) return false;
  Load();
  return digests_.contains(md5Of(copy));
}

bool BuiltInCopies::StoreList() const {
  std::string text;
  for (const auto& digest : digests_) text += digest + "\n";
  return writeFile(ListFile(), text);
}

void BuiltInCopies::Add(std::string file, std::string builtIn) {
  fresh_.emplace_back(std::move(file), std::move(builtIn));
}

void BuiltInCopies::Write() {
  const auto copies = std::exchange(fresh_, {});
  if (copies.empty()) return;
  Load();
  const size_t known = digests_.size();
  for (const auto& [file, text] : copies) digests_.insert(md5Of(text));
  // First the list, then the copies: a copy that is not in the list would count as a download.
  if (digests_.size() > known && !StoreList()) return Forget();
  for (const auto& [file, text] : copies) writeFile(file, text, false);
}

void BuiltInCopies::Downloaded(std::string digest) {
  Load();
  for (char& c : digest) c = char(std::tolower(c));
  if (digests_.erase(digest)) StoreList();
}
