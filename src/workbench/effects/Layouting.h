#pragma once
#include <span>
#include <string_view>

#include "engine/scene/Component.h"

// Small components that arrange the nodes of a scene.

/// Stretches its widget over another widget or panel, anywhere in the tree.
class SimpleAnchor : public Component {
 public:
  enum class HorizPivot { Left, Right, Center };
  enum class VertPivot { Top, Bottom, Center };
  FIELDS(Component, Target, Left, LeftPivot, Right, RightPivot, Bottom, BottomPivot, Top, TopPivot)
  Ref<Node> Target;
  // For each edge: the distance in design units, and the edge of the target from which it counts.
  int Left = 0, Right = 0, Bottom = 0, Top = 0;
  HorizPivot LeftPivot = HorizPivot::Left, RightPivot = HorizPivot::Right;
  VertPivot BottomPivot = VertPivot::Bottom, TopPivot = VertPivot::Top;

  void Resize();
  void Start() override;  ///< resizes the widget now, and whenever the size of the screen changes
};
std::span<const std::string_view> EnumNames(SimpleAnchor::HorizPivot);
std::span<const std::string_view> EnumNames(SimpleAnchor::VertPivot);

/// Places copies of a node in a row, with the middle of the row at its own node.
class DistributeObj : public Component {
 public:
  FIELDS(Component, num, pattern, areaLength)
  int num = 0;
  Ref<Node> pattern;  ///< not changed; the copies are active
  float areaLength = 800;

  void Start() override;
};

/// Gives a list the same scale in x and y, although its parent has different scales. The visible area and the
/// rows keep their size on the screen.
class UpdatePanelScale : public Component {
 public:
  void Enable() override;

 private:
  bool DelayScale();  ///< returns false if the scale can't be corrected yet
  bool scaled = false;
};
