#include "dialogs/DialogTypes.h"

#include "dialogs/prompts/AskDlgs.h"
#include "dialogs/prompts/FakeLoadingCtr.h"
#include "dialogs/prompts/TipDlgCtr.h"
#include "dialogs/settings/CreditContentCtr.h"
#include "dialogs/settings/SettingDlgCtr.h"
#include "engine/scene/Scenes.h"
#include "menu/MenuDoor.h"
#include "ui/host/UIMgr2D.h"

void addDialogTypes() {
  TYPES(types(), ConfirmDlgCtr, ResultDlgCtr, SpecialTipDlgCtr, TipDlgCtr, ConnectFailedDlgCtr,
        GlobalNoticeDlgCtr, ExitDlgCtr, LeaveDlgCtr, FakeLoadingCtr, SettingDlgCtr, CreditContentCtr)
  DlgPanelCtr::Add<ConfirmDlgCtr>("ConfirmDlg", 400);
  DlgPanelCtr::Add<ResultDlgCtr>("ResultDlg", 400);
  DlgPanelCtr::Add<SpecialTipDlgCtr>("SpecialTipDlg", 351);
  DlgPanelCtr::Add<GlobalNoticeDlgCtr>("GlobalNoticeDlg", 400);
  DlgPanelCtr::Add<TipDlgCtr>("TipDlg", 420, true);
  DlgPanelCtr::Add<ConnectFailedDlgCtr>("ConnectFailedDlg", 420, true);
  DlgPanelCtr::Add<ExitDlgCtr>("ExitDlg", 420, true);
  DlgPanelCtr::Add<LeaveDlgCtr>("LeaveDlg", 420, true);
  DlgPanelCtr::Add<FakeLoadingCtr>("FakeLoading", 2000, true);
  DlgPanelCtr::Add<SettingDlgCtr>("SettingDlg", 351);
  MenuDoor::Hang("settings", [] {
    if (auto* dialog = UIMgr2D::Instance().dlgPanelCtr->get<SettingDlgCtr>()) dialog->ShowIn(0.5f);
  });

  DlgPanelCtr::Sample<FakeLoadingCtr>([](auto& bar) { bar.Show(); });
  DlgPanelCtr::Sample<ConfirmDlgCtr>([](auto& dialog) {
    dialog.ShowIn(0.5f, "Continue?", "This deletes the account and begins a new one. Are you sure?", {});
  });
  DlgPanelCtr::Sample<ResultDlgCtr>([](auto& dialog) {
    dialog.ShowIn(0.5f, "Deleted", "Your account has been deleted.\nRestart the game now.");
  });
  DlgPanelCtr::Sample<SpecialTipDlgCtr>([](auto& dialog) {
    dialog.ShowIn(0.5f, "Last week", "You came in 12th. The prize is on your account.");
  });
  DlgPanelCtr::Sample<GlobalNoticeDlgCtr>(
      [](auto& dialog) { dialog.Show("News", "The hall closes at midnight for an hour of cleaning.", ""); });
  DlgPanelCtr::Sample<TipDlgCtr>([](auto& dialog) { dialog.Show("You can watch video after the game."); });
  DlgPanelCtr::Sample<ConnectFailedDlgCtr>([](auto& dialog) { dialog.Show("Connect failed!", false); });
  DlgPanelCtr::Sample<LeaveDlgCtr>([](auto& dialog) { dialog.OnShow(); });
}
