#include "dialogs/rewards/RewardTypes.h"

#include "core/values/Var.h"
#include "dialogs/DialogAnswers.h"
#include "dialogs/DlgQueue.h"
#include "dialogs/rewards/OperationResponseDlgCtr.h"
#include "dialogs/rewards/RewardDlgCtr.h"
#include "dialogs/rewards/UniverseDlgCtr.h"
#include "engine/scene/Scenes.h"
#include "proto/poolproto.pb.h"
#include "ui/host/UIMgr2D.h"

namespace {
const std::vector<RewardItem1> kFiveThings = {{Var::ITEM_TYPE_COIN, 0, 5000, 5000},
                                              {Var::ITEM_TYPE_GEM, 0, 50, 50},
                                              {Var::ITEM_TYPE_BOX, 2, 1, 1},
                                              {Var::ITEM_TYPE_CUE_FRAG_COIN, 0, 12, 12},
                                              {Var::ITEM_TYPE_PLAY_SPIN, 0, 3, 3}};
}  // namespace

void addRewardDialogs() {
  TYPES(types(), DlgQueue, DialogAnswers, PackRewardItem, OperationResponseDlgCtr, RewardDlgCtr,
        PackRewardDlgCtr, UniverseDlgCtr)
  DlgPanelCtr::Add<OperationResponseDlgCtr>("OperationResponseDlg", 400);
  DlgPanelCtr::Add<RewardDlgCtr>("RewardDlg", 400, true);
  DlgPanelCtr::Add<PackRewardDlgCtr>("Pack_Reward_Dlg", 400, true);
  DlgPanelCtr::Add<UniverseDlgCtr>("UniverseDlg", 400, true);

  DlgPanelCtr::Sample<OperationResponseDlgCtr>([](auto& dialog) {
    dialog.ShowIn(0.5f, Var::OPERATION_BUY_ITME);
    after(dialog, 1.2f, [&dialog] {
      CCBuyItemResponse answer;
      answer.set_result(Var::RESULT_OK);
      answer.mutable_item()->set_type(Var::ITEM_TYPE_CUE);
      answer.mutable_item()->set_id(23);
      answer.mutable_item()->set_num(1);
      dialog.OnResponse_BuyItem(answer, false);
    });
  });
  DlgPanelCtr::Sample<RewardDlgCtr>([](auto& dialog) {
    dialog.StartShowRewardData({{Var::ITEM_TYPE_COIN, 0, 450, 300, 1.5f}, {Var::ITEM_TYPE_BOX, 1, 1, 1}});
  });
  DlgPanelCtr::Sample<PackRewardDlgCtr>([](auto& dialog) {
    dialog.SetDatas(kFiveThings);
    dialog.ShowIn(0.5f);
  });
  DlgPanelCtr::Sample<UniverseDlgCtr>([](auto& dialog) {
    dialog.ShowIn("WAITING", "", "", true);
    after(dialog, 2, [&dialog] {
      dialog.ShowRewards({kFiveThings.begin(), kFiveThings.begin() + 3}, "CONGRATULATIONS",
                         "You received the rewards");
    });
  });
}
