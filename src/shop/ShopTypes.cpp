#include "shop/ShopTypes.h"

#include "engine/scene/Scenes.h"
#include "shop/ShopAnswers.h"
#include "shop/ShopPanelCtr.h"
#include "ui/MenuDoor.h"
#include "ui/host/DlgPanelCtr.h"

void addShopTypes() {
  TYPES(types(), ShopAnswers, ShopPanelCtr, CueGroupCtr, CueItemCtr, CueCard, CueItem, CueItemBack, CueBuyBtn)
  DlgPanelCtr::Add<ShopPanelCtr>("/shop/Shop");
  MenuDoor::Hang("shop", [] { ShopPanelCtr::Open(); });
}
