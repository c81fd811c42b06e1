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
  Node& content = Content();
  PlayShow([&] {
    Sequence pop = sequence(*this);
    pop.append(ScaleTo(content, 1.1f, 0.2f).from(0.5f));
    if (Tween in = FadeIn(duration)) pop.join(in);
    pop.append(ScaleTo(content, 1, 0.2f));
    return pop.then([this] { ShowOver(); });
  });
  content.setScale(0.5f);
  if (SceneCtr* scene = GameMgr::Instance().StackScene()) scene->AddPanel(this);
  SetItemVisible(&node(), true);
  m_IsVisible = true;
  Init();
}

void DlgPanel::HideOut(float duration) {
  Node& content = Content();
  PlayHide([&] {
    Sequence pop = sequence(*this);
    pop.append(ScaleTo(content, 1.1f, 0.2f).from(1.0f));
    pop.append(ScaleTo(content, 0.4f, 0.5f));
    if (Tween out = FadeOut(duration)) pop.join(out);
    return pop.then([this] { HideOver(); });
  });
}

void DlgPanel::HideOver() {
  SetItemVisible(&node(), false);
  m_IsVisible = false;
  RunOnce(callBack_HideOver);
}

void Page::ShowIn(float duration) {
  Content();
  PlayShow([&] {
    Sequence fade = sequence(*this);
    if (Tween in = FadeIn(duration)) fade.append(in);
    return fade.then([this] { ShowOver(); });
  });
  if (SceneCtr* menu = GameMgr::Instance().M_MenuSceneCtr()) menu->AddPanel(this);
  SetItemVisible(&node(), true);
  m_IsVisible = true;
  Init();
}

void Page::HideOut(float duration) {
  PlayHide([&] {
    Sequence fade = sequence(*this);
    if (Tween out = FadeOut(duration)) fade.append(out);
    return fade.then([this] { HideOver(); });
  });
}
