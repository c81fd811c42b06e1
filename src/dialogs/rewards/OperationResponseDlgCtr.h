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

/// One operation from its request to its answer: buying, opening, composing, charging, collecting. Opens when
/// `DealMgr` asks and shows the answer by itself; what follows a closed dialog stands in the `DlgQueue`.
/// Whoever asks the server directly opens it, and tells it how that ended.
class OperationResponseDlgCtr : public AnswerDlg {
 public:
  FIELDS(AnswerDlg, title, operation, reason, reasonSign, waiting, reasonGroup)

  Ref<Label> title, operation, reason, reasonSign;
  Ref<Node> waiting, reasonGroup;

  /// `type`: Var::OPERATION_...; -1 keeps the texts. `way`: as `DealMgr::onOperation` says.
  void ShowIn(float duration, int type, bool scaleShake = false, int way = 0);
  void ShowIn(float duration) override { ShowIn(duration, -1); }
  void WaitingResponse();
  void OnNoAnswer() override;

  // ---- the answers. On a closed dialog a purchase opens it again; what else they bring is told in the menu
  void OnResponse_BuyItem(const CCBuyItemResponse& answer, bool showForce);
  void OnResponse_GetReward(const CCGetTaskRewardResponse& answer);
  void OnResponse_GetReward(const CCItemEx& item);
  void OnResponse_GetRewards(std::vector<RewardItem1> things);  ///< several, or none
  void OnResponse_Refused(int result);                          ///< of a reward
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

  /// A box was opened. The shop adds its own steps to the queue; what else was in the box comes after them.
  static inline Notice<const CCOpenBoxResponse&> onBoxOpened;
  /// Closed by EQUIP: item type (cue, table) and id.
  static inline Notice<int, int> onEquip;

 private:
  void Enter(int type, int way);
  void ShowOnly(Node& part);  ///< of the waiting, the thing that is given, and the reason
  void Give(int type, const RewardItem1& reward, const std::string& line);
  void Tell(const std::string& line, const std::string& text, bool failed);
  void Refuse(int type, int result, std::initializer_list<std::pair<int, const char*>> reasons = {});
  bool IsAwaited() const;                                                       ///< an answer that comes now
  void Take(int type, int result, const RewardItem1& thing, const char* line);  ///< given or refused
  void BuyPromotion(const CCBuyItemResponse& answer);
  bool CanEquip() const;

  bool isPaid_ = false;  ///< what it waits for, with money
  bool equips_ = false;
};
