#include "events/hamper/HamperModule.h"

#include "core/module/GlobalEvent.h"
#include "net/NetMgr.h"
#include "proto/account.h"
#include "ui/MenuLink.h"

HamperModule::HamperModule() { MESSAGE_HANDLERS(Show, ShowHamper, ResponseGetHamper, ResponseHandleHamper) }

void HamperModule::Create(const Args& args) {
  BusinessModule::Create(args);
  const auto updateHand = [this] { MenuLink::ShowPointingHand("hamper", hamper_.NeedsTutorialHand()); };
  ActivityState::Of(kKind.activity).onChanged.AddListener(*this, updateHand);
  GlobalEvent::onEnterMenuScene.AddListener(*this, updateHand);
  // When another player likes this player, the server may give vouchers. If the server's message doesn't
  // contain the new number of vouchers, request it.
  NetMgr::Instance().messages.On<CCEvaluatePlayerResponse>(*this, [](auto& liked) {
    if (liked.result() != Var::RESULT_OK) return;
    const CCPraiseReward& reward = liked.prs_reward();
    const bool hasNumber = ActivityState::Of(kKind.activity).Apply(reward) && reward.has_goods();
    if (!hasNumber && reward.result() == Var::RESULT_OK) NetMgr::Instance().GetActivityReqeust();
  });
}
