// A bundle is one file with these parts:
//   "FMB1"
//   the length of the index: 4 bytes, low byte first
//   the index as JSON: { "<file name>": [offset, size], ... }, offsets from the end of the index
//   the files one after the other
// Files are named as in the content folders: X.txt, X.atlas with its pages, and X.json for a layout.
#include <algorithm>
#include <map>
#include <nlohmann/json.hpp>

#include "engine/base/Log.h"
#include "engine/draw/Atlas.h"
#include "engine/io/Files.h"
#include "engine/scene/Resources.h"

namespace {
constexpr size_t kHeaderSize = 8;          // "FMB1" and the length of the index
constexpr size_t kMaxJsonBytes = 1 << 20;  // parsed JSON needs about twenty times the memory

class PackedBundle : public Bundle {
 public:
  explicit PackedBundle(std::string bytes) : bytes_(std::move(bytes)) {}

  /// Returns false when the file isn't a bundle, or when the index names bytes that the file doesn't have.
  bool readIndex() {
    if (bytes_.size() < kHeaderSize || !bytes_.starts_with("FMB1")) return false;
    size_t length = 0;
    for (size_t i = 0; i < 4; ++i) length |= size_t(uint8_t(bytes_[4 + i])) << (8 * i);
    if (length > std::min(bytes_.size() - kHeaderSize, kMaxJsonBytes)) return false;
    const size_t start = kHeaderSize + length, contentSize = bytes_.size() - start;
    const auto index =
        nlohmann::json::parse(bytes_.begin() + kHeaderSize, bytes_.begin() + ptrdiff_t(start), nullptr,
                              /*allow_exceptions=*/false);
    if (!index.is_object()) return false;
    for (const auto& [name, range] : index.items()) {
      if (!range.is_array() || range.size() != 2 || !range[0].is_number_unsigned() ||
          !range[1].is_number_unsigned())
        return false;
      const size_t offset = range[0], size = range[1];
      if (offset > contentSize || size > contentSize - offset) return false;
      files_[name] = std::string_view(bytes_).substr(start + offset, size);
    }
    return true;
  }

  std::vector<std::string> names() const override {
    std::vector<std::string> names;
    for (const auto& [name, bytes] : files_) names.push_back(name);
    return names;
  }
  std::optional<std::string> text(std::string_view name) const override { return file(name, ".txt"); }
  std::shared_ptr<Atlas> atlas(std::string_view name) const override {
    const auto json = file(name, ".atlas");
    if (!json || json->size() > kMaxJsonBytes) return nullptr;
    return Atlas::load(std::string(name), *json, [this](const std::string& page) { return file(page); });
  }
  std::optional<std::string> file(std::string_view name) const override {
    const auto found = files_.find(name);
    if (found == files_.end()) return {};
    return std::string(found->second);
  }

 private:
  std::optional<std::string> file(std::string_view name, std::string_view ending) const {
    return file(std::string(name) + std::string(ending));
  }

  std::string bytes_;
  std::map<std::string, std::string_view, std::less<>> files_;
};

}  // namespace

std::shared_ptr<Bundle> openBundle(const std::string& file) {
  auto bytes = readFile(file);
  if (!bytes) return nullptr;
  auto bundle = std::make_shared<PackedBundle>(*std::move(bytes));
  if (bundle->readIndex()) return bundle;
  logLine(LogLevel::Error, "Bundle", file + " is damaged");
  return nullptr;
}
