#include "events/hamper/HamperModule.h"

#include "core/module/GlobalEvent.h"
#include "net/NetMgr.h"
#include "proto/account.h"
#include "ui/MenuLink.h"

HamperModule::HamperModule() { ANSWERS(Show, ShowHamper, ResponseGetHamper, ResponseHandleHamper) }

void HamperModule::Create(const Args& args) {
  BusinessModule::Create(args);
  const auto point = [this] { MenuLink::Point("hamper", hamper_.Points()); };
  ActivityState::Of(kKind.activity).onChanged.AddListener(*this, point);
  GlobalEvent::onEnterMenuScene.AddListener(*this, point);
  // The reward for a like may arrive without the new number of vouchers: then request it.
  NetMgr::Instance().messages.On<CCEvaluatePlayerResponse>(*this, [](auto& liked) {
    if (liked.result() != Var::RESULT_OK) return;
    const CCPraiseReward& reward = liked.prs_reward();
    const bool isTold = ActivityState::Of(kKind.activity).Apply(reward) && reward.has_goods();
    if (!isTold && reward.result() == Var::RESULT_OK) NetMgr::Instance().GetActivityReqeust();
  });
}
