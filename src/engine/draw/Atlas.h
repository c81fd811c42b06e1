#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/base/Math.h"
#include "engine/draw/Texture.h"

/// An image in an atlas. Sizes are design units and don't depend on the resolution of the atlas.
struct AtlasSprite {
  std::string name;
  Vec2 size{0};    ///< size of the original image, with the transparent edges that the atlas doesn't contain
  Rect uv;         ///< position of the packed part in its page: 0 to 1, y up
  Rect trimmed;    ///< position of the packed part in the original image, from the lower left corner
  Vec4 border{0};  ///< left, top, right, bottom: edges that keep their width when the middle is stretched
  Vec4 margin{0};  ///< left, top, right, bottom: space for the shadow inside `size`, around the visible body
  int page = 0;
};

/// assets/atlas/<name>.json beside <name>.png (further pages: <name>.1.png ...), as tools/artpack writes
/// them:
///   { "pages": ["kit.png"], "sprites": { "btn_yellow": { "page": 0, "size": [70,54], "at": [x,y,w,h],
///     "trim": [left,top], "scale": 2, "border": [l,t,r,b], "margin": [l,t,r,b] } } }
/// "at" is in pixels from the page's top left corner, "trim" the pixels cut off at the left and top, "scale"
/// the pixels per design unit. Pages have premultiplied alpha.
class Atlas {
 public:
  static std::shared_ptr<Atlas> load(const std::string& jsonFile);
  /// Loads an atlas from memory. `page` returns the PNG with this name, or nothing.
  using Page = std::function<std::optional<std::string>(const std::string& name)>;
  static std::shared_ptr<Atlas> load(const std::string& name, std::string_view json, const Page& page);
  const AtlasSprite* find(std::string_view sprite) const;
  const std::shared_ptr<Texture>& page(int index) const { return pages_[size_t(index)]; }
  const std::string& name() const { return name_; }

 private:
  friend class AtlasReader;
  std::string name_;
  std::vector<std::shared_ptr<Texture>> pages_;
  std::unordered_map<std::string, AtlasSprite> sprites_;
};

/// All loaded atlases. A name like "kit:btn_yellow" is searched first in the atlas "kit", then in the others,
/// in the order in which they were added.
class Atlases {
 public:
  /// Called when a sprite name refers to an atlas that isn't loaded. Returns null when the atlas doesn't
  /// exist.
  std::function<std::shared_ptr<Atlas>(std::string_view name)> loadAtlas;
  void add(std::shared_ptr<Atlas> atlas);
  void remove(std::string_view name);
  struct Found {
    std::shared_ptr<Atlas> atlas;
    const AtlasSprite* sprite = nullptr;
  };
  /// Finds a sprite by a name like "btn_yellow" or "kit:btn_yellow". The second form loads the atlas "kit" if
  /// needed.
  Found find(std::string_view name);
  /// Returns a number that changes when an atlas is added or removed. Widgets then look up their sprites
  /// again.
  int version() const { return version_; }

 private:
  std::vector<std::shared_ptr<Atlas>> atlases_;
  int version_ = 1;
};
Atlases& atlases();
