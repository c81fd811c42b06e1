#pragma once
#include "engine/ui/Panel.h"
#include "engine/ui/Widget.h"

/// The wheel that turns the aim in very small steps.
class FineAdjustDirCtr : public Component {
 public:
  FIELDS(Component, ribs, arrow_UISprite, itemSize)
  Ref<Node> ribs;  ///< scroll when the wheel turns
  Ref<Sprite> arrow_UISprite;
  float itemSize = 3;  ///< distance from one rib to the next, design units

  void Start() override;
  void OnPress(bool down) override;
  bool OnDrag(Vec2 delta) override;
  void InitPos();                    ///< places the wheel opposite the power bar
  void UpdateChildrenPot(float dy);  ///< scrolls the ribs by so many design units
  void SetGray(bool gray) { arrow_UISprite->setGrey(gray); }
};
