#pragma once
#include <functional>
#include <string>

#include "core/base/Notice.h"
#include "dialogs/rewards/AnswerDlg.h"
#include "proto/account.fwd.h"
#include "proto/offers.fwd.h"
#include "proto/ranking.fwd.h"
#include "proto/shop.fwd.h"

/// Shows an operation from its request to the server's answer: a purchase, the opening of a box, a cue that
/// is composed or recharged, a reward. `DialogAnswers` opens it for the requests of `DealMgr` and passes the
/// answers to it. Code that sends other requests opens the dialog itself and calls `OnResponse_...`. The
/// dialogs that follow this one wait in the `DlgQueue`.
class OperationResponseDlgCtr : public AnswerDlg {
 public:
  FIELDS(AnswerDlg, title, operation, reason, reasonSign, waiting, reasonGroup)

  Ref<Label> title;
  Ref<Label> operation;  ///< the status, such as "Purchasing..."
  /// A message without a reward, such as the reason of a failure, and its emoji.
  Ref<Label> reason, reasonSign;
  Ref<Node> waiting, reasonGroup;

  /// `type`: Var::OPERATION_...; -1 keeps the texts. `scaleShake` has no effect. `variant`: the operateType
  /// of a recharge, DealMgr::REAL_MONEY for a purchase with real money, otherwise 0.
  void ShowIn(float duration, int type, bool scaleShake = false, int variant = 0);
  void ShowIn(float duration) override { ShowIn(duration, -1); }
  /// Shows "Waiting...". Call after `ShowIn` for a request without a `Var::OPERATION_...`.
  void WaitingResponse();
  void OnNoAnswer() override;

  // ---- the answers. If the dialog is closed, most rewards are shown later, in the menu
  /// `showForce`: opens the dialog if it is closed.
  void OnResponse_BuyItem(const CCBuyItemResponse& answer, bool showForce);
  void OnResponse_GetReward(const CCGetTaskRewardResponse& answer);
  void OnResponse_GetReward(const RewardItem1& reward);
  void OnResponse_GetRewards(std::vector<RewardItem1> things);  ///< for several rewards, or none
  void OnResponse_Refused(int result);                          ///< the server has refused a reward
  void OnResponse_OpenBox(const CCOpenBoxResponse& answer);
  void OnResponse_ComposeCue(const CCComposeCueResponse& answer);
  void OnResponse_CueCharge(const CCCueChargeResponse& answer);
  void OnResponse_GetFreeReward(const CCGetRewardResponse& answer);
  void OnResponse_GetWeekRankReward(const CCGetWeekRankRewardResponse& answer);
  void OnResponse_FacebookUnlink(const CCFacebookUnlinkResponse& answer);
  void OnResponse_FacebookLink(const CCFacebookLinkResponse& answer);
  void OnResponse_SpinError(int errorType);
  void OnResponse_SpinError(const std::string& title, const std::string& text);
  void OnResponse_ChangeCountryError(const std::string& title, const std::string& text);

  void OnDone() override;
  void HideOver() override;

  /// A box was opened. The shop adds the box animation and the dialog of the cue piece to the `DlgQueue`. The
  /// dialog with the other rewards follows.
  static inline Notice<const CCOpenBoxResponse&> onBoxOpened;
  /// The player has pressed "Equip", and the dialog has closed. Arguments: item type (cue or table) and id.
  static inline Notice<int, int> onEquip;

 private:
  void ShowWaiting(int type, int variant);
  void ShowOnly(Node& part);  ///< `waiting`, `thing` (the reward) or `reasonGroup`; hides the other two
  // ---- In these functions, `type` is the operation, and `status` a line such as "Purchase Successfully!".
  void ShowSuccess(int type, const RewardItem1& reward, const std::string& status);
  void ShowMessage(const std::string& status, const std::string& text, bool isFailure);
  void ShowFailure(int type, int result, std::initializer_list<std::pair<int, const char*>> reasons = {});
  bool IsWaitingForReward() const;
  /// Shows the reward, or the failure if `result` isn't `RESULT_OK`. If the dialog doesn't wait for a reward,
  /// the menu shows the reward later.
  void ShowResult(int type, int result, const RewardItem1& reward, const char* successStatus);
  void ShowPromotion(const CCBuyItemResponse& answer);
  bool CanEquip() const;

  bool isRealMoney_ = false;  ///< the dialog waits for a purchase with real money
  bool mustEquip_ = false;    ///< the player has pressed "Equip", and the dialog is closing
};
