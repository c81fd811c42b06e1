#pragma once
#include "data/tables/items/GameItem.h"
#include "engine/ui/Label.h"

/// A small box that explains an item.
class UIFloatingInfo : public Component {
 public:
  FIELDS(Component, bgSprite, itemSprite, infoLabel)
  Ref<Sprite> bgSprite, itemSprite;
  Ref<Label> infoLabel;
  void Show(const GameItem& data);
};

/// Shows the box above a point, inside a screen of 800 × 480 design units.
///   FloatRewardInfoManager::Instance().ShowFloatingInfo(node().worldPosition(),
///                                                       {.Type = Var::ITEM_TYPE_COIN, .Num = 500});
class FloatRewardInfoManager {
 public:
  static FloatRewardInfoManager& Instance();
  void ShowFloatingInfo(Vec3 worldTouchPos, const GameItem& data);
  void HideFloatingInfo();

 private:
  void CheckOutOfScreen();
  Ref<UIFloatingInfo> _floatingInfo;
  static constexpr int FloatOffsetY = 50;  // design units
};

/// Shows the box for an item while a finger presses this widget.
class ItemInfoTrigger : public Component {
 public:
  FIELDS(Component, kind, id)
  int kind = 0, id = 0;  ///< `Type` and `Id` of the item
  void OnPress(bool down) override;
};
