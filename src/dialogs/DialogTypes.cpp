#include "dialogs/DialogTypes.h"

#include "dialogs/prompts/AskDlgs.h"
#include "dialogs/prompts/TipDlgCtr.h"
#include "engine/scene/Scenes.h"
#include "ui/host/DlgPanelCtr.h"

void addDialogTypes() {
  TYPES(types(), ConfirmDlgCtr, ResultDlgCtr, SpecialTipDlgCtr, TipDlgCtr, ConnectFailedDlgCtr,
        GlobalNoticeDlgCtr, ExitDlgCtr, LeaveDlgCtr)
  DlgPanelCtr::Add<ConfirmDlgCtr>("ConfirmDlg", 400);
  DlgPanelCtr::Add<ResultDlgCtr>("ResultDlg", 400);
  DlgPanelCtr::Add<SpecialTipDlgCtr>("SpecialTipDlg", 351);
  DlgPanelCtr::Add<GlobalNoticeDlgCtr>("GlobalNoticeDlg", 400);
  DlgPanelCtr::Add<TipDlgCtr>("TipDlg", 420, true);
  DlgPanelCtr::Add<ConnectFailedDlgCtr>("ConnectFailedDlg", 420, true);
  DlgPanelCtr::Add<ExitDlgCtr>("ExitDlg", 420, true);
  DlgPanelCtr::Add<LeaveDlgCtr>("LeaveDlg", 420, true);
}
