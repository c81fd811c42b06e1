/*
 * Checks the layout and the image headers of a package against limits and lists of allowed names,
 * and hands out the layout text and the atlas only if all checks pass. ReadBundleLayout opens the
 * package and calls ValidateLayout, which first checks the raw JSON, then reads it into parts and
 * walks through them with LayoutValidator. Refuse throws from any depth of these checks; the two
 * public functions catch this and return the reason or an empty result.
 */
#include "data/downloads/BundleLayout.h"

#include <fmt/format.h>

#include <algorithm>
#include <stdexcept>

#include "core/log/Debuger.h"
#include "engine/draw/Atlas.h"
#include "engine/io/Files.h"
#include "engine/scene/LayoutFormat.h"
#include "engine/scene/Resources.h"

namespace {

// The limits for a package, and all that its layout may use.
constexpr int kMaxNodes = 400, kMaxDepth = 16;
constexpr int kMaxJsonDepth = 4 * kMaxDepth;  // the JSON text has several brackets for each node
constexpr size_t kMaxTextBytes = 1 << 20;
constexpr uint32_t kMaxImageSide = 2048;
constexpr size_t kMaxPixelBytes = 16 << 20;

constexpr std::string_view kAllowedComponents[] = {
    "Widget",        "Sprite", "Label",      "Particles",   "Panel",     "Button",          "Anchor",
    "ScreenAdaptor", "Grid",   "SideBySide", "PlacedTween", "Countdown", "PromotionDlgCtr", "PromotBuyBtn"};
constexpr std::string_view kAllowedAtlases[] = {"kit", "items", "cues", "tables", "shop"};
constexpr std::string_view kAllowedActionPrefix = "PromotionDlgCtr.";

template <class List>
bool Contains(const List& list, std::string_view name) {
  return std::find(std::begin(list), std::end(list), name) != std::end(list);
}

template <class... A>
[[noreturn]] void Refuse(fmt::format_string<A...> text, A&&... values) {
  throw std::runtime_error(fmt::format(text, std::forward<A>(values)...));
}

/// Refuses a package that uses layouts outside common/. Also limits the number of uses, because each use adds
/// the text of the layout.
void ValidateUses(const Json& json, int& useCount) {
  // Looks at objects on every level, also inside the values of components. `useCount` is shared by
  // the whole recursion: the 400th use still passes, the next one is refused.
  if (json.is_object())
    if (const auto use = json.find("use"); use != json.end()) {
      if (!use->is_string() || !use->get_ref<const std::string&>().starts_with("common/"))
        Refuse("it uses the layout {}, which is not in common/", use->dump());
      if (++useCount > kMaxNodes) Refuse("it has more than {} nodes", kMaxNodes);
    }
  // Covers arrays and objects; for an object, the loop runs over its values. The recursion can't
  // get too deep, because the parser has already refused such a text.
  if (json.is_structured())
    for (const auto& value : json) ValidateUses(value, useCount);
}

/// Checks the values of each component as the loader would read them.
class LayoutValidator : public FieldVisitor {
 public:
  explicit LayoutValidator(std::string_view package) : package_(package) {}

  // The first node has depth 0, so depths 0 to 15 are allowed. `nodeCount_` is never reset and
  // counts the whole tree, so each layout needs its own validator.
  void CheckNode(const LayoutPart& node, int depth = 0) {
    if (++nodeCount_ > kMaxNodes) Refuse("it has more than {} nodes", kMaxNodes);
    if (depth >= kMaxDepth) Refuse("its nodes are nested more than {} deep", kMaxDepth);
    for (const auto& component : node.components) {
      if (!Contains(kAllowedComponents, component.type))
        Refuse("it has the component {}, which is not allowed", component.type);
      // `reference` and `Text` use these two members, so they must be set before Fields runs.
      nodeDepth_ = depth;
      values_ = &component.values;
      // The component is made only to learn its fields: Fields calls the methods below with the
      // name of each field. They look up the JSON value by this name and ignore the value in the
      // object.
      component.make()->Fields(*this);
    }
    for (const auto& child : node.children) CheckNode(*child, depth + 1);
  }

 protected:
  // Fields of these types are accepted without a look at their values, because they can't name an
  // image, a material, an action or a node.
  void value(std::string_view, bool&) override {}
  void value(std::string_view, int&) override {}
  void value(std::string_view, int64_t&) override {}
  void value(std::string_view, float&) override {}
  void value(std::string_view, Vec2&) override {}
  void value(std::string_view, Vec3&) override {}
  void value(std::string_view, Vec4&) override {}
  void value(std::string_view, Color&) override {}
  void value(std::string_view, Curve&) override {}
  void enumeration(std::string_view, Enumeration) override {}

  void value(std::string_view name, std::string&) override {
    const std::string text = Text(name);
    if (text.empty()) return;
    if (name == "materialName") Refuse("it sets a material: {}", text);
    if (name != "spriteName") return;
    // The atlas is the part before the colon, or the whole text if there is none. In the package
    // "offer", "offer:back" and "shop:coin" pass, but "menu:logo" is refused.
    const auto atlas = text.substr(0, std::min(text.find(':'), text.size()));
    if (atlas != package_ && !Contains(kAllowedAtlases, atlas))
      Refuse("it uses an image from another package: {}", text);
  }
  void value(std::string_view name, Action&) override {
    if (const auto text = Text(name); !text.empty() && !text.starts_with(kAllowedActionPrefix))
      Refuse("it calls {}, which is not allowed", text);
  }
  void reference(std::string_view name, Reference) override {
    std::string path = Text(name) + "/";
    // "/" alone means that the field is empty.
    if (path.starts_with('/') && path != "/") Refuse("it has an absolute path: {}", path);
    // Follows the path from the node's own depth. From depth 1, "../title/" goes to 0 and back to
    // 1 and passes; "../../title/" reaches -1 and is refused. The test runs after each part, so a
    // path that leaves the layout and comes back is refused too.
    int depth = nodeDepth_;
    while (!path.empty()) {  // each part of the path ends with "/"
      depth += path.starts_with("../") ? -1 : 1;
      if (depth < 0) Refuse("its field {} refers to a node outside the layout", name);
      path.erase(0, path.find('/') + 1);
    }
  }
  void list(std::string_view name, List listField) override {
    const auto found = values_->find(name);
    if (found == values_->end() || !found->is_array()) return;
    // `visit` needs an entry. Its value doesn't matter, because `Text` reads the JSON entry.
    listField.resize(listField.field, 1);
    // While `listEntry_` is set, `Text` returns this entry for every name, so the methods above
    // check list entries like single fields. It must be null again afterwards, or the next fields
    // would read the last entry.
    for (const Json& entry : *found) {
      listEntry_ = &entry;
      listField.visit(listField.field, 0, *this, name);
    }
    listEntry_ = nullptr;
  }

 private:
  // Returns an empty text if the value is missing or isn't a string; the callers treat both like
  // an empty field.
  std::string Text(std::string_view name) const {
    const Json* value = listEntry_;
    if (!value)
      if (const auto found = values_->find(name); found != values_->end()) value = &*found;
    return value && value->is_string() ? value->get<std::string>() : "";
  }

  std::string_view package_;
  const Json* values_ = nullptr;
  const Json* listEntry_ = nullptr;  // the current entry, while a list is checked
  int nodeDepth_ = 0, nodeCount_ = 0;
};

/// Checks the sizes in the headers of the images, because a small file can need a lot of memory.
void ValidateImages(const Bundle& bundle) {
  // The parts of a PNG header that matter here, in bytes from the start of the file.
  constexpr size_t kWidthPosition = 16, kHeightPosition = 20, kHeaderSize = 24;
  size_t bytes = 0;
  for (const auto& name : bundle.names()) {
    if (!name.ends_with(".png")) continue;
    const std::string header = bundle.file(name).value_or("").substr(0, kHeaderSize);
    // Reads four bytes, the highest first: 0, 0, 4, 0 give 4 * 256 = 1024. Without the cast to
    // uint8_t, a byte above 127 could become negative and spoil the higher bits.
    const auto number = [&header](size_t at) {
      uint32_t value = 0;
      for (size_t i = 0; i < 4; ++i) value = value << 8 | uint8_t(header[at + i]);
      return value;
    };
    // This must come before the calls of `number`, which read up to byte 23 of the header.
    if (header.size() < kHeaderSize || !header.starts_with("\x89PNG")) Refuse("{} is not an image", name);
    const uint32_t width = number(kWidthPosition), height = number(kHeightPosition);
    // An image of 2048 x 2048 needs exactly 16 MB, the limit for all images together, so one such
    // image passes if it is the only one. With limited sides, the sum can't overflow either.
    if (width > kMaxImageSide || height > kMaxImageSide) Refuse("{} is {} x {} large", name, width, height);
    bytes += size_t(width) * height * 4;  // red, green, blue, alpha
  }
  if (bytes > kMaxPixelBytes) Refuse("its images need {} MB", bytes >> 20);
}

}  // namespace

std::string ValidateLayout(std::string_view json, const std::string& name) {
  try {
    if (json.size() > kMaxTextBytes) Refuse("its text is {} KB long", json.size() >> 10);
    // Runs while the text is parsed, so a text with too many levels is refused before ValidateUses
    // goes through it recursively.
    const auto checkDepth = [](int depth, Json::parse_event_t, Json&) {
      if (depth >= kMaxJsonDepth) Refuse("it is nested too deep");
      return true;  // keep the parsed value
    };
    int useCount = 0;
    // Must run before readLayoutText, so that the number of uses is limited before their layouts
    // are added. The nodes are counted later, in CheckNode, and so include the added ones.
    ValidateUses(Json::parse(json, checkDepth, /*allow_exceptions=*/true, /*ignore_comments=*/true),
                 useCount);
    std::vector<std::string> faults;
    const auto layout = readLayoutText(json, name, &faults);
    // Only the first fault is reported. `layout` is used only if there is none.
    if (!faults.empty()) return faults[0];
    LayoutValidator(name).CheckNode(*layout);
    return "";
  } catch (const std::exception& fault) {
    return fault.what();
  }
}

std::optional<BundleLayout> ReadBundleLayout(const std::string& bundleFile, const std::string& name) {
  const auto refuse = [&name](std::string_view why) -> std::optional<BundleLayout> {
    Debuger::LogWarning("BundleLayout", "{} is refused: {}", name, why);
    return {};
  };
  const auto bundle = openBundle(bundleFile);
  if (!bundle) return {};  // openBundle has logged the error
  // The layout must have the same name as the package: "offer" needs "offer.json".
  const auto json = bundle->file(name + ".json");
  if (!json) return refuse("it has no layout with the package's name");
  if (Contains(kAllowedAtlases, name) || fileExists(assetRoot() + "/atlas/" + name + ".json") ||
      fileExists(assetRoot() + "/atlas/later/" + name + ".json"))
    return refuse("its images would replace images of the game");
  if (const auto fault = ValidateLayout(*json, name); !fault.empty()) return refuse(fault);
  try {
    ValidateImages(*bundle);
  } catch (const std::exception& fault) {
    return refuse(fault.what());
  }
  // The atlas is made last, when the sizes of its images are known to be within the limits.
  return BundleLayout{*json, bundle->atlas(name)};
}
