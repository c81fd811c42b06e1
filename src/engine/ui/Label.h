#pragma once
#include "engine/ui/ShapedText.h"
#include "engine/ui/Widget.h"

/// What happens to a text that is wider than its widget.
enum class Overflow {
  /// The text becomes smaller, down to 80 % of its size. A longer text also wraps, if the height allows it. A
  /// text that still doesn't fit is a fault of the layout: it becomes even smaller, and may end in "…".
  Shrink,
  Wrap,  ///< the text wraps at the widget's width; the widget's height follows the text
  Fit,   ///< the widget takes the size of the text, which wraps at `maxWidth`
  Clip   ///< the text ends in "…"
};
/// Auto: left or right if the pivot is on that side, otherwise centred.
enum class Align { Auto, Left, Center, Right };
std::span<const std::string_view> EnumNames(Weight);
std::span<const std::string_view> EnumNames(Overflow);
std::span<const std::string_view> EnumNames(Align);

/// A text. Inline codes ([ffcc33]...[-], [b], [i]) set its colour and style, unless it is `literal`. Names
/// and chat lines of players must be literal. Line breaks in a literal text count only with Overflow::Wrap.
class Label : public Widget {
 public:
  FIELDS(Widget, text, fontSize, weight, overflow, align, literal, outline, outlineColor, lineSpacing,
         capitals, maxWidth, spacing, underline)

  Label() { color = {1, 0.973f, 0.902f, 1}; }  // the game's text colour

  std::string text;
  float fontSize = 17;
  Weight weight = Weight::Bold;
  Overflow overflow = Overflow::Shrink;
  Align align = Align::Auto;
  bool literal = false;
  float outline = 0;  ///< design units on each side
  Color outlineColor{0.043f, 0.063f, 0.188f, 1};
  float lineSpacing = 0;  ///< added between lines, design units
  bool capitals = false;
  float maxWidth = 0;  ///< for Overflow::Fit; 0: as wide as the text
  float spacing = 0;   ///< added between characters, design units
  bool underline = false;

  /// Sets the text, and updates the label's size at once.
  void setText(std::string_view text);
  /// Returns the size of the text when it isn't scaled. `lineWidth`: where lines wrap; 0: only at the text's
  /// own line breaks.
  Vec2 textSize(float lineWidth = 0) const;
  /// Returns the scale at which the text is drawn: 1, or less if Overflow::Shrink has scaled it down.
  float textScale() const { return currentLayout().scale; }
  /// Returns whether the text fits the widget at 80 % of its size or more. Otherwise the layout check
  /// reports the text. With Overflow::Clip, every text fits, because it may be cut.
  bool fits() const { return currentLayout().fits; }
  /// Returns where the caret belongs, in the space of the node: behind the last letter, in Arabic to its
  /// left.
  Vec2 caretPosition() const;

  void Create() override;
  void Check(const LayoutFault& fault) override {
    if (!fits()) fault("text", "does not fit: " + text);
  }
  Rect localRect() const override { return rectOf(currentLayout().box); }
  void Paint(Painter& painter, float alpha) override;

 private:
  struct Line {
    size_t first, count;  // glyphs
    float width;          // design units
  };
  /// The text as it is laid out in the widget. Computed again when a value of LayoutKey changes.
  struct TextLayout {
    std::vector<ShapedText::PlacedGlyph> glyphs;
    std::vector<Line> lines;
    ShapedText::LineEnd end;  // of the last line
    float scale = 1;
    Vec2 box{0};  // new size of the widget: with Wrap and Fit, it follows the text
    bool fits = true;
  };
  struct LayoutKey {
    Vec2 size{-1};
    float fontSize = 0, lineSpacing = 0, maxWidth = 0;
    Overflow overflow = Overflow::Shrink;
    friend bool operator==(const LayoutKey&, const LayoutKey&) = default;
  };
  const ShapedText& shaped() const;
  const TextLayout& currentLayout() const;
  void computeLayout(const ShapedText& shapedText) const;
  float lineHeight() const { return fontSize * 1.36f + lineSpacing; }  // 1.36 is the line height of Open Sans
  /// Returns the left end of a line's baseline.
  Vec2 baseline(size_t line) const;
  Align usedAlign() const;  ///< with Align::Auto replaced

  mutable ShapedText shaped_;
  mutable std::string shapedText_;
  mutable ShapedText::Look shapedLook_;
  mutable TextLayout layout_;
  mutable LayoutKey layoutKey_;
};
