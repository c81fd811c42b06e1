#include "dialogs/DialogTypes.h"

#include "dialogs/rewards/RewardTypes.h"
#include "dialogs/settings/CreditContentCtr.h"
#include "dialogs/settings/SettingDlgCtr.h"
#include "engine/scene/Scenes.h"
#include "ui/MenuDoor.h"
#include "ui/host/UIMgr2D.h"

void addDialogTypes() {
  addRewardDialogs();
  TYPES(types(), SettingDlgCtr, CreditContentCtr)
  DlgPanelCtr::Add<SettingDlgCtr>("SettingDlg");
  MenuDoor::Hang("settings", [] { DlgPanelCtr::Open<SettingDlgCtr>(0.5f); });
}
