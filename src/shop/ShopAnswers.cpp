#include "shop/ShopAnswers.h"

#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/match/PoolData.h"
#include "data/records/AssetData.h"
#include "data/tables/items/CueData.h"
#include "data/tables/items/FragmentData.h"
#include "dialogs/DlgQueue.h"
#include "dialogs/rewards/OperationResponseDlgCtr.h"
#include "net/NetMgr.h"
#include "proto/shop.h"
#include "shop/boxes/BoxAnimationCtr.h"
#include "shop/boxes/CueDlgCtr.h"
#include "shop/cues/CueGroupCtr.h"
#include "shop/tables/TableGroupCtr.h"
#include "ui/host/DlgPanelCtr.h"

void ShopAnswers::Create() {
  OperationResponseDlgCtr::onEquip.AddListener(*this, [](int type, int id) {
    type == Var::ITEM_TYPE_CUE ? CueGroupCtr::ChangeUsingCue(id) : TableGroupCtr::ChangeUsingTable(id);
  });
  NetMgr::Instance().messages.On<CCOpenBoxResponse>(*this, [](auto& answer) {
    const bool isGranted = Var::IsGranted(answer.result());
    BoxAnimationCtr::OnAnswer(isGranted);
    if (isGranted) PoolData::onAchievementProgress.Invoke(PoolData::COUNTED_BOXES, 1);
  });
  OperationResponseDlgCtr::onBoxOpened.AddListener(*this, [this](const CCOpenBoxResponse& answer) {
    // If the player needs no more pieces of this cue, the server gives something else. But the item's id is
    // always that of the piece.
    const int cue = FragmentData::GetCueIdByFragmentId(answer.item().id());
    if (cue < 0) return;
    const int box = CueData::GetCueDataById(cue)->m_Level - 1;  // each class of cues has its kind of box
    std::optional<RewardItem1> replacement;
    if (answer.result() == Var::RESULT_OK_INSTEAD) replacement = RewardItem1::ConvertFrom(answer.item());
    DlgQueue::AddFollowUpDialog(*this, [box] { return BoxAnimationCtr::PlayBoxAnimation(box); });
    DlgQueue::AddFollowUpDialog(
        *this, [cue, replacement] { return DlgPanelCtr::Open<CueDlgCtr>(0.5f, cue, replacement); });
  });
  // The player can also get a cue piece from other rewards. With the fourth piece, offer to make the cue.
  RewardStageDlg::onCuePieceTaken.AddListener(*this, [this](int piece) {
    DlgQueue::AddFollowUpDialog(*this, [piece]() -> BasePanel* {
      const AssetData& assets = GameData::Instance().assetData;
      const int cue = FragmentData::GetCueIdByFragmentId(piece);
      if (cue < 0 || assets.IsOwnCue(cue) || !assets.IsCanCompose(*CueData::GetCueDataById(cue)))
        return nullptr;
      return DlgPanelCtr::Open<CueDlgCtr>(0.5f, cue, std::nullopt);
    });
  });
}
