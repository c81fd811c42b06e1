#include "engine/ui/Label.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "engine/scene/Node.h"
#include "engine/ui/Painter.h"

namespace {
constexpr std::string_view kWeights[] = {"Regular", "SemiBold", "Bold", "ExtraBold"};
constexpr std::string_view kOverflows[] = {"Shrink", "Wrap", "Fit", "Clip"};
constexpr std::string_view kAligns[] = {"Auto", "Left", "Center", "Right"};
constexpr float kSmallestScale = 0.8f;     // a smaller text is a fault of the layout
constexpr float kSmallestCutScale = 0.6f;  // of a text that ends in "…" because it doesn't fit
constexpr float kTolerance = 0.01f;        // relative to the font size; too little to be seen
constexpr float kHeightTolerance = 0.15f;  // relative to the font size; lines are higher than their letters
constexpr float kLargeFontSize = 54;       // pixels; larger emojis need Fonts::glyph with `isLarge`
// Relative to Fonts::kDistanceRange. The images of glyphs have no margin for a wider outline.
constexpr float kWidestOutline = 0.48f;

Color inGrey(Color c) {
  const float light = 0.3f * c.r + 0.59f * c.g + 0.11f * c.b;
  return {light, light, light, c.a};
}
}  // namespace

std::span<const std::string_view> EnumNames(Weight) { return kWeights; }
std::span<const std::string_view> EnumNames(Overflow) { return kOverflows; }
std::span<const std::string_view> EnumNames(Align) { return kAligns; }

void Label::setText(std::string_view value) {
  if (text == value) return;
  text = value;
  size = currentLayout().box;
}

void Label::Create() {
  Widget::Create();
  size = currentLayout().box;
}

const ShapedText& Label::shaped() const {
  const ShapedText::Look look{.weight = weight,
                              .spacing = spacing / std::max(fontSize, 1.0f),
                              .literal = literal,
                              .capitals = capitals,
                              .oneLine = literal && overflow != Overflow::Wrap};
  if (text != shapedText_ || !(look == shapedLook_)) {
    shaped_ = ShapedText(text, look);
    shapedText_ = text;
    shapedLook_ = look;
    layoutKey_ = {};
  }
  return shaped_;
}

const Label::TextLayout& Label::currentLayout() const {
  const ShapedText& shapedText = shaped();
  // The key has 0 in place of the lengths that follow the text: they must not cause a new layout.
  const bool setsWidth = overflow == Overflow::Fit, setsHeight = setsWidth || overflow == Overflow::Wrap;
  const Vec2 givenSize{setsWidth ? 0 : size.x, setsHeight ? 0 : size.y};
  const LayoutKey key{givenSize, fontSize, lineSpacing, maxWidth, overflow};
  if (!(key == layoutKey_)) {
    computeLayout(shapedText);
    layoutKey_ = key;
  }
  return layout_;
}

void Label::computeLayout(const ShapedText& shapedText) const {
  layout_ = {};
  layout_.box = size;
  // The widths of lines and words are relative to the font size.
  const float available = size.x / std::max(fontSize, 0.01f);
  auto lines = shapedText.lines();
  const auto widestLine = [&] {
    float widest = 0;
    for (auto& line : lines) widest = std::max(widest, line.width);
    return widest;
  };
  const auto heightAt = [&](float scale) {
    return (float(lines.size()) - 1) * lineHeight() * scale + fontSize * scale;
  };
  // A number is only scaled down: wrapped or cut, it would be wrong.
  const auto isNumber = [&] { return text.find_first_not_of("-0123456789,") == text.npos; };
  bool isCut = false;

  if (overflow == Overflow::Wrap && available > 0) {
    lines = shapedText.lines(available);
    layout_.fits = widestLine() <= available + kTolerance;
    layout_.box.y = float(lines.size()) * lineHeight();
  } else if (overflow == Overflow::Fit) {
    if (maxWidth > 0) lines = shapedText.lines(maxWidth / fontSize);
    layout_.box = {widestLine() * fontSize, float(lines.size()) * lineHeight()};
  } else if (overflow == Overflow::Clip && available > 0) {
    isCut = widestLine() > available + kTolerance;
  } else if (available > 0 && widestLine() > available + kTolerance) {
    layout_.scale = available / widestLine();
    layout_.fits = layout_.scale >= kSmallestScale;
    if (!layout_.fits && !isNumber()) {
      // Wrap the text, and draw it as large as the height allows, but not smaller than half its size.
      const auto unwrapped = lines;
      const float widestWord = shapedText.widestWord();
      for (float scale = 1; scale > 0.5f && !layout_.fits; scale -= 0.04f) {
        if (widestWord > available / scale) continue;
        lines = shapedText.lines(available / scale);
        if (size.y > 0 && heightAt(scale) > size.y + kHeightTolerance * fontSize) continue;
        layout_.scale = scale;
        layout_.fits = true;
      }
      if (!layout_.fits) {
        lines = unwrapped;
        layout_.scale = std::max(available / widestLine(), kSmallestCutScale);
        isCut = widestLine() * layout_.scale > available + kTolerance;
      }
      // A text that had to become smaller than 80 % is drawn, but the layout check reports it.
      layout_.fits = layout_.fits && layout_.scale >= kSmallestScale - 0.001f;  // `scale` has rounding errors
    }
  }

  const float cutWidth = isCut ? available / layout_.scale : 0;
  auto& glyphs = layout_.glyphs;
  for (auto line : lines) {
    const size_t first = glyphs.size();
    if (!isCut || line.width <= cutWidth) {
      layout_.end = shapedText.placeGlyphs(line, glyphs);
    } else {
      // Replace the end of the line with "…". In Arabic, the end is at the left.
      const ShapedText dots("…", {.weight = weight, .literal = true});
      const auto dotLine = dots.lines().front();
      line = shapedText.cut(line, cutWidth - dotLine.width);
      const auto add = [&](const ShapedText& source, const ShapedText::Line& part, float x) {
        const size_t begin = glyphs.size();
        source.placeGlyphs(part, glyphs);
        for (size_t i = begin; i < glyphs.size(); ++i) glyphs[i].at.x += x;
      };
      if (shapedText.rightToLeft()) {
        add(dots, dotLine, 0);
        add(shapedText, line, dotLine.width);
      } else {
        add(shapedText, line, 0);
        add(dots, dotLine, line.width);
      }
      line.width += dotLine.width;
    }
    layout_.lines.push_back({first, glyphs.size() - first, line.width * fontSize * layout_.scale});
  }
}

Vec2 Label::textSize(float lineWidth) const {
  if (text.empty()) return Vec2(0);
  const auto lines = shaped().lines(lineWidth / std::max(fontSize, 0.01f));
  float widest = 0;
  for (auto& line : lines) widest = std::max(widest, line.width);
  return {widest * fontSize, float(lines.size()) * lineHeight()};
}

Align Label::usedAlign() const {
  if (align != Align::Auto) return align;
  if (pivot == Pivot::Left || pivot == Pivot::TopLeft || pivot == Pivot::BottomLeft) return Align::Left;
  if (pivot == Pivot::Right || pivot == Pivot::TopRight || pivot == Pivot::BottomRight) return Align::Right;
  return Align::Center;
}

Vec2 Label::baseline(size_t line) const {
  const TextLayout& layout = currentLayout();
  const Rect r = rectOf(layout.box);
  const float width = layout.lines[line].width;
  float x = r.x + (r.w - width) / 2;
  if (usedAlign() == Align::Left) x = r.x;
  if (usedAlign() == Align::Right) x = r.x + r.w - width;
  // Capital letters are in the middle of their line, so that a single line is in the middle of its widget.
  const float step = lineHeight() * layout.scale, height = step * float(layout.lines.size());
  float top = r.y + (r.h + height) / 2;
  if (pivot == Pivot::Top || pivot == Pivot::TopLeft || pivot == Pivot::TopRight) top = r.y + r.h;
  if (pivot == Pivot::Bottom || pivot == Pivot::BottomLeft || pivot == Pivot::BottomRight) top = r.y + height;
  return {x, top - (float(line) + 0.5f) * step - fontSize * layout.scale * Fonts::kCapHeight / 2};
}

Vec2 Label::caretPosition() const {
  constexpr float kGap = 1.5f;  // between the letter and the caret, design units
  const TextLayout& layout = currentLayout();
  const float x = layout.end.x * fontSize * layout.scale + (layout.end.toLeft ? -kGap : kGap);
  return baseline(layout.lines.size() - 1) + Vec2(x, 0);
}

void Label::Paint(Painter& painter, float alpha) {
  const TextLayout& layout = currentLayout();
  size = layout.box;
  if (layout.glyphs.empty()) return;
  const float em = fontSize * layout.scale;
  const Mat4& world = node().worldMatrix();
  const Vec3 right = Vec3(world[0]), up = Vec3(world[1]), origin = Vec3(world[3]);
  const float emInPixels = em * glm::length(up) * painter.pixelsPerUnit();
  const float sharpness = std::max(Fonts::kMinSharpness, Fonts::kDistanceRange * emInPixels);
  const bool isLarge = emInPixels > kLargeFontSize;
  const auto quad = [&](Rect r, Rect uv) {
    const Vec3 corner = origin + right * r.x + up * r.y, width = right * r.w, height = up * r.h;
    return Painter::Quad{{{corner, {uv.x, uv.y}},
                          {corner + height, {uv.x, uv.y + uv.h}},
                          {corner + width + height, {uv.x + uv.w, uv.y + uv.h}},
                          {corner + width, {uv.x + uv.w, uv.y}}}};
  };
  const Color textColor = (grey() ? inGrey(color) : color).withAlpha(color.a * alpha);

  for (const bool isOutline : {true, false}) {  // all outlines first, so that none covers a letter
    if (isOutline && outline <= 0) continue;
    const float grow = isOutline ? std::min(outline / (Fonts::kDistanceRange * em), kWidestOutline) : 0;
    for (size_t l = 0; l < layout.lines.size(); ++l) {
      const Vec2 start = baseline(l);
      const auto& line = layout.lines[l];
      for (size_t i = line.first; i < line.first + line.count; ++i) {
        const auto& placed = layout.glyphs[i];
        const Glyph& glyph = fonts().glyph(placed.font, placed.glyph, isLarge);
        if (!glyph.texture || (isOutline && glyph.colored)) continue;
        const Rect rect{start.x + (placed.at.x + glyph.rect.x) * em,
                        start.y + (placed.at.y + glyph.rect.y) * em, glyph.rect.w * em, glyph.rect.h * em};
        if (glyph.colored) {
          // A black tint draws the emoji in greys.
          painter.picture(*glyph.texture, quad(rect, glyph.uv),
                          grey() ? Color{0, 0, 0, textColor.a} : Color{1, 1, 1, textColor.a});
          continue;
        }
        Color tint = textColor;
        if (isOutline)
          tint = (grey() ? inGrey(outlineColor) : outlineColor).withAlpha(outlineColor.a * textColor.a);
        else if (placed.color >= 0)
          tint = shaped_.colors()[size_t(placed.color)].withAlpha(textColor.a);
        painter.glyph(*glyph.texture, quad(rect, glyph.uv), tint, sharpness,
                      grow + placed.boldOffset / Fonts::kDistanceRange);
      }
      if (underline && !isOutline) {
        const Glyph& solid = fonts().solid();
        painter.glyph(*solid.texture,
                      quad({start.x, start.y - 0.15f * em, line.width, std::max(1.0f, 0.06f * em)}, solid.uv),
                      textColor, sharpness, 0);
      }
    }
  }
}
