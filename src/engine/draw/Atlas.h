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

/// One picture of an atlas. Sizes are design units, whatever resolution it was packed at.
struct AtlasSprite {
  std::string name;
  Vec2 size{0};    ///< natural size: the art's own, with the margins that the packer trimmed
  Rect uv;         ///< the packed part in its page, 0 to 1, y up
  Rect trimmed;    ///< the packed part within `size`, from its lower left corner
  Vec4 border{0};  ///< left, top, right, bottom: corners of stretched frames; all 0: not stretched
  Vec4 margin{0};  ///< left, top, right, bottom: room for shadow inside `size`; the visible body is the rest
  int page = 0;
};

/// assets/atlas/<name>.json beside <name>.png (further pages: <name>.1.png ...), as the art packer writes
/// them:
///   { "pages": ["kit.png"], "sprites": { "btn_yellow": { "page": 0, "size": [70,54], "at": [x,y,w,h],
///     "trim": [left,top], "scale": 2, "border": [l,t,r,b], "margin": [l,t,r,b] } } }
/// "at" is in pixels from the page's top left corner, "trim" the pixels cut off at the left and top, "scale"
/// pixels for each design unit. Pages hold premultiplied alpha.
class Atlas {
 public:
  static std::shared_ptr<Atlas> load(const std::string& jsonFile);
  /// The same from texts in memory; `page` gives a page's PNG by its name, or nothing.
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

/// All loaded atlases, in a fixed order. A sprite is looked up in the atlas its widget names, then in all of
/// them.
class Atlases {
 public:
  /// Opens an atlas that is not loaded yet, once a name asks for it; null when there is none.
  std::function<std::shared_ptr<Atlas>(std::string_view name)> open;
  void add(std::shared_ptr<Atlas> atlas);
  void remove(std::string_view name);
  struct Found {
    std::shared_ptr<Atlas> atlas;
    const AtlasSprite* sprite = nullptr;
  };
  /// `name` is "btn_yellow" or "kit:btn_yellow". Only the second opens an atlas that is not loaded yet.
  Found find(std::string_view name);
  /// Rises when an atlas arrives or leaves; widgets then look their sprite up again.
  int version() const { return version_; }

 private:
  std::vector<std::shared_ptr<Atlas>> atlases_;
  int version_ = 1;
};
Atlases& atlases();
