/*
 * Registers the reward, bonus and notice dialogs with the systems that open them.
 * `addRewardDialogs` is the entry point: it adds a script command, the conditions for balance
 * labels, a step after a result, the component types, the layouts with their back key behaviour,
 * and the menu links. The two sample functions supply made-up data, so that the dialogs can be
 * viewed without a server.
 */
#include "dialogs/rewards/RewardTypes.h"

#include "core/values/Dsp.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "dialogs/DialogAnswers.h"
#include "dialogs/DlgQueue.h"
#include "dialogs/bonus/DailyBounsDlgCtr.h"
#include "dialogs/bonus/FreeBonusDlgCtr.h"
#include "dialogs/bonus/VideoDlgs.h"
#include "dialogs/notices/NoticeRewardDlg.h"
#include "dialogs/notices/OutsideDlgs.h"
#include "dialogs/notices/VersionUpdateDlgs.h"
#include "dialogs/rewards/OperationResponseDlgCtr.h"
#include "dialogs/rewards/RewardDlgCtr.h"
#include "dialogs/rewards/UniverseDlgCtr.h"
#include "engine/play/Script.h"
#include "engine/scene/Scenes.h"
#include "proto/offers.h"
#include "proto/shop.h"
#include "ui/BalanceLabel.h"
#include "ui/GameMgr.h"
#include "ui/MenuLink.h"
#include "ui/ResultSteps.h"
#include "ui/host/DlgPanelCtr.h"

namespace {
// Five rewards fill exactly one row of `PackRewardDlgCtr`, so its sample closes without a second
// list.
const std::vector<RewardItem1> kSampleRewards = {{Var::ITEM_TYPE_COIN, 0, 5000},
                                                 {Var::ITEM_TYPE_GEM, 0, 50},
                                                 {Var::ITEM_TYPE_BOX, 2, 1},
                                                 {Var::ITEM_TYPE_CUE_FRAG_COIN, 0, 12},
                                                 {Var::ITEM_TYPE_PLAY_SPIN, 0, 3}};

// ---- sample data for viewing the dialogs, in the form of the server's answers

void addRewardSamples() {
  DlgPanelCtr::SetSample<OperationResponseDlgCtr>([](auto& dialog) {
    dialog.ShowIn(0.5f, Var::OPERATION_BUY_ITME);
    // The dialog first shows its waiting state. The delayed answer then takes the place of the
    // server's and goes through the same handler.
    after(dialog, 1.2f, [&dialog] {
      CCBuyItemResponse answer;
      answer.set_result(Var::RESULT_OK);
      answer.mutable_item()->set_type(Var::ITEM_TYPE_CUE);
      answer.mutable_item()->set_id(23);
      answer.mutable_item()->set_num(1);
      dialog.OnResponse_BuyItem(answer, /*showForce=*/false);
    });
  });
  DlgPanelCtr::SetSample<RewardDlgCtr>([](auto& dialog) {
    // The first reward shows a VIP bonus: 300 * 1.5 = 450. The second leaves out `PreNum`, which
    // then equals `Num`, so it has no bonus. Two rewards also show the change from one to the
    // next.
    dialog.StartShowRewardData({{Var::ITEM_TYPE_COIN, 0, 450, 300, 1.5f}, {Var::ITEM_TYPE_BOX, 1, 1}});
  });
  DlgPanelCtr::SetSample<PackRewardDlgCtr>([](auto& dialog) {
    dialog.SetDatas(kSampleRewards);
    dialog.ShowIn(0.5f);
  });
  DlgPanelCtr::SetSample<UniverseDlgCtr>([](auto& dialog) {
    dialog.ShowIn("WAITING", "", "", /*waiting=*/true);
    after(dialog, 2, [&dialog] {
      // Takes the first three samples: coins, gems and a box.
      dialog.ShowRewards({kSampleRewards.begin(), kSampleRewards.begin() + 3}, "CONGRATULATIONS",
                         Dsp::PACK_REWARD_DLG_DSP);
    });
  });
  DlgPanelCtr::SetSample<FreeBonusDlgCtr>([](auto& dialog) {
    dialog.ShowIn(0.5f, Var::REWARD_TYPE_FREECOIN);
    after(dialog, 0.3f, [&dialog] {
      CCGetRewardResponse answer;
      answer.set_type(Var::REWARD_TYPE_FREECOIN);
      answer.set_result(Var::RESULT_OK);
      answer.mutable_item()->set_type(Var::ITEM_TYPE_COIN);
      // The amount already contains the bonus: 200 * 2 = 400. The three values must agree, because
      // the dialog gets `num` as it is and doesn't have to be given a product.
      answer.mutable_item()->set_num(400);
      answer.mutable_item()->set_pre_num(200);
      answer.mutable_item()->set_vip_bet(2);
      dialog.OnResponse_GetFreeReward(answer);
    });
  });
}

void addNoticeSamples() {
  // One class serves three layouts, so each sample names its layout. The names must match those
  // that `addRewardDialogs` registers.
  DlgPanelCtr::SetSample<NoticeRewardDlg>(
      [](auto& dialog) {
        dialog.ShowIn(0.5f, {.gift = {Var::ITEM_TYPE_COIN, 0, 1000}});
      },
      "CompensateRewardDlg");
  DlgPanelCtr::SetSample<NoticeRewardDlg>(
      [](auto& dialog) {
        // Type and amount come from `Var`, so the sample follows a change of the bonus there.
        dialog.ShowIn(0.5f, {.gift = {Var::VERSION_UPDATE_BONUS_TYPE, 0, Var::VERSION_UPDATE_BONUS_NUM}});
      },
      "VersionUpdateRewardDlg");
  DlgPanelCtr::SetSample<NoticeRewardDlg>(
      [](auto& dialog) {
        // This sample also sets the title and the texts, while the other two give only the gift
        // and keep the defaults for the rest.
        dialog.ShowIn(0.5f, {.title = "New lamps",
                             .text = "The hall has new lamps, and the tables were brushed.",
                             .bonus = "Thank you for your patience!",
                             .gift = {Var::ITEM_TYPE_GEM, 0, 5}});
      },
      "ServerUpgradeRewardDlg");
  DlgPanelCtr::SetSample<ShareDlgCtr>([](auto& dialog) { dialog.ShowIn(0.5f, /*sharedIds=*/{2, 7}); });
}
}  // namespace

void addRewardDialogs() {
  // After this command, the menu opens its usual dialogs in scripts, too, such as news and gifts.
  Script::add("greet", [](Script::Call&) {
    // The flag is static and nothing here resets it, so it stays on after the command has
    // finished.
    DlgQueue::opensNewsInScripts = true;
    return Script::Result::Done;
  });
  // A menu balance must not jump to its new value while a reward dialog is open or follow-up
  // dialogs still wait. Until then it counts up as coins arrive.
  BalanceLabel::waitConditions.push_back(&RewardStageDlg::IsAnyOpen);
  BalanceLabel::waitConditions.push_back(&DlgQueue::HasFollowUpDialogs);
  ResultSteps::Add("rating", [](auto onDone) {
    DlgQueue::AddFollowUpDialog(GameMgr::Instance(), [] { return DlgPanelCtr::Open<RateDlgCtr>(0.5f); });
    // `onDone` enters the queue as a step of its own, behind the rating dialog. Calling it
    // directly would let the result steps go on before the dialog had its turn.
    DlgQueue::AddFollowUpDialog(GameMgr::Instance(), onDone);
  });
  TYPES(types(), DlgQueue, DialogAnswers, PackRewardItem, OperationResponseDlgCtr, RewardDlgCtr,
        PackRewardDlgCtr, UniverseDlgCtr)
  TYPES(types(), DailyBounsItem, DailyBounsDlgCtr, VideoBtn, FreeBonusDlgCtr, VideoRewardContentItemCtr,
        MutilVideoDlgCtr, VideoDlgCtr)
  TYPES(types(), NoticeRewardDlg, VersionUpdateDlgCtr, VersionUpdateRomoteDlgCtr, RateDlgCtr, ShareDlgItem,
        ShareDlgCtr, SupportDlgCtr)
  DlgPanelCtr::Add<OperationResponseDlgCtr>("OperationResponseDlg");
  // The back key doesn't close the reward dialogs registered with `Ignored`. This fits
  // `RewardDlgCtr` and `PackRewardDlgCtr`, which call `Open` without `onStack` and let the rewards
  // fly in `OnClose`.
  DlgPanelCtr::Add<RewardDlgCtr>("RewardDlg", BackKey::Ignored);
  DlgPanelCtr::Add<PackRewardDlgCtr>("Pack_Reward_Dlg", BackKey::Ignored);
  DlgPanelCtr::Add<UniverseDlgCtr>("UniverseDlg", BackKey::Ignored);
  DlgPanelCtr::Add<DailyBounsDlgCtr>("DailyBounsDlg");
  DlgPanelCtr::Add<FreeBonusDlgCtr>("FreeBonusDlg");
  DlgPanelCtr::Add<MutilVideoDlgCtr>("MutilVideoDlg");
  DlgPanelCtr::Add<VideoDlgCtr>("VideoDlg");
  // These layouts share `NoticeRewardDlg`, so the layout name is what tells them apart.
  for (const char* layout : {"CompensateRewardDlg", "ServerUpgradeRewardDlg", "VersionUpdateRewardDlg"})
    DlgPanelCtr::Add<NoticeRewardDlg>(layout, BackKey::Ignored);
  DlgPanelCtr::Add<VersionUpdateDlgCtr>("VersionUpdateDlg", BackKey::Ignored);
  DlgPanelCtr::Add<VersionUpdateRomoteDlgCtr>("VersionUpdateRemoteDlg", BackKey::Ignored);
  DlgPanelCtr::Add<RateDlgCtr>("RateDlg");
  DlgPanelCtr::Add<ShareDlgCtr>("ShareDlg");
  DlgPanelCtr::Add<SupportDlgCtr>("SupportDlg");
  addRewardSamples();
  addNoticeSamples();

  // The links store functions, so a dialog is opened when its link is used and not during this
  // registration.
  MenuLink::Register("daily bonus", [] { DlgPanelCtr::Open<DailyBounsDlgCtr>(0.5f); });
  MenuLink::Register("videos", [] { DlgPanelCtr::Open<MutilVideoDlgCtr>(0.5f); });
  MenuLink::Register("support", [] { DlgPanelCtr::Open<SupportDlgCtr>(0.25f); });
  MenuLink::Register("version update", [] { DlgPanelCtr::Open<VersionUpdateDlgCtr>(0.5f); });
}
