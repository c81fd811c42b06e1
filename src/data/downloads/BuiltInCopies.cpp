#include "data/downloads/BuiltInCopies.h"

#include <cctype>

#include "engine/io/Files.h"

namespace {

std::string ListFile() { return dataFolder() + "/Resources/Config/copied.md5"; }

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

bool BuiltInCopies::Store() const {
  std::string text;
  for (const auto& digest : digests_) text += digest + "\n";
  return writeFile(ListFile(), text);
}

bool BuiltInCopies::Write(const std::string& file, std::string_view builtIn) {
  Load();
  // First the list, then the copy: a copy without its line would pass for a download.
  return (!digests_.insert(md5Of(builtIn)).second || Store()) && writeFile(file, builtIn);
}

void BuiltInCopies::Downloaded(std::string digest) {
  Load();
  for (char& c : digest) c = char(std::tolower(c));
  if (digests_.erase(digest)) Store();
}
