#pragma once
#include "engine/ui/Widget.h"

enum class Weight { Regular, SemiBold, Bold, ExtraBold };
enum class Overflow { Shrink, Wrap, Fit, Clip };  ///< Fit: the widget takes the text's size
enum class Align { Left, Center, Right };
std::span<const std::string_view> EnumNames(Weight);
std::span<const std::string_view> EnumNames(Overflow);
std::span<const std::string_view> EnumNames(Align);

/// Text. Reads inline codes ([ffcc33]...[-], [b], [i]) unless `literal`: names and chat lines of players are literal.
class Label : public Widget {
 public:
  FIELDS(Widget, text, fontSize, weight, overflow, align, literal, outline, outlineColor, lineSpacing, capitals)

  std::string text;
  float fontSize = 17;
  Weight weight = Weight::Bold;
  Overflow overflow = Overflow::Shrink;  ///< long texts shrink to 80 %, then wrap
  Align align = Align::Center;
  bool literal = false;
  float outline = 0;  ///< design units on each side
  Color outlineColor{0.043f, 0.063f, 0.188f, 1};
  float lineSpacing = 0;
  bool capitals = false;

  void setText(std::string_view text);
  /// Size that the text takes when printed at scale 1 with this line width (0: the widget's own width).
  Vec2 printedSize(float lineWidth = 0) const;
  /// False when the text does not fit even shrunk; the layout check asks.
  bool fits() const;
  void Paint(Painter& painter, float alpha) override;
};
