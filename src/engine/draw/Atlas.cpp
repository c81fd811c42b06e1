/*
 * Turns an atlas description and its PNG pages into textures and sprites, and finds sprites by
 * name across the loaded atlases. Loading from a file derives the name and folder, then takes the
 * same path as loading from memory. Pages are read before sprites, because sprite positions are
 * divided by page sizes. An exception on the way gives null instead of a half-filled atlas. A
 * search may itself load an atlas, which raises the version.
 */
#include "engine/draw/Atlas.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "engine/base/Log.h"
#include "engine/io/Files.h"

namespace {
constexpr int kMaxPageSide = 4096;
// Limit for all pages of an atlas together, because a small file can contain huge images.
constexpr int64_t kMaxPixels = int64_t(kMaxPageSide) * kMaxPageSide;
}  // namespace

// Stays outside the unnamed namespace, because the friend declaration in Atlas means a global
// class.
class AtlasReader {
 public:
  static std::shared_ptr<Atlas> read(const std::string& name, std::string_view text,
                                     const Atlas::Page& page) {
    auto atlas = std::make_shared<Atlas>();
    atlas->name_ = name;
    try {
      const auto json = nlohmann::json::parse(text);
      // Shared by all pages: four pages of 2048 x 2048 use it up exactly and still pass.
      int64_t pixelsLeft = kMaxPixels;
      for (const auto& file : json.at("pages")) {
        auto data = page(file.get<std::string>());
        if (!data) throw std::runtime_error("no page " + file.get<std::string>());
        auto texture = Texture::loadAsync(std::move(*data), kMaxPageSide, {.mipmaps = true});
        if (!texture) throw std::runtime_error("no PNG, or too large: " + file.get<std::string>());
        pixelsLeft -= int64_t(texture->width()) * texture->height();
        if (pixelsLeft < 0) throw std::runtime_error("its pages are too large");
        atlas->pages_.push_back(std::move(texture));
      }
      for (const auto& [name, value] : json.at("sprites").items())
        atlas->sprites_.emplace(name, sprite(*atlas, name, value));
    } catch (const std::exception& e) {
      logLine(LogLevel::Error, "atlas", name + ": " + e.what());
      return nullptr;
    }
    return atlas;
  }

 private:
  static AtlasSprite sprite(const Atlas& atlas, const std::string& name, const nlohmann::json& value) {
    AtlasSprite sprite;
    sprite.name = name;
    sprite.page = value.value("page", 0);
    // `at` throws for a page that doesn't exist. A negative number becomes a huge index and throws
    // too.
    const auto& page = *atlas.pages_.at(size_t(sprite.page));
    const auto number = [&](const char* key, int i) { return value.at(key).at(size_t(i)).get<float>(); };
    const float scale = value.value("scale", 1.0f);
    sprite.size = {number("size", 0), number("size", 1)};
    const float x = number("at", 0), y = number("at", 1), w = number("at", 2), h = number("at", 3);
    const float pageWidth = float(page.width()), pageHeight = float(page.height());
    // Flips y, because "at" counts from the top. With y = 10 and h = 54 on a page 256 high, the
    // lower edge is at 1 - 64 / 256 = 0.75.
    sprite.uv = {x / pageWidth, 1 - (y + h) / pageHeight, w / pageWidth, h / pageHeight};
    // "trim" and "at" are divided by the scale, but "size" isn't. Size 70 x 54, scale 2, trim
    // [4,6] and a packed part of 120 x 90 pixels give left 2, bottom 54 - 3 - 45 = 6, width 60,
    // height 45.
    const float left = number("trim", 0) / scale, top = number("trim", 1) / scale;
    sprite.trimmed = {left, sprite.size.y - top - h / scale, w / scale, h / scale};
    if (value.contains("border"))
      sprite.border = {number("border", 0), number("border", 1), number("border", 2), number("border", 3)};
    if (value.contains("margin"))
      sprite.margin = {number("margin", 0), number("margin", 1), number("margin", 2), number("margin", 3)};
    return sprite;
  }
};

std::shared_ptr<Atlas> Atlas::load(const std::string& file) {
  const auto text = readFile(file);
  if (!text) return nullptr;
  // Without a slash, `rfind` returns npos, and npos + 1 is 0, so the folder is empty.
  const auto folder = file.substr(0, file.rfind('/') + 1);
  return load(file.substr(folder.size(), file.rfind('.') - folder.size()), *text,
              [&folder](const std::string& page) { return readFile(folder + page); });
}

std::shared_ptr<Atlas> Atlas::load(const std::string& name, std::string_view json, const Page& page) {
  return AtlasReader::read(name, json, page);
}

// The pointer leads into the atlas and is valid only as long as the atlas exists. `Atlases::Found`
// therefore holds both.
const AtlasSprite* Atlas::find(std::string_view sprite) const {
  const auto at = sprites_.find(std::string(sprite));
  return at == sprites_.end() ? nullptr : &at->second;
}

Atlases& atlases() {
  static Atlases& instance = *new Atlases;
  return instance;
}

void Atlases::add(std::shared_ptr<Atlas> atlas) {
  if (!atlas) return;
  // An atlas with the same name is replaced, and the new one moves to the end of the search order.
  remove(atlas->name());
  atlases_.push_back(std::move(atlas));
  ++version_;
}

void Atlases::remove(std::string_view name) {
  if (std::erase_if(atlases_, [&](auto& atlas) { return atlas->name() == name; })) ++version_;
}

Atlases::Found Atlases::find(std::string_view name) {
  const auto colon = name.find(':');
  const auto atlasName = colon == name.npos ? std::string_view() : name.substr(0, colon);
  const auto sprite = colon == name.npos ? name : name.substr(colon + 1);
  const bool isLoaded = std::any_of(atlases_.begin(), atlases_.end(),
                                    [&](const auto& atlas) { return atlas->name() == atlasName; });
  // A null result isn't remembered, so the next search for this atlas calls `loadAtlas` again.
  if (!isLoaded && !atlasName.empty() && loadAtlas) add(loadAtlas(atlasName));
  // The first pass searches the named atlas, the second all others. Without a prefix the atlas
  // name is empty.
  for (const bool inNamedAtlas : {true, false})
    for (auto& atlas : atlases_)
      if (inNamedAtlas == (atlas->name() == atlasName))
        if (const auto* found = atlas->find(sprite)) return {atlas, found};
  return {};
}
