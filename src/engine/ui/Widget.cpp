#include "engine/ui/Widget.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "engine/base/Log.h"
#include "engine/draw/Renderer.h"
#include "engine/scene/Node.h"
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

/// `covered`: the rectangle that the quad covers, relative to the widget: 0 to 1.
Painter::Quad quadOf(const std::array<Vec3, 4>& c, Rect uv, Rect covered) {
  const float right = covered.x + covered.w, top = covered.y + covered.h;
  return {{{c[0], {uv.x, uv.y}, {covered.x, covered.y}},
           {c[1], {uv.x, uv.y + uv.h}, {covered.x, top}},
           {c[2], {uv.x + uv.w, uv.y + uv.h}, {right, top}},
           {c[3], {uv.x + uv.w, uv.y}, {right, covered.y}}}};
}
}  // namespace

std::span<const std::string_view> EnumNames(Pivot) { return kPivots; }
std::span<const std::string_view> EnumNames(Drawn) { return kDrawn; }
std::span<const std::string_view> EnumNames(Fill) { return kFills; }

Panel* Widget::panel() const { return node().above<Panel>(); }

Rect Widget::rectOf(Vec2 size) const {
  float x = -0.5f, y = -0.5f;  // of the lower left corner, relative to the size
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
    // Convert the screen's rectangle to the space of the parent.
    Vec2 parentPosition(0), scale(1);
    for (const Node* at = node().parent(); at && !at->get<UIRoot>(); at = at->parent()) {
      parentPosition = Vec2(at->position()) + Vec2(at->scale()) * parentPosition;
      scale *= Vec2(at->scale());
    }
    if (scale.x <= 0 || scale.y <= 0) return;
    const Vec2 screen{UIRoot::screenWidth(), UIRoot::kScreenHeight};
    const Vec2 size = screen / scale, lowerLeft = (-screen / 2.0f - parentPosition) / scale;
    target = {lowerLeft.x, lowerLeft.y, size.x, size.y};
  } else if (const Widget* parent = node().parent()->get<Widget>()) {
    target = parent->localRect();
  } else {
    return;
  }
  const Rect old = widget->localRect();
  const Vec3 position = node().position();
  float l = position.x + old.x, b = position.y + old.y, r = l + old.w, t = b + old.h;
  if (left >= 0) l = target.x + left * target.w + offset.x;
  if (bottom >= 0) b = target.y + bottom * target.h + offset.y;
  if (right >= 0) r = target.x + right * target.w + offset.z;
  if (top >= 0) t = target.y + top * target.h + offset.w;
  // A single anchored edge moves the widget; two opposite edges also resize it.
  if (left >= 0 && right < 0) r = l + old.w;
  if (right >= 0 && left < 0) l = r - old.w;
  if (bottom >= 0 && top < 0) t = b + old.h;
  if (top >= 0 && bottom < 0) b = t - old.h;
  widget->size = {r - l, t - b};
  const Rect resized = widget->localRect();
  node().setPosition({l - resized.x, b - resized.y, position.z});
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
  static std::set<std::string>& reportedSprites = *new std::set<std::string>;
  if (reportedSprites.insert(spriteName).second)
    logLine(LogLevel::Warning, "Sprite", "no sprite " + spriteName + " for " + node().path());
  if (!marksMissing) return;
  const ShapedText text(spriteName, {.weight = Weight::SemiBold, .literal = true});
  const auto line = text.lines().front();
  const Rect r = localRect();
  const Glyph& solid = fonts().solid();
  if (!solid.texture) return;
  const auto quad = [&](Rect rect, Rect uv) { return quadOf(cornersOf(node(), rect), uv, /*covered=*/{}); };
  const float finalAlpha = color.a * alpha;
  const Color pink{0.85f, 0.1f, 0.5f, 0.45f * finalAlpha};
  painter.glyph(*solid.texture, quad(r, solid.uv), pink, /*sharpness=*/2, /*grow=*/0);
  // As large as fits the box, but at most 14 units
  const float em = std::min({14.0f, r.h * 0.8f, 0.94f * r.w / std::max(line.width, 0.1f)});
  const float sharpness = std::max(
      Fonts::kMinSharpness, Fonts::kDistanceRange * em * node().worldScale().y * painter.pixelsPerUnit());
  const Vec2 start{r.center().x - line.width * em / 2, r.center().y - em * Fonts::kCapHeight / 2};
  std::vector<ShapedText::PlacedGlyph> letters;
  text.placeGlyphs(line, letters);
  for (const auto& letter : letters) {
    const Glyph& glyph = fonts().glyph(letter.font, letter.glyph);
    if (!glyph.texture || glyph.colored) continue;
    const Rect rect{start.x + (letter.at.x + glyph.rect.x) * em, start.y + (letter.at.y + glyph.rect.y) * em,
                    glyph.rect.w * em, glyph.rect.h * em};
    painter.glyph(*glyph.texture, quad(rect, glyph.uv), {1, 1, 1, finalAlpha}, sharpness, /*grow=*/0);
  }
}

namespace {
/// Returns a point on the edge of the square from -1 to 1. `turn` runs clockwise, from 0 at the top to 1.
Vec2 pointOnSquare(float turn) {
  constexpr float kFullTurn = 6.2831853f;
  const float radians = turn * kFullTurn, x = std::sin(radians), y = std::cos(radians);
  return Vec2(x, y) / std::max(std::abs(x), std::abs(y));
}

/// Returns the filled part of a bar: `length` units of `rect`, at the side where filling begins.
Rect filledEnd(Rect rect, Fill fill, float length) {
  if (fill == Fill::RightToLeft) rect.x = rect.x + rect.w - length;
  if (fill == Fill::TopToBottom) rect.y = rect.y + rect.h - length;
  const bool sideways = fill == Fill::LeftToRight || fill == Fill::RightToLeft;
  if (sideways)
    rect.w = length;
  else
    rect.h = length;
  return rect;
}

/// Draws a sprite's art into its widget. Positions in the art are in units of the art.
struct SpriteBrush {
  const Sprite& sprite;
  const AtlasSprite& art;
  const Texture& page;
  Painter& painter;
  Color tint;
  Rect widget = sprite.localRect();
  Rect wholeArt{0, 0, art.size.x, art.size.y};

  /// Draws the rectangle `from` of the art into the rectangle `to` of the widget. Skips empty margins, which
  /// aren't in the atlas.
  void drawPiece(Rect from, Rect to) const {
    const Rect packed = art.trimmed;
    // The part of `from` that is in the atlas
    const float x0 = std::max(from.x, packed.x), x1 = std::min(from.x + from.w, packed.x + packed.w);
    const float y0 = std::max(from.y, packed.y), y1 = std::min(from.y + from.h, packed.y + packed.h);
    if (x1 <= x0 || y1 <= y0 || from.w <= 0 || from.h <= 0) return;
    const float scaleX = to.w / from.w, scaleY = to.h / from.h;
    Rect target{to.x + (x0 - from.x) * scaleX, to.y + (y0 - from.y) * scaleY, (x1 - x0) * scaleX,
                (y1 - y0) * scaleY};
    Rect uv{art.uv.x + (x0 - packed.x) / packed.w * art.uv.w,
            art.uv.y + (y0 - packed.y) / packed.h * art.uv.h, (x1 - x0) / packed.w * art.uv.w,
            (y1 - y0) / packed.h * art.uv.h};
    if (sprite.flipX) {
      target.x = 2 * widget.x + widget.w - target.x - target.w;
      uv = {uv.x + uv.w, uv.y, -uv.w, uv.h};
    }
    const Rect covered{(target.x - widget.x) / widget.w, (target.y - widget.y) / widget.h,
                       target.w / widget.w, target.h / widget.h};
    painter.picture(page, quadOf(cornersOf(sprite.node(), target), uv, covered), tint, sprite.material.get());
  }

  /// Draws the corners of the art unchanged, and stretches the parts between them.
  void drawStretched(Rect to) const {
    const float left = art.border.x, top = art.border.y, right = art.border.z, bottom = art.border.w;
    const float sides = left + right, ends = top + bottom;
    // If the opposite borders don't fit side by side, scale them down.
    const float shrink = std::min({1.0f, sides > 0 ? to.w / sides : 1, ends > 0 ? to.h / ends : 1});
    // Art with borders only at the left and right is scaled to the full height, and its borders are scaled by
    // the same factor, so that round ends stay round. The same goes for borders only at the top and bottom.
    const float scaleX = ends == 0 ? to.h / art.size.y : shrink;
    const float scaleY = sides == 0 ? to.w / art.size.x : shrink;
    // Scaled to the full height, the left and right borders may be wider than the widget.
    const float fit = sides > 0 ? std::min(1.0f, to.w / (sides * scaleX)) : 1;
    const float fromX[] = {0, left, art.size.x - right, art.size.x};
    const float fromY[] = {0, bottom, art.size.y - top, art.size.y};
    const float toX[] = {to.x, to.x + left * scaleX * fit, to.x + to.w - right * scaleX * fit, to.x + to.w};
    const float toY[] = {to.y, to.y + bottom * scaleY, to.y + to.h - top * scaleY, to.y + to.h};
    for (int y = 0; y < 3; ++y)
      for (int x = 0; x < 3; ++x)
        drawPiece({fromX[x], fromY[y], fromX[x + 1] - fromX[x], fromY[y + 1] - fromY[y]},
                  {toX[x], toY[y], toX[x + 1] - toX[x], toY[y + 1] - toY[y]});
  }

  /// Draws the filled part of a bar. Art with borders is drawn shorter, so that rounded ends stay round; art
  /// without borders is cut off.
  void drawBar(float part) const {
    const Vec4 b = art.border;
    const bool sideways = sprite.fill == Fill::LeftToRight || sprite.fill == Fill::RightToLeft;
    const float length = sideways ? widget.w : widget.h;
    if (b == Vec4(0))
      return drawPiece(filledEnd(wholeArt, sprite.fill, (sideways ? art.size.x : art.size.y) * part),
                       filledEnd(widget, sprite.fill, length * part));
    const float roundEnds = std::min(length, sideways ? b.x + b.z : b.y + b.w);
    drawStretched(filledEnd(widget, sprite.fill, std::max(length * part, roundEnds)));
  }

  /// Converts a point of the square from -1 to 1 into a corner of a quad. A point outside the packed part of
  /// the art is moved to its edge.
  Painter::Corner cornerAt(Vec2 p) const {
    if (sprite.fill == Fill::CounterClockwise) p.x = -p.x;
    const Rect packed = art.trimmed;
    const Vec2 at{(p.x * 0.5f + 0.5f) * art.size.x, (p.y * 0.5f + 0.5f) * art.size.y};
    const Vec2 inPacked{std::clamp((at.x - packed.x) / packed.w, 0.0f, 1.0f),
                        std::clamp((at.y - packed.y) / packed.h, 0.0f, 1.0f)};
    const Vec2 clamped{packed.x + inPacked.x * packed.w, packed.y + inPacked.y * packed.h};
    const Vec2 inWidget = Vec2(widget.x, widget.y) + clamped / art.size * Vec2(widget.w, widget.h);
    return {Vec3(sprite.node().worldMatrix() * Vec4(inWidget, 0, 1)),
            {art.uv.x + inPacked.x * art.uv.w, art.uv.y + inPacked.y * art.uv.h}};
  }

  /// Draws the part of the art that the hand of a clock has passed since it was at the top. Each quad is a
  /// triangle: two of its corners are the middle.
  void drawRing(float part) const {
    constexpr float kStops[] = {0, 0.125f, 0.375f, 0.625f, 0.875f, 1};  // the top, the four corners, the top
    const auto centre = cornerAt({0, 0});
    for (int i = 0; i < 5 && kStops[i] < part; ++i) {
      const auto from = cornerAt(pointOnSquare(kStops[i]));
      const auto to = cornerAt(pointOnSquare(std::min(kStops[i + 1], part)));
      painter.picture(page, {centre, from, to, centre}, tint, sprite.material.get());
    }
  }
};
}  // namespace

void Sprite::Paint(Painter& painter, float alpha) {
  if (size.x == 0 || size.y == 0) return;
  const auto& found = art();
  if (!found.sprite) return paintMissing(painter, alpha);
  const AtlasSprite& art = *found.sprite;
  const SpriteBrush brush{*this, art, *found.atlas->page(art.page), painter, tint(alpha)};
  if (drawn == Drawn::Filled) {
    const float part = std::clamp(fillAmount, 0.0f, 1.0f);
    const bool isRing = fill == Fill::Clockwise || fill == Fill::CounterClockwise;
    if (part <= 0) return;
    if (isRing)
      brush.drawRing(part);
    else
      brush.drawBar(part);
  } else if (drawn == Drawn::Stretched && art.border != Vec4(0)) {
    brush.drawStretched(brush.widget);
  } else {
    brush.drawPiece(brush.wholeArt, brush.widget);
  }
}

void Picture::Create() {
  Widget::Create();
  if (!material && !materialName.empty()) material = Material::named(materialName);
}

void Picture::Paint(Painter& painter, float alpha) {
  static const auto blank = Texture::make(Pixels{1, 1, {255, 255, 255, 255}});
  if (!texture && !material) return;
  painter.picture(texture ? *texture : *blank, quadOf(worldCorners(), {0, 0, 1, 1}, {0, 0, 1, 1}),
                  tint(alpha), material.get());
}

// ---- for the layout check

void Sprite::Check(const LayoutFault& fault) {
  if (!spriteName.empty() && !hasArt()) fault("spriteName", "no sprite " + spriteName);
}
