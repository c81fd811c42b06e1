#include "dialogs/DialogAnswers.h"

#include "core/module/GlobalEvent.h"
#include "core/values/Var.h"
#include "dialogs/rewards/OperationResponseDlgCtr.h"
#include "net/ApiCode.h"
#include "net/DealMgr.h"
#include "net/NetMgr.h"
#include "proto/poolproto.pb.h"
#include "ui/host/UIMgr2D.h"

namespace {
using Operation = OperationResponseDlgCtr;

template <class M>
void Tell(const Alive& owner, int api, void (Operation::*answer)(const M&), NetScene scene = NetScene::Any) {
  NetMgr::Instance().messages.On<M>(
      api, owner,
      [answer](const M& message) {
        if (auto* dialog = UIMgr2D::Instance().dlgPanelCtr->loaded<Operation>()) (dialog->*answer)(message);
      },
      scene);
}

void HandleBuyItem(const CCBuyItemResponse& answer) {
  auto* dialog = UIMgr2D::Instance().dlgPanelCtr->get<Operation>();
  if (dialog && answer.type() != Var::ITEM_TYPE_PIGGY) dialog->OnResponse_BuyItem(answer, true);
  if (answer.result() == Var::RESULT_OK || answer.result() == Var::RESULT_ERR_CONSUMED)
    GlobalEvent::onPurchased.Invoke(answer.type(), answer.id());
}
}  // namespace

void DialogAnswers::Create() {
  DealMgr::Instance().onOperation.AddListener(*this, [](int type, int chargeType) {
    if (auto* dialog = UIMgr2D::Instance().dlgPanelCtr->get<Operation>())
      dialog->ShowIn(0.5f, type, false, chargeType);
  });
  NetMgr::Instance().messages.On<CCBuyItemResponse>(ApiCode::API_BUY_ITEM_RESPONSE, *this, HandleBuyItem);
  Tell<CCGetTaskRewardResponse>(*this, ApiCode::API_GET_TASK_REWARD_RESPONSE,
                                &Operation::OnResponse_GetReward, NetScene::Menu);
  Tell(*this, ApiCode::API_OPEN_BOX_RESPONSE, &Operation::OnResponse_OpenBox);
  Tell(*this, ApiCode::API_COMPOSE_CUE_RESPONSE, &Operation::OnResponse_ComposeCue);
  Tell(*this, ApiCode::API_GET_WEEK_RANK_REWARD_RESPONSE, &Operation::OnResponse_GetWeekRankReward);
  Tell(*this, ApiCode::API_GET_REWARD_RESPONSE, &Operation::OnResponse_GetFreeReward, NetScene::Menu);
  Tell(*this, ApiCode::API_FACEBOOK_UNLINK_RESPONSE, &Operation::OnResponse_FacebookUnlink);
  Tell(*this, ApiCode::API_CUE_CHARGE_RESPONSE, &Operation::OnResponse_CueCharge);
}
