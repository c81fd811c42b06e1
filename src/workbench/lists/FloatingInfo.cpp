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
  itemSprite->fitInto(52);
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
  const Vec3 at = box.parent()->toLocal(worldTouchPos);
  box.setPosition({at.x, at.y + FloatOffsetY, 0});
  CheckOutOfScreen();
  SetItemVisible(&box, true);
  _floatingInfo->Show(data);
}

void FloatRewardInfoManager::CheckOutOfScreen() {
  Node& box = _floatingInfo->node();
  const Widget* widget = box.get<Widget>();
  if (!widget) return;
  const Vec2 room = Vec2(400, 240) - widget->size / 2.0f;
  const Vec3 at = box.position();
  box.setPosition({std::clamp(at.x, -room.x, room.x), std::clamp(at.y, -room.y, room.y), at.z});
}

void FloatRewardInfoManager::HideFloatingInfo() {
  if (_floatingInfo) SetItemVisible(&_floatingInfo->node(), false);
}

void ShowsInfo::OnPress(bool down) {
  auto& box = FloatRewardInfoManager::Instance();
  down ? box.ShowFloatingInfo(node().worldPosition(), {kind, id, 1}) : box.HideFloatingInfo();
}
