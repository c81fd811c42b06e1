/*
 * Keeps the digests of built-in texts in a set and in a list file. Add only queues a copy; Write
 * stores the digests first and then the queued files, and OnDownloaded takes a digest out again.
 * IsOutdated, Write and OnDownloaded load the list before they use the set.
 */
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

void BuiltInCopies::LoadList() {
  if (isListLoaded_) return;
  isListLoaded_ = true;
  digests_.clear();
  const auto text = readTextFile(ListFile()).value_or("");
  constexpr size_t kDigestLength = 32, kLineLength = kDigestLength + 1;
  // Each line has 32 characters and a line break, so digests start at 0, 33, 66 and so on. A
  // missing file gives no digests, and a last line that is too short is ignored.
  for (size_t at = 0; at + kDigestLength <= text.size(); at += kLineLength)
    digests_.insert(text.substr(at, kDigestLength));
}

bool BuiltInCopies::IsOutdated(std::string_view copy, std::string_view builtIn) {
  if (copy == builtIn) return false;
  LoadList();
  return digests_.contains(md5Of(copy));
}

bool BuiltInCopies::StoreList() const {
  std::string text;
  for (const auto& digest : digests_) text += digest + "\n";
  return writeFile(ListFile(), text);
}

void BuiltInCopies::Add(std::string file, std::string builtIn) {
  pendingCopies_.emplace_back(std::move(file), std::move(builtIn));
}

void BuiltInCopies::Write() {
  const auto copies = std::exchange(pendingCopies_, {});
  if (copies.empty()) return;
  LoadList();
  const size_t oldCount = digests_.size();
  for (const auto& [file, text] : copies) digests_.insert(md5Of(text));
  // The list must be written before the copies: a copy that isn't in the list would count as a download.
  if (digests_.size() > oldCount && !StoreList()) return DiscardList();
  for (const auto& [file, text] : copies) writeFile(file, text, /*flush=*/false);
}

void BuiltInCopies::OnDownloaded(std::string digest) {
  LoadList();
  // The set compares digests as exact text, so upper-case letters would prevent a match.
  for (char& c : digest) c = char(std::tolower(c));
  if (digests_.erase(digest)) StoreList();
}
