#include "match/hud/FineAdjustDirCtr.h"

#include <cmath>
#include "engine/scene/Node.h"

#include "core/values/Var.h"
#include "data/GameData.h"
#include "match/PlaySceneCtr.h"
#include "match/hud/PlayPanelCtr.h"
#include "match/hud/SideControl.h"

void FineAdjustDirCtr::Create() {
  const Rect window = clip->clipRect();
  const int ribs = int(std::ceil(window.h / itemSize)) + 2;
  for (int i = 0; i < ribs; ++i) {
    Node& rib = Node::create("rib", &clip->node());
    rib.setY(window.y + float(i) * itemSize);
    auto& sprite = rib.add<Sprite>();
    sprite.setSprite("kit:wheel_rib");
    sprite.size = {window.w, itemSize};
  }
}

void FineAdjustDirCtr::InitPos() {
  const bool left = !GameData::Instance().settingData.IsPowerBarLeft;
  PlaceAtSide(node(), left, 22);
  arrow_UISprite->node().setX(left ? 25 : -25);
  arrow_UISprite->flipX = !left;
}

void FineAdjustDirCtr::OnPress(bool down) {
  if (down) PlayPanelCtr::Instance()->helpInfoGroupCtr->HandleCurTip(Var::HELP_FINEADJUST);
}

void FineAdjustDirCtr::OnDrag(Vec2 delta) {
  if (PlaySceneCtr::Instance()->FineAdjustCue(delta)) UpdateChildrenPot(delta.y * UIRoot::unitsPerPixel());
}

void FineAdjustDirCtr::UpdateChildrenPot(float dy) {
  const auto& ribs = clip->node().children();
  const float extent = float(ribs.size()) * itemSize / 2, middle = clip->clipRect().center().y;
  for (auto& rib : ribs) {
    float y = rib->position().y + dy;
    if (y - middle < -extent)
      y += 2 * extent;
    else if (y - middle > extent)
      y -= 2 * extent;
    rib->setY(y);
  }
}
