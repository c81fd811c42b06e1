#pragma once
#include <string>

#include "dialogs/rewards/RewardStageDlg.h"

/// The house gives something and says why: for a new version, for a match that it broke off, for its own
/// improvements. One class, a layout for each.
///   DlgPanelCtr::OpenAs<NoticeRewardDlg>("CompensateRewardDlg", 0.5f, {.text = "...", .gift = reward});
class NoticeRewardDlg : public RewardStageDlg {
 public:
  FIELDS(RewardStageDlg, title, text, bonus, thing)
  Ref<Label> title, text, bonus;
  Ref<PackRewardItem> thing;

  struct Notice {
    std::string title, text;  ///< empty: as the layout says
    std::string bonus;        ///< a second line, below
    RewardItem1 gift;
  };
  void ShowIn(float duration, const Notice& notice);
  void OnClose() override;
};
