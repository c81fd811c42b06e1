#include "events/hamper/HamperModule.h"

#include "core/module/GlobalEvent.h"
#include "net/NetMgr.h"
#include "proto/account.h"
#include "ui/MenuDoor.h"
#include "ui/effects/PointingHand.h"

HamperModule::HamperModule() { ANSWERS(Show, ShowHamper, ResponseGetHamper, ResponseHandleHamper) }

void HamperModule::Create(const Args& args) {
  BusinessModule::Create(args);
  const auto point = [this] { MenuDoor::Point("hamper", hamper_.Points() && !PointingHand::LeadsToTable()); };
  ActivityState::Of(kKind.activity).onChanged.AddListener(*this, point);
  GlobalEvent::onEnterMenuScene.AddListener(*this, point);
  NetMgr::Instance().messages.On<CCEvaluatePlayerResponse>(
      *this, [](auto& liked) { ActivityState::Of(kKind.activity).Apply(liked.prs_reward()); });
}
