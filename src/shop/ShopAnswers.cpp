#include "shop/ShopAnswers.h"

#include "core/values/Var.h"
#include "dialogs/rewards/OperationResponseDlgCtr.h"
#include "shop/cues/CueGroupCtr.h"
#include "shop/tables/TableGroupCtr.h"

void ShopAnswers::Create() {
  OperationResponseDlgCtr::onEquip.AddListener(*this, [](int type, int id) {
    type == Var::ITEM_TYPE_CUE ? CueGroupCtr::ChangeUsingCue(id) : TableGroupCtr::ChangeUsingTable(id);
  });
}
