#include "engine/ui/Label.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "engine/scene/Node.h"
#include "engine/ui/Painter.h"

namespace {
constexpr std::string_view kWeights[] = {"Regular", "SemiBold", "Bold", "ExtraBold"};
constexpr std::string_view kOverflows[] = {"Shrink", "Wrap", "Fit", "Clip"};
constexpr std::string_view kAligns[] = {"Auto", "Left", "Center", "Right"};
constexpr float kLeastScale = 0.8f;  // a smaller text is a fault of the layout
constexpr float kEnough = 0.01f;     // design units; too little to be seen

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
  size = laid().box;
}

void Label::Create() {
  Widget::Create();
  size = laid().box;
}

const ShapedText& Label::shaped() const {
  const ShapedText::Look look{weight, spacing / std::max(fontSize, 1.0f), literal, capitals,
                              literal && overflow != Overflow::Wrap};
  if (text != shapedText_ || !(look == shapedLook_)) {
    shaped_ = ShapedText(text, look);
    shapedText_ = text;
    shapedLook_ = look;
    layoutKey_ = {};
  }
  return shaped_;
}

const Label::TextLayout& Label::laid() const {
  const ShapedText& ready = shaped();
  // Leave out the lengths that the label itself has set to fit its text.
  const Vec2 asked{overflow == Overflow::Fit ? 0 : size.x,
                   overflow == Overflow::Fit || overflow == Overflow::Wrap ? 0 : size.y};
  const LayoutKey wish{asked, fontSize, lineSpacing, maxWidth, overflow};
  if (!(wish == layoutKey_)) {
    layOut(ready);
    layoutKey_ = wish;
  }
  return layout_;
}

void Label::layOut(const ShapedText& ready) const {
  layout_ = {};
  layout_.box = size;
  const float room = size.x / std::max(fontSize, 0.01f);  // relative to the font size
  auto lines = ready.lines();
  const auto widest = [&] {
    float wide = 0;
    for (auto& line : lines) wide = std::max(wide, line.width);
    return wide;
  };
  const auto tall = [&](float scale) {
    return (float(lines.size()) - 1) * pitch() * scale + fontSize * scale;
  };
  bool cut = false;

  if (overflow == Overflow::Wrap && room > 0) {
    lines = ready.lines(room);
    layout_.fits = widest() <= room + kEnough;
    layout_.box.y = float(lines.size()) * pitch();
  } else if (overflow == Overflow::Fit) {
    if (maxWidth > 0) lines = ready.lines(maxWidth / fontSize);
    layout_.box = {widest() * fontSize, float(lines.size()) * pitch()};
  } else if (overflow == Overflow::Clip && room > 0) {
    cut = widest() > room + kEnough;
  } else if (room > 0 && widest() > room + kEnough && text.find_first_not_of("-0123456789,") == text.npos) {
    layout_.scale = room / widest();  // a number is never wrapped
    layout_.fits = layout_.scale >= kLeastScale;
  } else if (room > 0 && widest() > room + kEnough) {
    layout_.scale = room / widest();
    if (layout_.scale < kLeastScale) {
      // Wrap the text, and draw it as large as the height allows.
      layout_.fits = false;
      const auto whole = lines;
      const float word = ready.widestWord();
      for (float scale = 1; scale > 0.5f && !layout_.fits; scale -= 0.04f) {
        if (word > room / scale) continue;
        lines = ready.lines(room / scale);
        if (size.y > 0 && tall(scale) > size.y + 0.15f * fontSize) continue;
        layout_.scale = scale;
        layout_.fits = true;
      }
      if (!layout_.fits) {
        lines = whole;
        layout_.scale = std::max(room / widest(), 0.6f);
        cut = widest() * layout_.scale > room + kEnough;
      }
      layout_.fits = layout_.fits && layout_.scale >= kLeastScale - 0.001f;
    }
  }

  const float width = cut ? room / layout_.scale : 0;
  for (auto line : lines) {
    const size_t first = layout_.glyphs.size();
    if (!cut || line.width <= width) {
      layout_.end = ready.place(line, layout_.glyphs);
    } else {
      const ShapedText dots("…", {weight, 0, true, false});
      const auto dotLine = dots.lines().front();
      line = ready.cut(line, width - dotLine.width);
      if (ready.rightToLeft()) dots.place(dotLine, layout_.glyphs);
      const size_t middle = layout_.glyphs.size();
      ready.place(line, layout_.glyphs);
      if (ready.rightToLeft()) {
        for (size_t i = middle; i < layout_.glyphs.size(); ++i) layout_.glyphs[i].at.x += dotLine.width;
      } else {
        const size_t end = layout_.glyphs.size();
        dots.place(dotLine, layout_.glyphs);
        for (size_t i = end; i < layout_.glyphs.size(); ++i) layout_.glyphs[i].at.x += line.width;
      }
      line.width += dotLine.width;
    }
    layout_.lines.push_back({first, layout_.glyphs.size() - first, line.width * fontSize * layout_.scale});
  }
}

Vec2 Label::printedSize(float lineWidth) const {
  const auto lines = shaped().lines(lineWidth / std::max(fontSize, 0.01f));
  float wide = 0;
  for (auto& line : lines) wide = std::max(wide, line.width);
  return text.empty() ? Vec2(0) : Vec2(wide * fontSize, float(lines.size()) * pitch());
}

Align Label::side() const {
  if (align != Align::Auto) return align;
  if (pivot == Pivot::Left || pivot == Pivot::TopLeft || pivot == Pivot::BottomLeft) return Align::Left;
  if (pivot == Pivot::Right || pivot == Pivot::TopRight || pivot == Pivot::BottomRight) return Align::Right;
  return Align::Center;
}

Vec2 Label::baseline(size_t line) const {
  const TextLayout& now = laid();
  const Rect r = rectOf(now.box);
  const float wide = now.lines[line].width;
  float x = r.x + (r.w - wide) / 2;
  if (side() == Align::Left) x = r.x;
  if (side() == Align::Right) x = r.x + r.w - wide;
  // Capital letters are in the middle of their line, so that a single line is in the middle of its widget.
  const float step = pitch() * now.scale, whole = step * float(now.lines.size());
  float top = r.y + (r.h + whole) / 2;
  if (pivot == Pivot::Top || pivot == Pivot::TopLeft || pivot == Pivot::TopRight) top = r.y + r.h;
  if (pivot == Pivot::Bottom || pivot == Pivot::BottomLeft || pivot == Pivot::BottomRight) top = r.y + whole;
  return {x, top - (float(line) + 0.5f) * step - fontSize * now.scale * Fonts::kCapHeight / 2};
}

Vec2 Label::end() const {
  constexpr float kGap = 1.5f;
  const TextLayout& now = laid();
  const float way = now.end.at * fontSize * now.scale + (now.end.toLeft ? -kGap : kGap);
  return baseline(now.lines.size() - 1) + Vec2(way, 0);
}

void Label::Paint(Painter& painter, float alpha) {
  const TextLayout& now = laid();
  size = now.box;
  if (now.glyphs.empty()) return;
  const float em = fontSize * now.scale;
  const Mat4& world = node().worldMatrix();
  const Vec3 right = Vec3(world[0]), up = Vec3(world[1]), origin = Vec3(world[3]);
  // With less, a small glyph would be blurred.
  const float sharpness = std::max(1.2f, Fonts::kRange * em * glm::length(up) * painter.pixelsPerUnit());
  const bool large = em * glm::length(up) * painter.pixelsPerUnit() > 54;
  const auto quad = [&](Rect r, Rect uv) {
    const Vec3 low = origin + right * r.x + up * r.y, x = right * r.w, y = up * r.h;
    return Painter::Quad{{{low, {uv.x, uv.y}},
                          {low + y, {uv.x, uv.y + uv.h}},
                          {low + x + y, {uv.x + uv.w, uv.y + uv.h}},
                          {low + x, {uv.x + uv.w, uv.y}}}};
  };
  const Color own = (grey() ? inGrey(color) : color).withAlpha(color.a * alpha);

  for (const bool edge : {true, false}) {  // first all outlines, so that none covers a letter
    if (edge && outline <= 0) continue;
    const float grow = edge ? std::min(outline / (Fonts::kRange * em), 0.48f) : 0;
    for (size_t l = 0; l < now.lines.size(); ++l) {
      const Vec2 start = baseline(l);
      const auto& line = now.lines[l];
      for (size_t i = line.first; i < line.first + line.count; ++i) {
        const auto& placed = now.glyphs[i];
        const Glyph& glyph = fonts().glyph(placed.font, placed.glyph, large);
        if (!glyph.texture || (edge && glyph.colored)) continue;
        const Rect place{start.x + (placed.at.x + glyph.place.x) * em,
                         start.y + (placed.at.y + glyph.place.y) * em, glyph.place.w * em,
                         glyph.place.h * em};
        if (glyph.colored) {
          painter.picture(*glyph.texture, quad(place, glyph.uv),
                          grey() ? Color{0, 0, 0, own.a} : Color{1, 1, 1, own.a});
          continue;
        }
        Color tint = own;
        if (edge)
          tint = (grey() ? inGrey(outlineColor) : outlineColor).withAlpha(outlineColor.a * own.a);
        else if (placed.color >= 0)
          tint = shaped_.colors()[size_t(placed.color)].withAlpha(own.a);
        painter.glyph(*glyph.texture, quad(place, glyph.uv), tint, sharpness,
                      grow + placed.thicken / Fonts::kRange);
      }
      if (underline && !edge) {
        const Glyph& solid = fonts().solid();
        painter.glyph(*solid.texture,
                      quad({start.x, start.y - 0.15f * em, line.width, std::max(1.0f, 0.06f * em)}, solid.uv),
                      own, sharpness, 0);
      }
    }
  }
}
