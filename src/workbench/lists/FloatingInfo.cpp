/*
 * Shows an info box for an item while it is pressed. A press on the trigger asks the shared
 * manager to place the box near the trigger's node, keep it on the screen and fill it; the release
 * hides it. The box is made on first use and then reused.
 */
#include "workbench/lists/FloatingInfo.h"

#include <algorithm>
#include <stdexcept>

#include "data/tables/items/GameItemInfoData.h"
#include "engine/scene/Scenes.h"
#include "ui/SpriteName.h"
#include "ui/host/DlgPanelCtr.h"

void UIFloatingInfo::Show(const GameItem& data) {
  const auto* info = GameItemInfoData::GetInfo(data.Type, data.Id);
  infoLabel->setText(info ? info->m_Info : "");
  SpriteName::UpdateUISpriteName(data.Type, data.Id, itemSprite);
  constexpr float kIconSize = 52;
  itemSprite->fitInto(kIconSize);
}

FloatRewardInfoManager& FloatRewardInfoManager::Instance() {
  static FloatRewardInfoManager instance;
  return instance;
}

void FloatRewardInfoManager::ShowFloatingInfo(Vec3 worldTouchPos, const GameItem& data) {
  if (!_floatingInfo) {
    DlgPanelCtr* host = DlgPanelCtr::Instance();
    Node* made = host ? instantiate("Brenn/UI/UIFloatingInfo", &host->node()) : nullptr;
    _floatingInfo = made ? made->get<UIFloatingInfo>() : nullptr;
    if (!_floatingInfo) throw std::runtime_error("Cannot load UIFloatingInfo.");
  }
  Node& box = _floatingInfo->node();
  // `setPosition` is relative to the parent, so the touch point is converted first.
  const Vec3 touch = box.parent()->toLocal(worldTouchPos);
  box.setPosition({touch.x, touch.y + FloatOffsetY, 0});
  // Must follow `setPosition`, whose result it clamps.
  CheckOutOfScreen();
  SetItemVisible(&box, true);
  _floatingInfo->Show(data);
}

void FloatRewardInfoManager::CheckOutOfScreen() {
  Node& box = _floatingInfo->node();
  const Widget* widget = box.get<Widget>();
  if (!widget) return;
  constexpr Vec2 kHalfScreen(400, 240);  // design units
  // Example: a box of 200 by 100 gives limits of 300 and 190, so x = 350 becomes 300. The box must
  // fit within 800 by 480, since `std::clamp` needs low <= high.
  const Vec2 limit = kHalfScreen - widget->size / 2.0f;
  const Vec3 old = box.position();
  box.setPosition({std::clamp(old.x, -limit.x, limit.x), std::clamp(old.y, -limit.y, limit.y), old.z});
}

void FloatRewardInfoManager::HideFloatingInfo() {
  // A release before the box exists does nothing.
  if (_floatingInfo) SetItemVisible(&_floatingInfo->node(), false);
}

void ItemInfoTrigger::OnPress(bool down) {
  auto& box = FloatRewardInfoManager::Instance();
  down ? box.ShowFloatingInfo(node().worldPosition(), {kind, id, /*Num=*/1}) : box.HideFloatingInfo();
}
