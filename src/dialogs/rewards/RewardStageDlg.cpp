#include "dialogs/rewards/RewardStageDlg.h"

#include <algorithm>
#include <cmath>

#include "core/values/Var.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/UiTweens.h"
#include "ui/effects/EffectPanelCtr.h"

namespace {
constexpr float kLampOn = 0.25f, kFade = 0.3f, kApart = 0.08f;  // seconds
}

void RewardStageDlg::Create() {
  DlgPanel::Create();
  const auto light = [](Node* node) -> Light {
    Widget& widget = node->getOrAdd<Widget>();
    // The widget's `Create`, which applies `alphaAtStart`, may not have run yet.
    return {&widget, widget.alphaAtStart < 0 ? widget.alpha() : widget.alphaAtStart};
  };
  body_ = &Content().getOrAdd<Widget>();
  veil_ = node().find("veil")->get<Sprite>();
  room_ = {light(&veil_->node())};
  lamp_ = {light(node().find("halo")), light(Content().find("window/felt")),
           light(Content().find("window/light"))};
  ok->onClick.connect(*this, [this] { OnDone(); });
}

bool RewardStageDlg::IsAnyOpen() {
  return std::ranges::any_of(scenes().active<RewardStageDlg>(),
                             [](auto* dialog) { return dialog->M_IsVisible(); });
}

void RewardStageDlg::Shine(float room, float lamp) {
  const auto set = [](const std::vector<Light>& lights, float part) {
    for (const Light& light : lights)
      if (light.widget) light.widget->setAlpha(light.alpha * part);
  };
  set(room_, roomNow_ = room);
  set(lamp_, lampNow_ = lamp);
}

Tween& RewardStageDlg::Turn(float room, float lamp, float seconds) {
  light_.kill();
  light_ = tween(*this, 0, 1, seconds, [=, this, fromRoom = roomNow_, fromLamp = lampNow_](float part) {
    Shine(std::lerp(fromRoom, room, part), std::lerp(fromLamp, lamp, part));
  });
  return light_;
}

void RewardStageDlg::Open(bool lit, bool onStack) {
  if (closing_) {  // it is opened again while it closes: finish closing first
    move_.kill();
    HideOver();
  }
  const RewardStageDlg* before = lastClosed_.get();
  const float room = before ? before->roomNow_ : 0, lamp = before ? before->lampNow_ : 0;
  if (before && before != this) lastClosed_->GoDark();
  lastClosed_ = nullptr;

  if (auto* effects = scenes().first<EffectPanelCtr>()) effects->EndCoinEffect();
  Appear();
  ShowAsLaidOut(Content());  // HideOver hides it before the light goes out
  SetItemVisible(&ok->node(), false);
  if (onStack) ToStack();

  Shine(room, lamp);
  Turn(1, lit ? lamp : 0, kFade);
  Content().setScale(0.5f);
  body_->setAlpha(0);
  move_ = sequence(*this);
  move_.append(tween(*this, uniformScale(Content()), 1.1f, 0.2f));
  move_.join(tween(*this, alpha(*body_), 1.0f, 0.2f));
  move_.append(tween(*this, uniformScale(Content()), 1.0f, 0.1f));
  move_.then([this] { ShowOver(); });
}

void RewardStageDlg::Give(const std::vector<PackRewardItem*>& things) {
  Turn(1, 1, kLampOn);
  float delay = 0.15f;
  for (PackRewardItem* thing : things) {
    thing->SpringOut(delay);
    delay += kApart;
  }
  ShowButton(things.empty() ? delay : delay + PackRewardItem::kSpring + PackRewardItem::kCount);
}

void RewardStageDlg::ShowButton(float delay) {
  Node& button = ok->node();
  button_.kill();
  button_ = sequence(*this);
  button_.wait(delay);
  button_.call([&button] {
    SetItemVisible(&button, true);
    button.setScale(0);
  });
  button_.append(tween(*this, uniformScale(button), 1.1f, 0.12f));
  button_.append(tween(*this, uniformScale(button), 1.0f, 0.08f));
}

void RewardStageDlg::FlyToCounters(const std::vector<PackRewardItem*>& things) {
  bool coins = false;
  for (PackRewardItem* thing : things) {
    thing->FlyToCounter();
    coins = coins || thing->Shown().IsCoins();
    if (thing->Shown().Type == Var::ITEM_TYPE_FRAGMENT) onCuePiece.Invoke(thing->Shown().Id);
  }
  auto* effects = scenes().first<EffectPanelCtr>();
  if (coins && effects) effects->ShowCoinEffect();
}

void RewardStageDlg::HideOut(float duration) {
  if (closing_ || !m_IsVisible) return;
  closing_ = true;
  Recede();
  move_.kill();
  button_.kill();
  move_ = sequence(*this);
  move_.append(tween(*this, uniformScale(Content()), 1.1f, duration * 0.3f));
  move_.append(tween(*this, uniformScale(Content()), 0.4f, duration * 0.7f));
  move_.join(tween(*this, alpha(*body_), 0.0f, duration * 0.7f));
  move_.then([this] { HideOver(); });
}

/// The light fades last, unless the next dialog takes it over.
void RewardStageDlg::HideOver() {
  closing_ = false;
  SetVisible(false);
  SetItemVisible(&Content(), false);
  if (lastClosed_ && lastClosed_ != this) lastClosed_->GoDark();
  lastClosed_ = this;
  Turn(0, 0, kFade).then([this] { GoDark(); });
  RunOnce(Delegate_OnHideOver);
  RunOnce(callBack_HideOver);
}

void RewardStageDlg::GoDark() {
  light_.kill();
  roomNow_ = lampNow_ = 0;
  SetItemVisible(&node(), false);
  if (lastClosed_ == this) lastClosed_ = nullptr;
}

void RewardStageDlg::ForceHide() {
  for (Tween* running : {&move_, &light_, &button_}) running->kill();
  closing_ = false;
  GoDark();
  DlgPanel::ForceHide();
}
