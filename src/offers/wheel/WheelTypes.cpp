#include "offers/wheel/WheelTypes.h"

#include "engine/scene/Scenes.h"
#include "offers/wheel/SlotCtr.h"
#include "offers/wheel/SlotItemEx.h"
#include "ui/MenuDoor.h"
#include "ui/host/DlgPanelCtr.h"

void AddWheel() {
  TYPES(types(), SlotCtr, Slot3dCtr, Slot3dUICtr, Slot3dSpinner, SlotLightCtr, SlotItemEx, WheelModel)
  DlgPanelCtr::Add<Slot3dUICtr>("/offers/PrizeWheel");
  DlgPanelCtr::Sample<Slot3dUICtr>([](auto&) { SlotCtr::Show(); });
  MenuDoor::Hang("prize wheel", SlotCtr::Show);
}
