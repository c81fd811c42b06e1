/*
 * Turns server answers into what the player sees after a request: waiting, a reward, or a message.
 * `ShowIn` starts the waiting state, and each `OnResponse_...` method ends in `ShowSuccess`,
 * `ShowMessage` or a dialog that follows. `ShowOnly` switches between the three parts and keeps
 * `isRewardShown_` in step with them. Answers can arrive when the dialog is closed or still shows
 * the reward of another request, so the methods check this first and pass such rewards to
 * `PackRewardDlgCtr` or `RewardDlgCtr`. Equipping is delayed: `OnDone` notes it, and `HideOver`
 * carries it out.
 */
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
// Entries are picked by position, so their order must follow the constants. Positions 3 and 5 are
// different operations with the same reward texts.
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

/// Texts for recharging a cue. The index in `kCharges` is the `operateType` of `DealMgr::CueChargeRequest`:
/// recharge now, turn automatic recharging on, turn it off.
struct Charge {
  const char *running, *done, *text, *failed, *failureReason;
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

void UpdateAllViews() { UIMgr2D::Instance().UpdateUI_Out(); }
}  // namespace

// ---- waiting

void OperationResponseDlgCtr::ShowIn(float, int type, bool, int variant) {
  Open(/*keepsLightOn=*/false, /*onStack=*/true);
  ShowWaiting(type, variant);
  SoundManager::Instance().PlaySound2D(SoundManager::pop_up_ID);
}

void OperationResponseDlgCtr::ShowWaiting(int type, int variant) {
  // Comes first because it stops the timeout of the previous request; the new one starts at the
  // end of this method.
  ShowOnly(*waiting);
  mustEquip_ = isRealMoney_ = false;
  // For -1 or an unknown type, the texts stay as they are and no timeout starts.
  if (type < 0 || size_t(type) >= kOperations.size()) return;
  // The cast turns a negative `variant` into a huge number, so one comparison covers both ends of
  // the range.
  const bool isCharge = type == Var::OPERATION_CHARGE && size_t(variant) < kCharges.size();
  title->setText(kOperations[size_t(type)].title);
  operation->setText(isCharge ? kCharges[size_t(variant)].running : kOperations[size_t(type)].running);
  isRealMoney_ = type == Var::OPERATION_BUY_ITME && variant == DealMgr::REAL_MONEY;
  // A purchase with real money can't get lost. So `OnNoAnswer` soon says that it is on its way.
  isRealMoney_ ? StartTimeout(Var::NET_WAIT_DURATION) : StartTimeout();
}

void OperationResponseDlgCtr::ShowOnly(Node& part) {
  for (Node* node : {waiting.get(), reasonGroup.get(), &thing->node()}) SetItemVisible(node, node == &part);
  // `CanEquip`, `ShowMessage` and the closing code in `AnswerDlg` rely on this flag, so the parts
  // should be switched only through this method.
  isRewardShown_ = &part == &thing->node();
  // Any switch ends the wait for the current request. A caller that goes on waiting has to start a
  // timeout afterwards.
  timeout_.Stop();
}

void OperationResponseDlgCtr::WaitingResponse() {
  title->setText("WAITING");
  operation->setText("Waiting...");
  ShowOnly(*waiting);
}

/// The server may have handled the request or not. Goods for real money will be delivered in both cases.
void OperationResponseDlgCtr::OnNoAnswer() {
  // A timeout or a lost connection must not replace a result that is already shown; in that case
  // `waiting` is hidden.
  if (!IsOpen() || !waiting->activeSelf()) return;
  isRealMoney_ ? ShowMessage(Dsp::ON_ITS_WAY, Dsp::ON_ITS_WAY_TEXT, /*isFailure=*/false)
               : ShowMessage(Dsp::NO_ANSWER, Dsp::NO_ANSWER_TEXT, /*isFailure=*/true);
}

// ---- the result

/// Also sets the title, because the dialog may have been opened for another request.
void OperationResponseDlgCtr::ShowSuccess(int type, const RewardItem1& reward, const std::string& status) {
  title->setText(kOperations[size_t(type)].title);
  operation->setText(status);
  // This and `UpdateUI` must precede the caption, because `CanEquip` reads `isRewardShown_` and
  // the item that `thing` shows.
  ShowOnly(thing->node());
  thing->UpdateUI(reward);
  ok->node().find("caption")->get<Label>()->setText(CanEquip() ? "Equip" : "Done");
  AnswerDlg::RevealRewards({thing.get()});
  SoundManager::Instance().PlaySound2D(SoundManager::newCue_ID);
  UpdateAllViews();
}

void OperationResponseDlgCtr::ShowMessage(const std::string& status, const std::string& text,
                                          bool isFailure) {
  // The dialog may show the reward of another request, which must stay until the player takes it.
  if (isRewardShown_) {
    // A success is still announced by a toast, whereas a failure is dropped without a sign.
    if (!isFailure) Platform::ToastShort(status);
    return;
  }
  operation->setText(status);
  reason->setText(text);
  reasonSign->setText(isFailure ? "⚠️" : "✅");
  ShowOnly(*reasonGroup);
  // Replaces an "Equip" or "Done" that an earlier reward may have left on the button.
  ok->node().find("caption")->get<Label>()->setText("OK");
  ShowButton();
  UpdateAllViews();
}

void OperationResponseDlgCtr::ShowFailure(int type, int result,
                                          std::initializer_list<std::pair<int, const char*>> reasons) {
  // The text for a code that `reasons` doesn't list. If a code were listed twice, the later text
  // would win.
  const char* reasonText = Dsp::ERROR_INVALID;
  for (const auto& [code, text] : reasons)
    if (code == result) reasonText = text;
  // While a reward is shown, the title belongs to that reward's request.
  if (!isRewardShown_) title->setText(kOperations[size_t(type)].title);
  ShowMessage(kOperations[size_t(type)].failed, reasonText, /*isFailure=*/true);
}

/// Returns whether this dialog can show the reward of an answer that arrives now. A reward that is already
/// shown belongs to another request.
bool OperationResponseDlgCtr::IsWaitingForReward() const { return IsOpen() && !thing->node().activeSelf(); }

void OperationResponseDlgCtr::ShowResult(int type, int result, const RewardItem1& reward,
                                         const char* successStatus) {
  // If the dialog doesn't wait, a granted reward goes to the menu, and a failure isn't shown at
  // all.
  const bool isGranted = result == Var::RESULT_OK;
  if (IsWaitingForReward())
    return isGranted ? ShowSuccess(type, reward, successStatus) : ShowFailure(type, result);
  if (isGranted) PackRewardDlgCtr::ShowInMenu(*this, {reward});
}

void OperationResponseDlgCtr::OnResponse_BuyItem(const CCBuyItemResponse& answer, bool showForce) {
  // Without `showForce`, an answer for a closed dialog is dropped here, even for a successful
  // purchase.
  if (!IsOpen()) {
    if (!showForce) return;
    ShowIn(0.5f, Var::OPERATION_BUY_ITME);
  }
  const bool isForRealMoney =  // coins, gems, offers and the piggy bank
      answer.type() <= Var::ITEM_TYPE_GEM || answer.type() >= Var::ITEM_TYPE_PROMOTION;
  // Checked before the ordinary failures: a purchase with real money that isn't delivered yet is
  // reported as on its way, unless it was refunded. Only the refund counts as a failure.
  if (!Var::IsDelivered(answer.result()) && isForRealMoney)
    return DealMgr::IsRefunded(answer.result())
               ? ShowMessage(Dsp::OPERATION_BUY_ITEM_TITLE_FAILED, Dsp::PAID_BACK, /*isFailure=*/true)
               : ShowMessage(Dsp::ON_ITS_WAY, Dsp::ON_ITS_WAY_TEXT, /*isFailure=*/false);
  // Real money is dealt with above, so what remains are goods for coins or gems, where a lack of
  // either is a likely reason.
  if (!Var::IsDelivered(answer.result()))
    return ShowFailure(Var::OPERATION_BUY_ITME, answer.result(),
                       {{Var::RESULT_ERR_COIN_NOT_EH, Dsp::ERROR_NOCOINS},
                        {Var::RESULT_ERR_GEM_NOT_EH, Dsp::ERROR_NOGEMS},
                        {Var::RESULT_ERR_OWNED, Dsp::ERROR_OWNED}});
  if (answer.type() == Var::ITEM_TYPE_PROMOTION) return ShowPromotion(answer);

  RewardItem1 bought = RewardItem1::ConvertFrom(answer.item());
  // An answer without an item still names the goods in its own type, id and number.
  if (!answer.has_item()) bought = {answer.type(), answer.id(), answer.num()};
  // Showing the new goods here would replace a reward that the player hasn't taken yet, so they
  // wait in a dialog of their own.
  if (isRewardShown_)  // the goods of the previous purchase are still shown
    return PackRewardDlgCtr::ShowAsFollowUp(*this, {bought});
  // Must run before the dialogs below are added, since they follow this one. A table whose item
  // has `Num` 500 is shown here, and then a second dialog shows 500 coins.
  ShowSuccess(Var::OPERATION_BUY_ITME, bought, Dsp::OPERATION_BUY_ITEM_TITLE_SUCCESS);
  // For a pool table, `item` contains the number of coins that the player gets with it, not the number of
  // tables.
  if (answer.has_item() && bought.Type == Var::ITEM_TYPE_TABLE && bought.Num > 0)
    RewardDlgCtr::ShowAsFollowUp(*this, {{Var::ITEM_TYPE_COIN, 0, bought.Num}});
  if (bought.Type == Var::ITEM_TYPE_BOX)
    DlgQueue::AddFollowUpDialog(*this, [] { MenuLink::Open("cue boxes"); });
}

/// Shows the cue or table of the pack in this dialog, and the other goods in the next dialog. If there are
/// several cues and tables, this dialog shows the last of them.
void OperationResponseDlgCtr::ShowPromotion(const CCBuyItemResponse& answer) {
  // The dialog is taken by an earlier reward, so the whole pack goes to the next dialog and no cue
  // or table is singled out.
  if (isRewardShown_)
    return PackRewardDlgCtr::ShowAsFollowUp(*this, RewardItem1::ConvertFrom(answer.items()));
  std::vector<RewardItem1> others;
  std::optional<RewardItem1> cueOrTable;
  // For coins, cue A and table B, `others` first gets the coins and A is kept. At B, A moves to
  // the front of `others`, and B takes its place. So this dialog shows B, and the next one A and
  // the coins.
  for (const RewardItem1& reward : RewardItem1::ConvertFrom(answer.items())) {
    if (reward.Type != Var::ITEM_TYPE_CUE && reward.Type != Var::ITEM_TYPE_TABLE) {
      others.push_back(reward);
      continue;
    }
    if (cueOrTable) others.insert(others.begin(), *cueOrTable);
    cueOrTable = reward;
  }
  // `ShowSuccess` would stop the timeout too, but `OnClose` below is also reached directly, for a
  // pack without a cue or table.
  timeout_.Stop();
  if (cueOrTable)
    ShowSuccess(Var::OPERATION_BUY_ITME, *cueOrTable, Dsp::OPERATION_BUY_ITEM_TITLE_SUCCESS);
  else
    OnClose();
  PackRewardDlgCtr::ShowAsFollowUp(*this, std::move(others));
}

void OperationResponseDlgCtr::OnResponse_GetReward(const CCGetTaskRewardResponse& answer) {
  if (!IsOpen()) return;
  if (answer.result() != Var::RESULT_OK)
    return ShowFailure(Var::OPERATION_GET_REWARD, answer.result(),
                       {{Var::RESULT_ERR_OWNED, Dsp::ERROR_OWNED}});
  timeout_.Stop();
  // This reward has its own dialog, so a waiting dialog just closes. One that shows another reward
  // stays open, and the new dialog follows it.
  if (!isRewardShown_) OnClose();
  RewardDlgCtr::ShowAsFollowUp(*this, {{answer.reward_type(), 0, answer.reward_num()}});
}

void OperationResponseDlgCtr::OnResponse_GetReward(const RewardItem1& reward) {
  // Covers both a closed dialog and one that still shows another reward; the menu shows the new
  // reward in both cases.
  if (!IsWaitingForReward()) return PackRewardDlgCtr::ShowInMenu(*this, {reward});
  ShowSuccess(Var::OPERATION_GET_REWARD, reward,
              reward.ReplacesOwned ? Dsp::REWARD_DSP_INSTEAD : Dsp::OPERATION_REWARD_TITLE_SUCCESS);
}

void OperationResponseDlgCtr::OnResponse_GetRewards(std::vector<RewardItem1> things) {
  if (!IsWaitingForReward()) return PackRewardDlgCtr::ShowInMenu(*this, std::move(things));
  // Otherwise the timer could still fire after closing. `OnNoAnswer` would ignore it, but the
  // player data would be refreshed needlessly.
  timeout_.Stop();
  OnClose();
  PackRewardDlgCtr::ShowAsFollowUp(*this, std::move(things));
}

void OperationResponseDlgCtr::OnResponse_Refused(int result) {
  // With the dialog closed, the player isn't told about the refusal.
  if (IsOpen()) ShowFailure(Var::OPERATION_GET_REWARD, result);
}

void OperationResponseDlgCtr::OnResponse_OpenBox(const CCOpenBoxResponse& answer) {
  const bool isGranted = Var::IsGranted(answer.result());
  // A failed opening is reported only while the dialog waits, so it can't disturb another reward.
  if (!isGranted && IsWaitingForReward())
    ShowFailure(Var::OPERATION_OPEN_BOX, answer.result(),
                {{Var::RESULT_ERR_METRAIL_NOT_EH, Dsp::ERROR_NOT_ENGOUGH}});
  if (!isGranted) return;
  std::vector<RewardItem1> things = RewardItem1::ConvertFrom(answer.items());
  if (!IsWaitingForReward()) {
    // `onBoxOpened` isn't invoked on this path, so the piece that its listeners would present is
    // put in front of the other rewards.
    things.insert(things.begin(), RewardItem1::ConvertFrom(answer.item()));  // the cue piece
    return PackRewardDlgCtr::ShowInMenu(*this, std::move(things));
  }
  timeout_.Stop();
  OnClose();
  // Must come before the next call: listeners add their dialogs to the queue here, and the
  // remaining rewards should come after them.
  onBoxOpened.Invoke(answer);
  PackRewardDlgCtr::ShowAsFollowUp(*this, std::move(things));
  UpdateAllViews();
}

void OperationResponseDlgCtr::OnResponse_ComposeCue(const CCComposeCueResponse& answer) {
  // The answer carries just the id of the cue, so the reward is built here with a count of 1.
  const RewardItem1 cue{Var::ITEM_TYPE_CUE, answer.cue_id(), 1};
  ShowResult(Var::OPERATION_COMPOSE_CUE, answer.result(), cue, Dsp::OPERATION_GET_CUE_TITLE_SUCCESS);
}

void OperationResponseDlgCtr::OnResponse_CueCharge(const CCCueChargeResponse& answer) {
  // `operate_type` is the index in `kCharges`. The cast also rejects negative values, which would
  // otherwise read outside the array.
  if (!IsOpen() || size_t(answer.operate_type()) >= kCharges.size()) return;
  const Charge& charge = kCharges[size_t(answer.operate_type())];
  // A recharge brings no item to show, so its success is a message, not a reward.
  if (answer.result() == Var::RESULT_OK) return ShowMessage(charge.done, charge.text, /*isFailure=*/false);
  ShowMessage(charge.failed,
              answer.result() == Var::RESULT_ERR_COIN_NOT_EH ? Dsp::ERROR_NOCOINS : charge.failureReason,
              /*isFailure=*/true);
}

void OperationResponseDlgCtr::OnResponse_GetFreeReward(const CCGetRewardResponse& answer) {
  // Differs from the weekly ranking reward below just in the operation, which selects the title
  // and the failure text.
  ShowResult(Var::OPERATION_GET_FREE_REWARD, answer.result(), RewardItem1::ConvertFrom(answer.item()),
             Dsp::OPERATION_REWARD_TITLE_SUCCESS);
}

void OperationResponseDlgCtr::OnResponse_GetWeekRankReward(const CCGetWeekRankRewardResponse& answer) {
  ShowResult(Var::OPERATION_GET_REWARD, answer.result(), RewardItem1::ConvertFrom(answer.item()),
             Dsp::OPERATION_REWARD_TITLE_SUCCESS);
}

void OperationResponseDlgCtr::OnResponse_FacebookUnlink(const CCFacebookUnlinkResponse& answer) {
  // Unlinking grants nothing, so an answer for a closed dialog can be dropped without losing a
  // reward.
  if (!IsOpen()) return;
  if (answer.result() == Var::RESULT_OK)
    return ShowMessage(Dsp::OPERATION_FACEBOOK_UNLINK_TITLE_SUCCESS,
                       Dsp::OPERATION_FACEBOOK_UNLINK_RESULT_SUCCESS, /*isFailure=*/false);
  ShowFailure(
      Var::OPERATION_FACEBOOK_UNLINK, answer.result(),
      {{Var::RESULT_ERR_FACEBOOK_AUTH_FAILED, Dsp::OPERATION_FACEBOOK_UNLINK_RESULT_FAILED_AUTH_FAILED},
       {Var::RESULT_ERR_FACEBOOK_NOT_LINKED, Dsp::OPERATION_FACEBOOK_UNLINK_RESULT_FAILED_NOT_LINKED},
       {Var::RESULT_ERR_FACEBOOK_UNLINK_FAILED, Dsp::OPERATION_FACEBOOK_UNLINK_RESULT_FAILED_UNLINK},
       {Var::RESULT_ERR_FACEBOOK_UNLINK_NOTMATCH, Dsp::OPERATION_FACEBOOK_UNLINK_RESULT_FAILED_NOT_MATCH}});
}

void OperationResponseDlgCtr::OnResponse_FacebookLink(const CCFacebookLinkResponse& answer) {
  constexpr const char* kLinked = Dsp::OPERATION_FACEBOOK_LINK_TITLE_SUCCESS;
  // Handled before the `IsOpen` check, so that the gift for linking is still shown in the menu if
  // the dialog was closed in the meantime.
  if (answer.result() == Var::RESULT_OK && answer.isreward())
    return ShowResult(Var::OPERATION_FACEBOOK_LINK, answer.result(),
                      {Var::FIRST_LINK_FACEBOOK_REWARDTYPE, 0, Var::FIRST_LINK_FACEBOOK_REWARDNUM}, kLinked);
  if (!IsOpen()) return;
  // Three result codes count as linked and differ in their explanation; the others fall through to
  // `ShowFailure`. Plain `RESULT_OK` gets here only without a gift.
  switch (answer.result()) {
    case Var::RESULT_OK:
      return ShowMessage(kLinked, Dsp::OPERATION_FACEBOOK_LINK_RESULT_SUCCESS, /*isFailure=*/false);
    case Var::RESULT_OK_FACEBOOK_ALREADY_LINKED:
      return ShowMessage(kLinked, Dsp::OPERATION_FACEBOOK_LINK_RESULT_SUCCESS_ALREADY_LINKED,
                         /*isFailure=*/false);
    case Var::RESULT_OK_FACEBOOK_ALREADY_TAKEN:
      return ShowMessage(kLinked, Dsp::OPERATION_FACEBOOK_LINK_RESULT_SUCCESS_ALREDAY_TAKEN,
                         /*isFailure=*/false);
  }
  ShowFailure(
      Var::OPERATION_FACEBOOK_LINK, answer.result(),
      {{Var::RESULT_ERR_FACEBOOK_AUTH_FAILED, Dsp::OPERATION_FACEBOOK_LINK_RESULT_FAILED_AUTH_FAILED},
       {Var::RESULT_ERR_FACEBOOK_LINK_FAILED, Dsp::OPERATION_FACEBOOK_LINK_RESULT_FAILED_LINK_ERROR}});
}

void OperationResponseDlgCtr::OnResponse_SpinError(int errorType) {
  // The names of the texts mislead: RESULT_ERR_INVALID shows "Request failed.", and any other error shows
  // "Request is invalid."
  ShowMessage(
      Dsp::OPERATION_SPIN_TITLE_FAILED,
      errorType == Var::RESULT_ERR_INVALID ? Dsp::OPERATION_SPIN_RESULT_FAILED_ERROR : Dsp::ERROR_INVALID,
      /*isFailure=*/true);
}

void OperationResponseDlgCtr::OnResponse_SpinError(const std::string& newTitle, const std::string& text) {
  // `ShowMessage` doesn't touch the title, so it is set here. The same text also serves as the
  // status line.
  title->setText(newTitle);
  ShowMessage(newTitle, text, /*isFailure=*/true);
}

void OperationResponseDlgCtr::OnResponse_ChangeCountryError(const std::string& status,
                                                            const std::string& text) {
  title->setText("CHANGE COUNTRY");
  ShowMessage(status, text, /*isFailure=*/true);
}

// ---- closing

bool OperationResponseDlgCtr::CanEquip() const {
  const int type = thing->Shown().Type;
  // The item alone isn't enough: `thing` may be hidden while a message or the waiting part is
  // shown.
  return isRewardShown_ && (type == Var::ITEM_TYPE_CUE || type == Var::ITEM_TYPE_TABLE);
}

void OperationResponseDlgCtr::OnDone() {
  // Decided while the reward is still shown. `HideOver` acts on it later, and closing without this
  // button equips nothing.
  mustEquip_ = CanEquip();
  OnClose();
}

void OperationResponseDlgCtr::HideOver() {
  AnswerDlg::HideOver();
  // Reads and clears the flag in one step, before the listeners run, so that one press equips once
  // even if a listener opens this dialog again.
  if (!std::exchange(mustEquip_, false)) return;
  onEquip.Invoke(thing->Shown().Type, thing->Shown().Id);
}
