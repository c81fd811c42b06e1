#include "dialogs/rewards/OperationResponseDlgCtr.h"

#include <array>

#include "core/sound/SoundManager.h"
#include "core/values/Dsp.h"
#include "core/values/Var.h"
#include "dialogs/DlgQueue.h"
#include "dialogs/rewards/PackRewardDlgCtr.h"
#include "dialogs/rewards/RewardDlgCtr.h"
#include "engine/ui/Controls.h"
#include "net/DealMgr.h"
#include "platform/Platform.h"
#include "proto/account.h"
#include "proto/offers.h"
#include "proto/ranking.h"
#include "proto/shared.h"
#include "proto/shop.h"
#include "ui/MenuLink.h"
#include "ui/host/UIMgr2D.h"

namespace {

/// Texts of an operation. The index in `kOperations` is Var::OPERATION_...
struct Operation {
  const char *title, *running, *failed;
};
constexpr std::array<Operation, 9> kOperations{{
    {Dsp::OPERATION_BUY_ITEM_TITLE, Dsp::OPERATION_BUY_ITEM_TITLE_HANDING,
     Dsp::OPERATION_BUY_ITEM_TITLE_FAILED},
    {Dsp::OPERATION_GET_CUE_TITLE, Dsp::OPERATION_GET_CUE_TITLE_HANDING, Dsp::OPERATION_GET_CUE_TITLE_FAILED},
    {Dsp::OPERATION_OPEN_BOX_TITLE, Dsp::OPERATION_OPEN_BOX_TITLE_HANDING,
     Dsp::OPERATION_OPEN_BOX_TITLE_FAILED},
    {Dsp::OPERATION_REWARD_TITLE, Dsp::OPERATION_REWARD_TITLE_HANDING, Dsp::OPERATION_REWARD_TITLE_FAILED},
    {Dsp::OPERATION_SPIN_TITLE, Dsp::OPERATION_SPIN_TITLE_HANDING, Dsp::OPERATION_SPIN_TITLE_FAILED},
    {Dsp::OPERATION_REWARD_TITLE, Dsp::OPERATION_REWARD_TITLE_HANDING, Dsp::OPERATION_REWARD_TITLE_FAILED},
    {Dsp::OPERATION_FACEBOOK_LINK_TITLE, Dsp::OPERATION_FACEBOOK_LINK_TITLE_HANDING,
     Dsp::OPERATION_FACEBOOK_LINK_TITLE_FAILED},
    {Dsp::OPERATION_FACEBOOK_UNLINK_TITLE, Dsp::OPERATION_FACEBOOK_UNLINK_TITLE_HANDING,
     Dsp::OPERATION_FACEBOOK_UNLINK_TITLE_FAILED},
    {Dsp::OPERATION_CHARGE_TITLE, Dsp::OPERATION_CHARGE_TITLE_HANDING, Dsp::OPERATION_CHARGE_TITLE_FAILED},
}};

/// Texts for recharging a cue. The index in `kCharges` is the `operateType` of `DealMgr::CueChargeRequest`.
struct Charge {
  const char *running, *done, *text, *failed, *why;
};
constexpr std::array<Charge, 3> kCharges{{
    {Dsp::OPERATION_CHARGE_TITLE_HANDING, Dsp::OPERATION_CHARGE_TITLE_SUCCESS,
     Dsp::OPERATION_CHARGE_RESULT_SUCCESS, Dsp::OPERATION_CHARGE_TITLE_FAILED, Dsp::ERROR_INVALID},
    {Dsp::OPERATION_CHARGE_OPEN_TITLE_HANDLEING, Dsp::OPERATION_CHARGE_OPEN_TITLE_SUCCESS,
     Dsp::OPERATION_CHARGE_OPEN_RESULT_SUCCESS, Dsp::OPERATION_CHARGE_OPEN_TITLE_FAILED, Dsp::ERROR_INVALID},
    {Dsp::OPERATION_CHARGE_TITLE_HANDING, Dsp::OPERATION_CHARGE_CLOSE_TITLE_SUCCESS,
     Dsp::OPERATION_CHARGE_CLOSE_RESULT_SUCCESS, Dsp::OPERATION_CHARGE_CLOSE_TITLE_FAILED,
     Dsp::ERROR_TIMEOUT},
}};

void RefreshCounters() { UIMgr2D::Instance().UpdateUI_Out(); }
}  // namespace

// ---- waiting

void OperationResponseDlgCtr::ShowIn(float, int type, bool, int way) {
  Open(false, true);
  Enter(type, way);
  SoundManager::Instance().PlaySound2D(SoundManager::pop_up_ID);
}

void OperationResponseDlgCtr::Enter(int type, int way) {
  ShowOnly(*waiting);
  equips_ = isPaid_ = false;
  if (type < 0 || size_t(type) >= kOperations.size()) return;
  const bool charges = type == Var::OPERATION_CHARGE && size_t(way) < kCharges.size();
  title->setText(kOperations[size_t(type)].title);
  operation->setText(charges ? kCharges[size_t(way)].running : kOperations[size_t(type)].running);
  isPaid_ = type == Var::OPERATION_BUY_ITME && way == DealMgr::PAID;
  isPaid_ ? Await(Var::NET_WAIT_DURATION) : Await();
}

void OperationResponseDlgCtr::ShowOnly(Node& part) {
  for (Node* one : {waiting.get(), reasonGroup.get(), &thing->node()}) SetItemVisible(one, one == &part);
  given_ = &part == &thing->node();
  timeout_.Stop();
}

void OperationResponseDlgCtr::WaitingResponse() {
  title->setText("WAITING");
  operation->setText("Waiting...");
  ShowOnly(*waiting);
}

/// The request may have arrived or not. Goods for real money will be delivered in both cases.
void OperationResponseDlgCtr::OnNoAnswer() {
  if (!IsOpen() || !waiting->activeSelf()) return;
  isPaid_ ? Tell(Dsp::ON_ITS_WAY, Dsp::ON_ITS_WAY_TEXT, false)
          : Tell(Dsp::NO_ANSWER, Dsp::NO_ANSWER_TEXT, true);
}

// ---- the result

/// Sets the title too, because the dialog may have been opened for another request.
void OperationResponseDlgCtr::Give(int type, const RewardItem1& reward, const std::string& line) {
  title->setText(kOperations[size_t(type)].title);
  operation->setText(line);
  ShowOnly(thing->node());
  thing->UpdateUI(reward);
  ok->node().find("caption")->get<Label>()->setText(CanEquip() ? "Equip" : "Done");
  AnswerDlg::Give({thing.get()});
  SoundManager::Instance().PlaySound2D(SoundManager::newCue_ID);
  RefreshCounters();
}

void OperationResponseDlgCtr::Tell(const std::string& line, const std::string& text, bool failed) {
  if (given_) {  // the dialog shows the reward of another request, which must stay until the player takes it
    if (!failed) Platform::ToastShort(line);
    return;
  }
  operation->setText(line);
  reason->setText(text);
  reasonSign->setText(failed ? "⚠️" : "✅");
  ShowOnly(*reasonGroup);
  ok->node().find("caption")->get<Label>()->setText("OK");
  ShowButton();
  RefreshCounters();
}

void OperationResponseDlgCtr::Refuse(int type, int result,
                                     std::initializer_list<std::pair<int, const char*>> reasons) {
  const char* why = Dsp::ERROR_INVALID;
  for (const auto& [code, text] : reasons)
    if (code == result) why = text;
  if (!given_) title->setText(kOperations[size_t(type)].title);
  Tell(kOperations[size_t(type)].failed, why, true);
}

/// A reward that is already shown belongs to another request.
bool OperationResponseDlgCtr::IsAwaited() const { return IsOpen() && !thing->node().activeSelf(); }

void OperationResponseDlgCtr::Take(int type, int result, const RewardItem1& thing, const char* line) {
  const bool isGranted = result == Var::RESULT_OK;
  if (IsAwaited()) return isGranted ? Give(type, thing, line) : Refuse(type, result);
  if (isGranted) PackRewardDlgCtr::Tell(*this, {thing});
}

void OperationResponseDlgCtr::OnResponse_BuyItem(const CCBuyItemResponse& answer, bool showForce) {
  if (!IsOpen()) {
    if (!showForce) return;
    ShowIn(0.5f, Var::OPERATION_BUY_ITME);
  }
  const bool isPaid = answer.type() <= Var::ITEM_TYPE_GEM || answer.type() >= Var::ITEM_TYPE_PROMOTION;
  if (!Var::IsDelivered(answer.result()) && isPaid)
    return DealMgr::IsPaidBack(answer.result())
               ? Tell(Dsp::OPERATION_BUY_ITEM_TITLE_FAILED, Dsp::PAID_BACK, true)
               : Tell(Dsp::ON_ITS_WAY, Dsp::ON_ITS_WAY_TEXT, false);
  if (!Var::IsDelivered(answer.result()))
    return Refuse(Var::OPERATION_BUY_ITME, answer.result(),
                  {{Var::RESULT_ERR_COIN_NOT_EH, Dsp::ERROR_NOCOINS},
                   {Var::RESULT_ERR_GEM_NOT_EH, Dsp::ERROR_NOGEMS},
                   {Var::RESULT_ERR_OWNED, Dsp::ERROR_OWNED}});
  if (answer.type() == Var::ITEM_TYPE_PROMOTION) return BuyPromotion(answer);

  RewardItem1 bought = RewardItem1::ConvertFrom(answer.item());
  if (!answer.has_item()) bought = {answer.type(), answer.id(), answer.num(), answer.num()};
  if (given_)  // the previous purchase is still shown
    return PackRewardDlgCtr::Follow(*this, {bought});
  Give(Var::OPERATION_BUY_ITME, bought, Dsp::OPERATION_BUY_ITEM_TITLE_SUCCESS);
  if (answer.has_item() && bought.Type == Var::ITEM_TYPE_TABLE && bought.Num > 0)
    RewardDlgCtr::Follow(*this, {{Var::ITEM_TYPE_COIN, 0, bought.Num, bought.Num}});
  if (bought.Type == Var::ITEM_TYPE_BOX) DlgQueue::Follow(*this, [] { MenuLink::Open("cue boxes"); });
}

/// Shows the cue or table of the pack in this dialog (the last, if there are several), and the rest in the
/// next dialog.
void OperationResponseDlgCtr::BuyPromotion(const CCBuyItemResponse& answer) {
  if (given_) return PackRewardDlgCtr::Follow(*this, RewardItem1::ConvertFrom(answer.items()));
  std::vector<RewardItem1> rest;
  std::optional<RewardItem1> best;
  for (const RewardItem1& reward : RewardItem1::ConvertFrom(answer.items())) {
    if (reward.Type != Var::ITEM_TYPE_CUE && reward.Type != Var::ITEM_TYPE_TABLE) {
      rest.push_back(reward);
      continue;
    }
    if (best) rest.insert(rest.begin(), *best);
    best = reward;
  }
  timeout_.Stop();
  if (best)
    Give(Var::OPERATION_BUY_ITME, *best, Dsp::OPERATION_BUY_ITEM_TITLE_SUCCESS);
  else
    OnClose();
  PackRewardDlgCtr::Follow(*this, std::move(rest));
}

void OperationResponseDlgCtr::OnResponse_GetReward(const CCGetTaskRewardResponse& answer) {
  if (!IsOpen()) return;
  if (answer.result() != Var::RESULT_OK)
    return Refuse(Var::OPERATION_GET_REWARD, answer.result(), {{Var::RESULT_ERR_OWNED, Dsp::ERROR_OWNED}});
  timeout_.Stop();
  if (!given_) OnClose();
  RewardDlgCtr::Follow(*this, {{answer.reward_type(), 0, answer.reward_num(), answer.reward_num()}});
}

void OperationResponseDlgCtr::OnResponse_GetReward(const CCItemEx& item) {
  if (!IsAwaited()) return PackRewardDlgCtr::Tell(*this, {RewardItem1::ConvertFrom(item)});
  Give(Var::OPERATION_GET_REWARD, RewardItem1::ConvertFrom(item),
       item.old_type() == -1 ? Dsp::OPERATION_REWARD_TITLE_SUCCESS : Dsp::REWARD_DSP_INSTEAD);
}

void OperationResponseDlgCtr::OnResponse_GetRewards(std::vector<RewardItem1> things) {
  if (!IsAwaited()) return PackRewardDlgCtr::Tell(*this, std::move(things));
  timeout_.Stop();
  OnClose();
  PackRewardDlgCtr::Follow(*this, std::move(things));
}

void OperationResponseDlgCtr::OnResponse_Refused(int result) {
  if (IsOpen()) Refuse(Var::OPERATION_GET_REWARD, result);
}

void OperationResponseDlgCtr::OnResponse_OpenBox(const CCOpenBoxResponse& answer) {
  const bool isGranted = Var::IsGranted(answer.result());
  if (!isGranted && IsAwaited())
    Refuse(Var::OPERATION_OPEN_BOX, answer.result(),
           {{Var::RESULT_ERR_METRAIL_NOT_EH, Dsp::ERROR_NOT_ENGOUGH}});
  if (!isGranted) return;
  std::vector<RewardItem1> things = RewardItem1::ConvertFrom(answer.items());
  if (!IsAwaited()) {
    things.insert(things.begin(), RewardItem1::ConvertFrom(answer.item()));
    return PackRewardDlgCtr::Tell(*this, std::move(things));
  }
  timeout_.Stop();
  OnClose();
  onBoxOpened.Invoke(answer);
  PackRewardDlgCtr::Follow(*this, std::move(things));
  RefreshCounters();
}

void OperationResponseDlgCtr::OnResponse_ComposeCue(const CCComposeCueResponse& answer) {
  const RewardItem1 cue{Var::ITEM_TYPE_CUE, answer.cue_id(), 1, 1};
  Take(Var::OPERATION_COMPOSE_CUE, answer.result(), cue, Dsp::OPERATION_GET_CUE_TITLE_SUCCESS);
}

void OperationResponseDlgCtr::OnResponse_CueCharge(const CCCueChargeResponse& answer) {
  if (!IsOpen() || size_t(answer.operate_type()) >= kCharges.size()) return;
  const Charge& charge = kCharges[size_t(answer.operate_type())];
  if (answer.result() == Var::RESULT_OK) return Tell(charge.done, charge.text, false);
  Tell(charge.failed, answer.result() == Var::RESULT_ERR_COIN_NOT_EH ? Dsp::ERROR_NOCOINS : charge.why, true);
}

void OperationResponseDlgCtr::OnResponse_GetFreeReward(const CCGetRewardResponse& answer) {
  Take(Var::OPERATION_GET_FREE_REWARD, answer.result(), RewardItem1::ConvertFrom(answer.item()),
       Dsp::OPERATION_REWARD_TITLE_SUCCESS);
}

void OperationResponseDlgCtr::OnResponse_GetWeekRankReward(const CCGetWeekRankRewardResponse& answer) {
  Take(Var::OPERATION_GET_REWARD, answer.result(), RewardItem1::ConvertFrom(answer.item()),
       Dsp::OPERATION_REWARD_TITLE_SUCCESS);
}

void OperationResponseDlgCtr::OnResponse_FacebookUnlink(const CCFacebookUnlinkResponse& answer) {
  if (!IsOpen()) return;
  if (answer.result() == Var::RESULT_OK)
    return Tell(Dsp::OPERATION_FACEBOOK_UNLINK_TITLE_SUCCESS, Dsp::OPERATION_FACEBOOK_UNLINK_RESULT_SUCCESS,
                false);
  Refuse(
      Var::OPERATION_FACEBOOK_UNLINK, answer.result(),
      {{Var::RESULT_ERR_FACEBOOK_AUTH_FAILED, Dsp::OPERATION_FACEBOOK_UNLINK_RESULT_FAILED_AUTH_FAILED},
       {Var::RESULT_ERR_FACEBOOK_NOT_LINKED, Dsp::OPERATION_FACEBOOK_UNLINK_RESULT_FAILED_NOT_LINKED},
       {Var::RESULT_ERR_FACEBOOK_UNLINK_FAILED, Dsp::OPERATION_FACEBOOK_UNLINK_RESULT_FAILED_UNLINK},
       {Var::RESULT_ERR_FACEBOOK_UNLINK_NOTMATCH, Dsp::OPERATION_FACEBOOK_UNLINK_RESULT_FAILED_NOT_MATCH}});
}

void OperationResponseDlgCtr::OnResponse_FacebookLink(const CCFacebookLinkResponse& answer) {
  constexpr const char* kLinked = Dsp::OPERATION_FACEBOOK_LINK_TITLE_SUCCESS;
  if (answer.result() == Var::RESULT_OK && answer.isreward())
    return Take(Var::OPERATION_FACEBOOK_LINK, answer.result(),
                {Var::FIRST_LINK_FACEBOOK_REWARDTYPE, 0, Var::FIRST_LINK_FACEBOOK_REWARDNUM,
                 Var::FIRST_LINK_FACEBOOK_REWARDNUM},
                kLinked);
  if (!IsOpen()) return;
  switch (answer.result()) {
    case Var::RESULT_OK:
      return Tell(kLinked, Dsp::OPERATION_FACEBOOK_LINK_RESULT_SUCCESS, false);
    case Var::RESULT_OK_FACEBOOK_ALREADY_LINKED:
      return Tell(kLinked, Dsp::OPERATION_FACEBOOK_LINK_RESULT_SUCCESS_ALREADY_LINKED, false);
    case Var::RESULT_OK_FACEBOOK_ALREADY_TAKEN:
      return Tell(kLinked, Dsp::OPERATION_FACEBOOK_LINK_RESULT_SUCCESS_ALREDAY_TAKEN, false);
  }
  Refuse(Var::OPERATION_FACEBOOK_LINK, answer.result(),
         {{Var::RESULT_ERR_FACEBOOK_AUTH_FAILED, Dsp::OPERATION_FACEBOOK_LINK_RESULT_FAILED_AUTH_FAILED},
          {Var::RESULT_ERR_FACEBOOK_LINK_FAILED, Dsp::OPERATION_FACEBOOK_LINK_RESULT_FAILED_LINK_ERROR}});
}

void OperationResponseDlgCtr::OnResponse_SpinError(int errorType) {
  Tell(Dsp::OPERATION_SPIN_TITLE_FAILED,
       errorType == Var::RESULT_ERR_INVALID ? Dsp::OPERATION_SPIN_RESULT_FAILED_ERROR : Dsp::ERROR_INVALID,
       true);
}

void OperationResponseDlgCtr::OnResponse_SpinError(const std::string& newTitle, const std::string& text) {
  title->setText(newTitle);
  Tell(newTitle, text, true);
}

void OperationResponseDlgCtr::OnResponse_ChangeCountryError(const std::string& line,
                                                            const std::string& text) {
  title->setText("CHANGE COUNTRY");
  Tell(line, text, true);
}

// ---- closing

bool OperationResponseDlgCtr::CanEquip() const {
  const int type = thing->Shown().Type;
  return given_ && (type == Var::ITEM_TYPE_CUE || type == Var::ITEM_TYPE_TABLE);
}

void OperationResponseDlgCtr::OnDone() {
  equips_ = CanEquip();
  OnClose();
}

void OperationResponseDlgCtr::HideOver() {
  AnswerDlg::HideOver();
  if (!std::exchange(equips_, false)) return;
  onEquip.Invoke(thing->Shown().Type, thing->Shown().Id);
}
