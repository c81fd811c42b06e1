#include "ui/panel/DoTweenAnimationPanel.h"

#include "core/screen/ScreenAdaptor.h"
#include "engine/ui/Panel.h"
#include "ui/GameMgr.h"
#include "ui/SceneCtr.h"

Tween DoTweenAnimationPanel::MoveIn(float duration) {
  node().setPosition(endPot);
  return tween(*this, localPosition(node()), startPot, duration).from(endPot);
}

Tween DoTweenAnimationPanel::MoveOut(float duration) {
  node().setPosition(startPot);
  return tween(*this, localPosition(node()), endPot, duration).from(startPot);
}

Tween DoTweenAnimationPanel::Fade(float from, float to, float duration) {
  if (auto* widget = node().get<Widget>()) {
    widget->setAlpha(from);
    return tween(*this, alpha(*widget), to, duration).from(from);
  }
  if (auto* panel = node().get<Panel>()) {
    panel->alpha = from;
    return tween(*this, alpha(*panel), to, duration).from(from);
  }
  return {};
}
Tween DoTweenAnimationPanel::FadeIn(float duration) { return Fade(startAlpha, endAlpha, duration); }
Tween DoTweenAnimationPanel::FadeOut(float duration) { return Fade(endAlpha, startAlpha, duration); }

Tween DoTweenAnimationPanel::ScaleTo(Node& target, float end, float duration) {
  return tween(*this, uniformScale(target), end, duration);
}

void DoTweenAnimationPanel::PlayShow(const std::function<Sequence()>& build) {
  if (hide_.Playing()) {  // shown again while closing: the hide ends at once
    hide_.Stop();
    HideOver();
  }
  show_.Play(build);
}

void DoTweenAnimationPanel::PlayHide(const std::function<Sequence()>& build) {
  ReleaseTouches();
  hide_.Play(build);
}

void DoTweenAnimationPanel::PlayFadeIn(float duration) {
  PlayShow([&] {
    Sequence fade = sequence(*this);
    if (Tween in = FadeIn(duration)) fade.append(in);
    return fade.then([this] { ShowOver(); });
  });
}

void DoTweenAnimationPanel::PlayFadeOut(float duration) {
  PlayHide([&] {
    Sequence fade = sequence(*this);
    if (Tween out = FadeOut(duration)) fade.append(out);
    return fade.then([this] { HideOver(); });
  });
}

namespace {
/// Returns the scale of the open content. On a narrow screen it is smaller, if the content has to fit the
/// screen.
float OpenScale(const Node& content) { return content.get<ScreenAdaptor>() ? ScreenAdaptor::getScaleX() : 1; }
}  // namespace

void DoTweenAnimationPanel::PlayPopIn(Node& content, float duration) {
  const float openScale = OpenScale(content);
  PlayShow([&] {
    Sequence pop = sequence(*this);
    pop.append(ScaleTo(content, 1.1f * openScale, 0.2f).from(0.5f * openScale));
    if (Tween in = FadeIn(duration)) pop.join(in);
    pop.append(ScaleTo(content, openScale, 0.2f));
    return pop.then([this, &content] {
      if (auto* adaptor = content.get<ScreenAdaptor>())
        adaptor->Resize();  // the window may have another size by now
      ShowOver();
    });
  });
  content.setScale(0.5f * openScale);  // already in the first frame
}

void DoTweenAnimationPanel::PlayPopOut(Node& content, float duration) {
  const float openScale = OpenScale(content);
  PlayHide([&] {
    Sequence pop = sequence(*this);
    pop.append(ScaleTo(content, 1.1f * openScale, 0.2f).from(openScale));
    pop.append(ScaleTo(content, 0.4f * openScale, 0.5f));
    if (Tween out = FadeOut(duration)) pop.join(out);
    return pop.then([this] { HideOver(); });
  });
}

void DoTweenAnimationPanel::ShowIn(float duration) {
  PlayFadeIn(duration);
  Appear();
}

void DoTweenAnimationPanel::HideOut(float duration) {
  PlayFadeOut(duration);
  startPot = {0, 0, 0};  // a panel that only fades has one position: its parent's origin
  node().setPosition(startPot);
}

bool DoTweenAnimationPanel::IOnBackHide() {
  HideOut(0.4f);
  return true;
}

void DoTweenAnimationPanel::HideOver() {
  // Hide the panel before the callback runs, because the callback may show this panel again.
  SetItemVisible(&node(), false);
  SetVisible(false);
  AnimationPanel::HideOver();
}

void DoTweenAnimationPanel::ForceHide() {
  show_.Stop();
  hide_.Stop();
  // The callbacks belong to this close, and must not run after a later close.
  Delegate_OnHideOver = callBack_HideOver = nullptr;
  AnimationPanel::ForceHide();
}

void DoTweenAnimationPanel::OnClose() {
  if (!IsHiding()) CloseThis();
}

void DoTweenAnimationPanel::CloseThis() {
  if (SceneCtr* scene = GameMgr::Exists() ? GameMgr::Instance().M_CurSceneCtr() : nullptr)
    scene->ClosePanel(*this);
  else
    IOnBackHide();
}
