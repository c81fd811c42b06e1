#pragma once
#include <string>

#include "dialogs/rewards/RewardStageDlg.h"

/// Shows a gift from the server and the reason for it: a new version, a match that was interrupted, or an
/// upgrade of the server. Each reason has its own layout.
///   const NoticeRewardDlg::Notice notice{.text = "...", .gift = reward};
///   DlgPanelCtr::OpenAs<NoticeRewardDlg>("CompensateRewardDlg", 0.5f, notice);
class NoticeRewardDlg : public RewardStageDlg {
 public:
  FIELDS(RewardStageDlg, title, text, bonus, thing)
  Ref<Label> title, text, bonus;
  Ref<PackRewardItem> thing;

  struct Notice {
    std::string title, text;  ///< empty: the text of the layout
    std::string bonus;        ///< a second text, below the gift; may be empty
    RewardItem1 gift;
  };
  void ShowIn(float duration, const Notice& notice);
  void OnClose() override;
};
