/*
 * Enters the match's component classes in the shared type list, then adds the offline result
 * dialog and the match commands.
 */
#include "match/MatchTypes.h"

#include "engine/scene/Scenes.h"
#include "match/MatchScript.h"
#include "match/PlaySceneCtr.h"
#include "match/camera/CameraWatchCtr.h"
#include "match/chat/ChatGroupCtr.h"
#include "match/hud/OfflineResultDlgCtr.h"
#include "match/hud/PlayDragPanelCtr.h"
#include "match/hud/PlayPanelCtr.h"
#include "ui/host/DlgPanelCtr.h"

// The result dialog is added with the back key ignored; while it is visible, PlaySceneCtr::OnBack
// answers that key by calling the dialog's OnMenu.
void addMatchTypes() {
  TYPES(types(), PlaySceneCtr, PoolCtr, PocketPickCtr, CameraSF, ShotCamera, CameraWatchCtr, TableView,
        PlayPanelCtr, PlayDragPanelCtr, ForceCtr, FineAdjustDirCtr, SpinCtr, SpinBigCtr, SpinBigBgCtr,
        BallSlotMgr, RoleGroupCtr, PlayRoleCtr, LeftTimeTipCtr, OfflineResultDlgCtr, PotEffectView,
        ChatGroupCtr, ChatItem, PlayChatGroupCtr, PushOutCtr, SettingSubPanelCtr, HelpInfoGroupCtr,
        SideBubble, OppoNetStateCtr)
  DlgPanelCtr::Add<OfflineResultDlgCtr>("OfflineResultDlg", BackKey::Ignored);
  addMatchCommands();
}
