#include "ui/UiCoreTypes.h"

#include "engine/scene/Scenes.h"
#include "ui/MsgBox.h"
#include "ui/ToastBox.h"
#include "ui/drag/SimpleBtn.h"
#include "ui/drag/SimpleScrollDragPanel.h"
#include "ui/host/DlgPanelCtr.h"
#include "ui/host/UIMgr2D.h"
#include "ui/inf/ConnectLoadingCtr.h"
#include "ui/inf/NetWaiting.h"
#include "ui/inf/TipWidgetManager.h"

void addUiTypes() {
  TYPES(types(), UIMgr2D, DlgPanelCtr, UIMsgBox, DoTweenAnimationPanel, DlgPanel, Page, DragPanel,
        SimpleScrollDragPanel, ScrollItem, SimpleBtn, TipWidgetManager, DynamicTipWidget, ToastBox, ConnectLoadingCtr, NetStateCtr, NetWaiting)
  DlgPanelCtr::Add<UIMsgBox>("MsgBox", 351, true);
}
