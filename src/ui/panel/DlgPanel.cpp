/*
 * Opens and closes dialogs and pages. A show starts the animation, pushes the panel on the stack,
 * makes it appear and only then lets `Init` fill it. The hide animation ends in `HideOver`.
 */
#include "ui/panel/DlgPanel.h"

#include <stdexcept>

#include "engine/scene/Scenes.h"
#include "ui/GameMgr.h"
#include "ui/SceneCtr.h"
#include "ui/effects/EffectPanelCtr.h"

void DlgPanel::Create() {
  if (closeBtn) closeBtn->onClick.connect(*this, [this] { OnClose(); });
}

Node& DlgPanel::Content() {
  // Once found, the node is kept, so later calls skip both searches.
  if (!_content) _content = node().find("Content");
  if (!_content) _content = node().find("AdjustNode/Content");
  if (!_content) throw std::runtime_error("Cannot find Content of Dlg: " + node().name());
  return *_content;
}

void DlgPanel::ShowIn(float duration) {
  if (auto* effects = scenes().first<EffectPanelCtr>()) effects->EndCoinEffect();
  PlayPopIn(Content(), duration);
  PushToStack();
  Appear();
  Init();
}

void DlgPanel::HideOut(float duration) { PlayPopOut(Content(), duration); }

void DlgPanel::HideOver() {
  // Hidden first, so that a callback below can show this dialog again without being undone.
  SetItemVisible(&node(), false);
  SetVisible(false);
  ClearAndCall(Delegate_OnHideOver);
  ClearAndCall(callBack_HideOver);
}

void Page::ShowIn(float duration) {
  Content();  // throws if the layout has no such node
  PlayFadeIn(duration);
  PushToStack();
  Appear();
  Init();
}

void Page::HideOut(float duration) { PlayFadeOut(duration); }
