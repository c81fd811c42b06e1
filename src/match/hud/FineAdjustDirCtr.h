#pragma once
#include "engine/ui/Panel.h"
#include "engine/ui/Widget.h"

/// The ribbed wheel that turns the aim by a hair.
class FineAdjustDirCtr : public Component {
 public:
  FIELDS(Component, ribs, arrow_UISprite, itemSize)
  Ref<Node> ribs;  ///< move behind a window
  Ref<Sprite> arrow_UISprite;
  float itemSize = 3;  ///< pitch of the ribs

  void Start() override;
  void OnPress(bool down) override;
  bool OnDrag(Vec2 delta) override;
  void InitPos();                    ///< opposite the power bar
  void UpdateChildrenPot(float dy);  ///< scrolls the ribs
  void SetGray(bool gray) { arrow_UISprite->setGrey(gray); }
};
