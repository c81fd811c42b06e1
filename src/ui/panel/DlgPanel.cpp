#include "ui/panel/DlgPanel.h"

#include <stdexcept>

#include "ui/GameMgr.h"
#include "ui/SceneCtr.h"

void DlgPanel::Create() {
  if (closeBtn) closeBtn->onClick.connect(*this, [this] { OnClose(); });
}

Node& DlgPanel::Content() {
  if (!_content) _content = node().find("Content");
  if (!_content) _content = node().find("AdjustNode/Content");
  if (!_content) throw std::runtime_error("Cannot find Content of Dlg: " + node().name());
  return *_content;
}

void DlgPanel::ShowIn(float duration) {
  PlayPopIn(Content(), duration);
  ToStack();
  Appear();
  Init();
}

void DlgPanel::HideOut(float duration) { PlayPopOut(Content(), duration); }

void DlgPanel::HideOver() {
  SetItemVisible(&node(), false);
  m_IsVisible = false;
  RunOnce(callBack_HideOver);
}

void Page::ShowIn(float duration) {
  Content();
  PlayFadeIn(duration);
  if (SceneCtr* menu = GameMgr::Exists() ? GameMgr::Instance().M_MenuSceneCtr() : nullptr)
    menu->AddPanel(this);
  Appear();
  Init();
}

void Page::HideOut(float duration) { PlayFadeOut(duration); }
