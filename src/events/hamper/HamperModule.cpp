#include "events/hamper/HamperModule.h"

#include "ui/MenuDoor.h"

HamperModule::HamperModule() { ANSWERS(Show, ShowHamper, ResponseGetHamper, ResponseHandleHamper) }

void HamperModule::Create(const Args& args) {
  BusinessModule::Create(args);
  ActivityState::Of(kKind.activity).onChanged.AddListener(*this, [this] {
    MenuDoor::Point("hamper", hamper_.Points());
  });
}
