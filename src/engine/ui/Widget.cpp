#include "engine/ui/Widget.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "engine/base/Log.h"
#include "engine/draw/Renderer.h"
#include "engine/scene/Node.h"
#include "engine/scene/Resources.h"
#include "engine/ui/Painter.h"
#include "engine/ui/Panel.h"
#include "engine/ui/ShapedText.h"

namespace {
constexpr std::string_view kPivots[] = {"Center",  "Left",     "Right",      "Top",        "Bottom",
                                        "TopLeft", "TopRight", "BottomLeft", "BottomRight"};
constexpr std::string_view kDrawn[] = {"Simple", "Stretched", "Filled"};
constexpr std::string_view kFills[] = {"LeftToRight", "RightToLeft", "BottomToTop",
                                       "TopToBottom", "Clockwise",   "CounterClockwise"};

std::array<Vec3, 4> cornersOf(const Node& node, Rect r) {
  const Mat4& m = node.worldMatrix();
  const auto at = [&](float x, float y) { return Vec3(m * Vec4(x, y, 0, 1)); };
  return {at(r.x, r.y), at(r.x, r.y + r.h), at(r.x + r.w, r.y + r.h), at(r.x + r.w, r.y)};
}

/// `part`: what the quad covers of its widget.
Painter::Quad quadOf(const std::array<Vec3, 4>& c, Rect uv, Rect part) {
  return {{{c[0], {uv.x, uv.y}, {part.x, part.y}},
           {c[1], {uv.x, uv.y + uv.h}, {part.x, part.y + part.h}},
           {c[2], {uv.x + uv.w, uv.y + uv.h}, {part.x + part.w, part.y + part.h}},
           {c[3], {uv.x + uv.w, uv.y}, {part.x + part.w, part.y}}}};
}
}  // namespace

std::span<const std::string_view> EnumNames(Pivot) { return kPivots; }
std::span<const std::string_view> EnumNames(Drawn) { return kDrawn; }
std::span<const std::string_view> EnumNames(Fill) { return kFills; }

Panel* Widget::panel() const { return node().above<Panel>(); }

Rect Widget::rectOf(Vec2 size) const {
  float x = -0.5f, y = -0.5f;
  if (pivot == Pivot::Left || pivot == Pivot::TopLeft || pivot == Pivot::BottomLeft) x = 0;
  if (pivot == Pivot::Right || pivot == Pivot::TopRight || pivot == Pivot::BottomRight) x = -1;
  if (pivot == Pivot::Bottom || pivot == Pivot::BottomLeft || pivot == Pivot::BottomRight) y = 0;
  if (pivot == Pivot::Top || pivot == Pivot::TopLeft || pivot == Pivot::TopRight) y = -1;
  return {x * size.x, y * size.y, size.x, size.y};
}

std::array<Vec3, 4> Widget::worldCorners() const { return cornersOf(node(), localRect()); }

float Widget::shownAlpha() const {
  if (!active()) return 0;
  float shown = 1;
  for (const Node* at = &node(); at; at = at->parent())
    for (auto& component : at->components()) {
      if (const Widget* widget = component->asWidget()) shown *= widget->color.a;
      if (const Panel* panel = component->asPanel()) shown *= panel->alpha;
    }
  return shown;
}

void Anchor::Apply() {
  Widget* widget = node().get<Widget>();
  if (!widget) return;
  Rect target;
  if (toScreen || !node().parent()) {
    // The screen's rectangle, seen from the parent: where its middle stands, and at what scale.
    Vec2 middle(0), scale(1);
    for (const Node* at = node().parent(); at && !at->get<UIRoot>(); at = at->parent()) {
      middle = Vec2(at->position()) + Vec2(at->scale()) * middle;
      scale *= Vec2(at->scale());
    }
    if (scale.x <= 0 || scale.y <= 0) return;
    const Vec2 size = Vec2(UIRoot::screenWidth(), 480) / scale,
               low = Vec2(-UIRoot::screenWidth() / 2, -240) - middle;
    target = {low.x / scale.x, low.y / scale.y, size.x, size.y};
  } else if (const Widget* parent = node().parent()->get<Widget>()) {
    target = parent->localRect();
  } else {
    return;
  }
  const Rect now = widget->localRect();
  const Vec3 place = node().position();
  float l = place.x + now.x, b = place.y + now.y, r = l + now.w, t = b + now.h;
  if (left >= 0) l = target.x + left * target.w + offset.x;
  if (bottom >= 0) b = target.y + bottom * target.h + offset.y;
  if (right >= 0) r = target.x + right * target.w + offset.z;
  if (top >= 0) t = target.y + top * target.h + offset.w;
  // One edge alone moves the widget; two opposite ones also size it.
  if (left >= 0 && right < 0) r = l + now.w;
  if (right >= 0 && left < 0) l = r - now.w;
  if (bottom >= 0 && top < 0) t = b + now.h;
  if (top >= 0 && bottom < 0) b = t - now.h;
  widget->size = {r - l, t - b};
  const Rect rect = widget->localRect();
  node().setPosition({l - rect.x, b - rect.y, place.z});
}

// ---- sprites

void Sprite::Create() {
  Widget::Create();
  if (!material && !materialName.empty()) material = Material::named(materialName);
}

void Sprite::fitInto(float side) {
  size = naturalSize();
  const float longest = std::max(size.x, size.y);
  if (longest > side) size *= side / longest;
}

void Sprite::setSprite(std::string_view name) {
  if (spriteName != name) spriteName = name;
}

const Atlases::Found& Sprite::art() const {
  if (artVersion_ != atlases().version() || artName_ != spriteName) {
    art_ = spriteName.empty() ? Atlases::Found{} : atlases().find(spriteName);
    artName_ = spriteName;
    artVersion_ = atlases().version();
  }
  return art_;
}
bool Sprite::hasArt() const { return art().sprite != nullptr; }
Vec2 Sprite::naturalSize() const { return hasArt() ? art().sprite->size : Vec2(0); }

void Sprite::paintMissing(Painter& painter, float alpha) const {
  if (spriteName.empty()) return;
  static std::set<std::string>& told = *new std::set<std::string>;
  if (told.insert(spriteName).second)
    logLine(LogLevel::Warning, "Sprite", "no picture " + spriteName + " for " + node().path());
  if (!marksMissing) return;
  const ShapedText text(spriteName, {.weight = Weight::SemiBold, .literal = true});
  const auto line = text.lines().front();
  const Rect r = localRect();
  const Glyph& solid = fonts().solid();
  if (!solid.texture) return;
  const auto quad = [&](Rect place, Rect uv) { return quadOf(cornersOf(node(), place), uv, {}); };
  const float shown = color.a * alpha;
  painter.glyph(*solid.texture, quad(r, solid.uv), {0.85f, 0.1f, 0.5f, 0.45f * shown}, 2, 0);
  const float em = std::min({14.0f, r.h * 0.8f, 0.94f * r.w / std::max(line.width, 0.1f)});
  const float sharpness =
      std::max(1.2f, Fonts::kRange * em * node().worldScale().y * painter.pixelsPerUnit());
  const Vec2 start{r.center().x - line.width * em / 2, r.center().y - em * Fonts::kCapHeight / 2};
  std::vector<ShapedText::Placed> letters;
  text.place(line, letters);
  for (const auto& letter : letters) {
    const Glyph& glyph = fonts().glyph(letter.font, letter.glyph);
    if (!glyph.texture || glyph.colored) continue;
    const Rect place{start.x + (letter.at.x + glyph.place.x) * em,
                     start.y + (letter.at.y + glyph.place.y) * em, glyph.place.w * em, glyph.place.h * em};
    painter.glyph(*glyph.texture, quad(place, glyph.uv), {1, 1, 1, shown}, sharpness, 0);
  }
}

void Sprite::Paint(Painter& painter, float alpha) {
  if (size.x == 0 || size.y == 0) return;
  const auto& found = art();
  if (!found.sprite) return paintMissing(painter, alpha);
  const AtlasSprite& s = *found.sprite;
  const Texture& texture = *found.atlas->page(s.page);
  const Color tint = this->tint(alpha);
  const Rect r = localRect();

  // Lines of the art, in its own units, and where they land in the widget.
  const auto draw = [&](Rect art, Rect to) {  // both clipped to the packed part
    const float x0 = std::max(art.x, s.trimmed.x), x1 = std::min(art.x + art.w, s.trimmed.x + s.trimmed.w);
    const float y0 = std::max(art.y, s.trimmed.y), y1 = std::min(art.y + art.h, s.trimmed.y + s.trimmed.h);
    if (x1 <= x0 || y1 <= y0 || art.w <= 0 || art.h <= 0) return;
    const float sx = to.w / art.w, sy = to.h / art.h;
    Rect place{to.x + (x0 - art.x) * sx, to.y + (y0 - art.y) * sy, (x1 - x0) * sx, (y1 - y0) * sy};
    Rect uv{s.uv.x + (x0 - s.trimmed.x) / s.trimmed.w * s.uv.w,
            s.uv.y + (y0 - s.trimmed.y) / s.trimmed.h * s.uv.h, (x1 - x0) / s.trimmed.w * s.uv.w,
            (y1 - y0) / s.trimmed.h * s.uv.h};
    if (flipX) {
      place.x = 2 * r.x + r.w - place.x - place.w;
      uv = {uv.x + uv.w, uv.y, -uv.w, uv.h};
    }
    const Rect part{(place.x - r.x) / r.w, (place.y - r.y) / r.h, place.w / r.w, place.h / r.h};
    painter.picture(texture, quadOf(cornersOf(node(), place), uv, part), tint, material.get());
  };

  const Vec4 b = s.border;
  if (drawn == Drawn::Simple || (drawn == Drawn::Stretched && b == Vec4(0)))
    return draw({0, 0, s.size.x, s.size.y}, r);

  if (drawn == Drawn::Stretched || (drawn == Drawn::Filled && fill <= Fill::TopToBottom)) {
    // A bar fills by its length: rounded ends stay round, so a stretched frame of the filled part is drawn.
    Rect full = r;
    if (drawn == Drawn::Filled) {
      const float part = std::clamp(fillAmount, 0.0f, 1.0f);
      if (part <= 0) return;
      const bool sideways = fill == Fill::LeftToRight || fill == Fill::RightToLeft;
      if (b == Vec4(0)) {  // no borders: cut the picture off
        Rect art{0, 0, s.size.x, s.size.y};
        if (sideways) {
          art.w *= part;
          full.w *= part;
          if (fill == Fill::RightToLeft) art.x = s.size.x - art.w, full.x = r.x + r.w - full.w;
        } else {
          art.h *= part;
          full.h *= part;
          if (fill == Fill::TopToBottom) art.y = s.size.y - art.h, full.y = r.y + r.h - full.h;
        }
        return draw(art, full);
      }
      if (sideways) {
        full.w = std::max(r.w * part, std::min(r.w, b.x + b.z));
        if (fill == Fill::RightToLeft) full.x = r.x + r.w - full.w;
      } else {
        full.h = std::max(r.h * part, std::min(r.h, b.y + b.w));
        if (fill == Fill::TopToBottom) full.y = r.y + r.h - full.h;
      }
    }
    // Never smaller than its borders together: then the whole is scaled.
    const float shrink =
        std::min({1.0f, b.x + b.z > 0 ? full.w / (b.x + b.z) : 1, b.y + b.w > 0 ? full.h / (b.y + b.w) : 1});
    // Fixed height: corners keep their shape
    const float fixedH = b.y + b.w == 0 ? full.h / s.size.y : shrink;
    const float fixedW = b.x + b.z == 0 ? full.w / s.size.x : shrink;
    const float cornerW = b.y + b.w == 0 ? fixedH : shrink, cornerH = b.x + b.z == 0 ? fixedW : shrink;
    const float ax[4] = {0, b.x, s.size.x - b.z, s.size.x}, ay[4] = {0, b.w, s.size.y - b.y, s.size.y};
    const float fit = b.x + b.z > 0 ? std::min(1.0f, full.w / ((b.x + b.z) * cornerW)) : 1;
    const float tx[4] = {full.x, full.x + b.x * cornerW * fit, full.x + full.w - b.z * cornerW * fit,
                         full.x + full.w};
    const float ty[4] = {full.y, full.y + b.w * cornerH, full.y + full.h - b.y * cornerH, full.y + full.h};
    for (int y = 0; y < 3; ++y)
      for (int x = 0; x < 3; ++x)
        draw({ax[x], ay[y], ax[x + 1] - ax[x], ay[y + 1] - ay[y]},
             {tx[x], ty[y], tx[x + 1] - tx[x], ty[y + 1] - ty[y]});
    return;
  }

  // A ring: the rectangle is cut into a fan from its middle, beginning at the top.
  const float part = std::clamp(fillAmount, 0.0f, 1.0f);
  constexpr float kTurn = 6.2831853f;
  const auto rim = [&](float turn) {  // on the edge of a square of -1..1, clockwise from the top
    const float a = turn * kTurn, x = std::sin(a), y = std::cos(a), m = std::max(std::abs(x), std::abs(y));
    return Vec2(x / m, y / m);
  };
  const float stops[] = {0, 0.125f, 0.375f, 0.625f, 0.875f, 1};
  const Mat4& m = node().worldMatrix();
  const auto corner = [&](Vec2 p) {
    if (fill == Fill::CounterClockwise) p.x = -p.x;
    const Vec2 art{(p.x * 0.5f + 0.5f) * s.size.x, (p.y * 0.5f + 0.5f) * s.size.y};
    const Vec2 inPart{std::clamp((art.x - s.trimmed.x) / s.trimmed.w, 0.0f, 1.0f),
                      std::clamp((art.y - s.trimmed.y) / s.trimmed.h, 0.0f, 1.0f)};
    const Vec2 kept{s.trimmed.x + inPart.x * s.trimmed.w, s.trimmed.y + inPart.y * s.trimmed.h};
    const Vec2 at{r.x + kept.x / s.size.x * r.w, r.y + kept.y / s.size.y * r.h};
    return Painter::Corner{Vec3(m * Vec4(at.x, at.y, 0, 1)),
                           {s.uv.x + inPart.x * s.uv.w, s.uv.y + inPart.y * s.uv.h}};
  };
  for (int i = 0; i < 5 && stops[i] < part; ++i) {
    const auto a = corner(rim(stops[i])), b2 = corner(rim(std::min(stops[i + 1], part))),
               middle = corner({0, 0});
    painter.picture(texture, {middle, a, b2, middle}, tint, material.get());
  }
}

void Picture::Create() {
  Widget::Create();
  if (!material && !materialName.empty()) material = Material::named(materialName);
}

void Picture::Paint(Painter& painter, float alpha) {
  if (!texture && !textureName.empty()) texture = findTexture(textureName);
  static const auto blank = Texture::make(Pixels{1, 1, {255, 255, 255, 255}});
  if (!texture && !material) return;
  painter.picture(texture ? *texture : *blank, quadOf(worldCorners(), {0, 0, 1, 1}, {0, 0, 1, 1}),
                  tint(alpha), material.get());
}

// ---- for the layout check

void Sprite::Check(const LayoutFault& fault) {
  if (!spriteName.empty() && !hasArt()) fault("spriteName", "no sprite " + spriteName);
}
void Picture::Check(const LayoutFault& fault) {
  if (!textureName.empty() && !findTexture(textureName)) fault("textureName", "no picture " + textureName);
}
