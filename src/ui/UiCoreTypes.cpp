/*
 * Registers the component types of the UI with the shared type registry. It then adds the prompts,
 * sets up the message box as a dialog with sample content, and adds the dialog commands.
 */
#include "ui/UiCoreTypes.h"

#include "engine/scene/Scenes.h"
#include "ui/BalanceLabel.h"
#include "ui/Countdown.h"
#include "ui/LoadingView.h"
#include "ui/MenuLink.h"
#include "ui/Tabs.h"
#include "ui/ToastBox.h"
#include "ui/UIBadgeButton.h"
#include "ui/UIMsgBox.h"
#include "ui/VipBadge.h"
#include "ui/VipRewardNumCtr.h"
#include "ui/avatar/AvatarCtr.h"
#include "ui/drag/SimpleBtn.h"
#include "ui/drag/SimpleScrollDragPanel.h"
#include "ui/effects/EffectPanelCtr.h"
#include "ui/effects/FlowLightEffect.h"
#include "ui/effects/PointingHand.h"
#include "ui/effects/ShowingWidgetMgr.h"
#include "ui/host/DialogScript.h"
#include "ui/host/DlgPanelCtr.h"
#include "ui/host/UIMgr2D.h"
#include "ui/inf/ConnectLoadingCtr.h"
#include "ui/inf/InfPanelCtr.h"
#include "ui/inf/NetWaiting.h"
#include "ui/inf/TipWidgetManager.h"
#include "ui/inf/WaitingOppoTipCtr.h"
#include "ui/list/RowList.h"
#include "ui/list/UIBetterGrid.h"
#include "ui/panel/SlideScreen.h"
#include "ui/prompts/Prompts.h"

void addUiTypes() {
  TYPES(types(), UIMgr2D, DlgPanelCtr, UIMsgBox, DoTweenAnimationPanel, DlgPanel, Page, DragPanel,
        SimpleScrollDragPanel, ScrollItem, SimpleBtn, TipWidgetManager, DynamicTipWidget, WaitingOppoTipCtr,
        ToastBox, ConnectLoadingCtr, NetStateCtr, NetWaiting, EffectPanelCtr, ShowingWidgetMgr,
        UIShowingWidget, UIBetterGrid, AvatarCtr, LoadingView, MenuLink, RowList, Tabs, SlideScreen,
        InfPanelCtr, UIBadgeButton, FlowLightEffect, PointingHand, Countdown, BalanceLabel, VipBadge,
        VipRewardNumCtr)
  addPrompts();
  // `BackKey::Ignored` is the reason why the back key does nothing while the message box is open:
  // the player has to answer with one of its buttons.
  DlgPanelCtr::Add<UIMsgBox>("MsgBox", BackKey::Ignored);
  // Only sample data for `OpenSample`: players never see this text.
  DlgPanelCtr::SetSample<UIMsgBox>([](UIMsgBox& box) {
    // The captions are split at "|", so "Not now" is button 0 and "Return" is button 1. The
    // callback is empty, so pressing either button just closes the box.
    box.Show("Resume?", "Your match in Harbour Hall is still going on. Return to the table?",
             "Not now|Return", {});
  });
  addDialogCommands();
}
