/*
 * Makes the prompts known to the program in three steps: their types, then their names for
 * `DlgPanelCtr`, then samples with example values. The exit and leave dialogs get no sample.
 */
#include "ui/prompts/Prompts.h"

#include "core/values/Dsp.h"
#include "engine/scene/Scenes.h"
#include "ui/host/DlgPanelCtr.h"
#include "ui/prompts/AskDlgs.h"
#include "ui/prompts/FakeLoadingCtr.h"
#include "ui/prompts/TipDlgCtr.h"

void addPrompts() {
  TYPES(types(), ConfirmDlgCtr, ResultDlgCtr, SpecialTipDlgCtr, TipDlgCtr, ConnectFailedDlgCtr,
        GlobalNoticeDlgCtr, ExitDlgCtr, LeaveDlgCtr, FakeLoadingCtr)
  DlgPanelCtr::Add<ConfirmDlgCtr>("ConfirmDlg");
  DlgPanelCtr::Add<ResultDlgCtr>("ResultDlg");
  DlgPanelCtr::Add<SpecialTipDlgCtr>("SpecialTipDlg");
  DlgPanelCtr::Add<GlobalNoticeDlgCtr>("GlobalNoticeDlg");
  // The four dialogs above have an `IOnBackHide` of their own. The five from here on inherit one
  // that plays a fade instead of calling `Close`, and they are registered to ignore the back key.
  DlgPanelCtr::Add<TipDlgCtr>("TipDlg", BackKey::Ignored);
  DlgPanelCtr::Add<ConnectFailedDlgCtr>("ConnectFailedDlg", BackKey::Ignored);
  DlgPanelCtr::Add<ExitDlgCtr>("ExitDlg", BackKey::Ignored);
  DlgPanelCtr::Add<LeaveDlgCtr>("LeaveDlg", BackKey::Ignored);
  DlgPanelCtr::Add<FakeLoadingCtr>("FakeLoading", BackKey::Ignored);

  // This sample has a real effect: when the 3 seconds are over, the bar restarts the game.
  DlgPanelCtr::SetSample<FakeLoadingCtr>([](auto& bar) { bar.ShowIn(3); });
  DlgPanelCtr::SetSample<ConfirmDlgCtr>([](auto& dialog) {
    // `ok` may be empty, because `CloseAndRun` then just closes the dialog.
    dialog.ShowWarning(0.5f, "Continue?", "This deletes the account and begins a new one. Are you sure?", {});
  });
  DlgPanelCtr::SetSample<ResultDlgCtr>([](auto& dialog) {
    dialog.ShowIn(0.5f, "Deleted", "Your account has been deleted.\nRestart the game now.");
  });
  DlgPanelCtr::SetSample<SpecialTipDlgCtr>([](auto& dialog) {
    dialog.ShowIn(0.5f, "Last week", "You came in 12th. The prize is on your account.");
  });
  DlgPanelCtr::SetSample<GlobalNoticeDlgCtr>(
      [](auto& dialog) { dialog.Show("News", "The hall closes at midnight for an hour of cleaning.", ""); });
  DlgPanelCtr::SetSample<TipDlgCtr>([](auto& dialog) { dialog.Show(Dsp::CANNOT_WATCHVIDEO_IN_PLAYING); });
  // False shows the button for offline play and hides the one that gives up the match.
  DlgPanelCtr::SetSample<ConnectFailedDlgCtr>(
      [](auto& dialog) { dialog.Show(Dsp::CONNECT_FAILED, /*cancle=*/false); });
}
