#include "shop/ShopAnswers.h"

#include "core/values/Var.h"
#include "data/GameData.h"
#include "dialogs/rewards/OperationResponseDlgCtr.h"
#include "net/DealMgr.h"
#include "net/NetMgr.h"
#include "shop/cues/CueGroupCtr.h"
#include "ui/inf/InfPanelCtr.h"

namespace {
void Tell(std::string_view tip) {
  if (auto* tips = InfPanelCtr::Instance()) tips->ShowGameTip(tip);
}

void Equip(int type, int id) {
  if (type == Var::ITEM_TYPE_CUE) return CueGroupCtr::ChangeUsingCue(id);
  GameData::Instance().playerData.table_id = id;
  NetMgr::Instance().ChangeTable(id);
}
}  // namespace

void ShopAnswers::Create() {
  OperationResponseDlgCtr::onEquip.AddListener(*this, Equip);
  DealMgr& deals = DealMgr::Instance();
  deals.onTip.AddListener(*this, [](const std::string& tip) { Tell(tip); });
  deals.onCoinStore.AddListener(*this, [] { Tell("Need more coins!"); });
  deals.onGemStore.AddListener(*this, [] { Tell("Need more gems!"); });
}
