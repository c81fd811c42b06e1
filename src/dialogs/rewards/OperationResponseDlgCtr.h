#pragma once
#include <functional>
#include <string>

#include "core/base/Notice.h"
#include "dialogs/rewards/AnswerDlg.h"
#include "proto/account.fwd.h"
#include "proto/offers.fwd.h"
#include "proto/ranking.fwd.h"
#include "proto/shared.fwd.h"
#include "proto/shop.fwd.h"

/// Shows an operation from its request to the server's answer: a purchase, the opening of a box, a cue that
/// is composed or recharged, a reward. `DialogAnswers` opens it for the requests of `DealMgr` and passes the
/// answers to it. Code that sends other requests opens the dialog itself and calls `OnResponse_...`. The
/// dialogs that follow this one wait in the `DlgQueue`.
class OperationResponseDlgCtr : public AnswerDlg {
 public:
  FIELDS(AnswerDlg, title, operation, reason, reasonSign, waiting, reasonGroup)

  Ref<Label> title, operation, reason, reasonSign;
  Ref<Node> waiting, reasonGroup;

  /// `type`: Var::OPERATION_...; -1 keeps the texts. `way`: the second argument of `DealMgr::onOperation`.
  void ShowIn(float duration, int type, bool scaleShake = false, int way = 0);
  void ShowIn(float duration) override { ShowIn(duration, -1); }
  void WaitingResponse();
  void OnNoAnswer() override;

  // ---- the answers. If the dialog is closed, a purchase opens it again; most rewards are shown in the menu
  void OnResponse_BuyItem(const CCBuyItemResponse& answer, bool showForce);
  void OnResponse_GetReward(const CCGetTaskRewardResponse& answer);
  void OnResponse_GetReward(const CCItemEx& item);
  void OnResponse_GetRewards(std::vector<RewardItem1> things);  ///< several, or none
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

  /// A box was opened. The shop adds its dialogs to the `DlgQueue`, before the other contents of the box.
  static inline Notice<const CCOpenBoxResponse&> onBoxOpened;
  /// The player has pressed "Equip", and the dialog has closed. Arguments: item type (cue or table) and id.
  static inline Notice<int, int> onEquip;

 private:
  void Enter(int type, int way);
  void ShowOnly(Node& part);  ///< shows one of `waiting`, `thing` and `reasonGroup`, hides the others
  void Give(int type, const RewardItem1& reward, const std::string& line);
  void Tell(const std::string& line, const std::string& text, bool failed);
  void Refuse(int type, int result, std::initializer_list<std::pair<int, const char*>> reasons = {});
  bool IsAwaited() const;  ///< whether this dialog can show the reward of an answer that arrives now
  void Take(int type, int result, const RewardItem1& thing, const char* line);  ///< shows reward or refusal
  void BuyPromotion(const CCBuyItemResponse& answer);
  bool CanEquip() const;

  bool isPaid_ = false;  ///< the dialog waits for a purchase with real money
  bool equips_ = false;
};
