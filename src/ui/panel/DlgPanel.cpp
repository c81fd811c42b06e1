#include "ui/panel/DlgPanel.h"

#include <stdexcept>

#include "engine/scene/Scenes.h"
#include "engine/ui/Panel.h"
#include "ui/GameMgr.h"
#include "ui/SceneCtr.h"
#include "ui/effects/EffectPanelCtr.h"

void DlgPanel::Create() {
  if (closeBtn) closeBtn->onClick.connect(*this, [this] { OnClose(); });
}

Node& DlgPanel::Content() {
  if (!_content) _content = node().find("Content");
  if (!_content) _content = node().find("AdjustNode/Content");
  if (!_content) throw std::runtime_error("Cannot find Content of Dlg: " + node().name());
  return *_content;
}

void DlgPanel::TakeTouch(bool on) {
  constexpr float kPassOn = 0.3f;  // a second tap of the same finger must not reach what comes to light
  Panel* panel = node().get<Panel>();
  if (!panel) return;
  panel->press = on ? Panel::Press::Heard : Panel::Press::Stops;
  passOn_.kill();
  if (!on) passOn_ = after(*this, kPassOn, [panel] { panel->press = Panel::Press::Passes; });
}

void DlgPanel::ShowIn(float duration) {
  if (auto* effects = scenes().first<EffectPanelCtr>()) effects->EndCoinEffect();
  TakeTouch(true);
  PlayPopIn(Content(), duration);
  ToStack();
  Appear();
  Init();
}

void DlgPanel::HideOut(float duration) {
  TakeTouch(false);
  PlayPopOut(Content(), duration);
}

void DlgPanel::HideOver() {
  SetItemVisible(&node(), false);
  SetVisible(false);
  RunOnce(Delegate_OnHideOver);
  RunOnce(callBack_HideOver);
}

void Page::ShowIn(float duration) {
  TakeTouch(true);
  Content();
  PlayFadeIn(duration);
  ToStack();
  Appear();
  Init();
}

void Page::HideOut(float duration) {
  TakeTouch(false);
  PlayFadeOut(duration);
}
