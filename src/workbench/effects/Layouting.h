#pragma once
#include <span>
#include <string_view>

#include "engine/scene/Component.h"

// Small helpers that lay out what stands in a scene.

/// Stretches its widget over another widget or panel, wherever in the tree that is.
class SimpleAnchor : public Component {
 public:
  enum class HorizPivot { Left, Right, Center };
  enum class VertPivot { Top, Bottom, Center };
  FIELDS(Component, Target, Left, LeftPivot, Right, RightPivot, Bottom, BottomPivot, Top, TopPivot)
  Ref<Node> Target;
  // For each edge: design units, and from which edge of the target they count.
  int Left = 0, Right = 0, Bottom = 0, Top = 0;
  HorizPivot LeftPivot = HorizPivot::Left, RightPivot = HorizPivot::Right;
  VertPivot BottomPivot = VertPivot::Bottom, TopPivot = VertPivot::Top;

  void Resize();
  void Start() override;  ///< and again whenever the screen changes its size
};
std::span<const std::string_view> EnumNames(SimpleAnchor::HorizPivot);
std::span<const std::string_view> EnumNames(SimpleAnchor::VertPivot);

/// Spreads copies of a node along a line around its own place.
class DistributeObj : public Component {
 public:
  FIELDS(Component, num, pattern, areaLength)
  int num = 0;
  Ref<Node> pattern;  ///< stays as it is; the copies are switched on
  float areaLength = 800;

  void Start() override;
};

/// Keeps a list's proportions even below a parent that is scaled unevenly.
class UpdatePanelScale : public Component {
 public:
  void Enable() override;

 private:
  bool DelayScale();
  bool scaled = false;
};
