/*
 * Runs the stage that the reward dialogs share: opening in the dark, lighting up, popping up
 * rewards, showing the button and closing. `Open` comes first, then `RevealRewards`, then
 * `HideOut`, whose animation ends in `HideOver`. The static `lastClosed_` links one dialog to the
 * next: the closed dialog keeps its light for a short fade, and a dialog that opens in that time
 * takes over the light values.
 */
#include "dialogs/rewards/RewardStageDlg.h"

#include <algorithm>
#include <cmath>

#include "core/values/Var.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/UiTweens.h"
#include "ui/effects/EffectPanelCtr.h"

namespace {
constexpr float kLampOnSeconds = 0.25f, kFadeSeconds = 0.3f;
constexpr float kPopUpDelay = 0.08f;  // seconds between two rewards
}  // namespace

void RewardStageDlg::Create() {
  DlgPanel::Create();
  const auto light = [](Node* node) -> Light {
    Widget& widget = node->getOrAdd<Widget>();
    // The widget's `Create`, which applies `alphaAtStart`, may not have run yet.
    return {&widget, widget.alphaAtStart < 0 ? widget.alpha() : widget.alphaAtStart};
  };
  body_ = &Content().getOrAdd<Widget>();
  veil_ = node().find("veil")->get<Sprite>();
  veils_ = {light(&veil_->node())};
  lamps_ = {light(node().find("halo")), light(Content().find("window/felt")),
            light(Content().find("window/light"))};
  ok->onClick.connect(*this, [this] { OnDone(); });
}

bool RewardStageDlg::IsAnyOpen() {
  return std::ranges::any_of(scenes().active<RewardStageDlg>(),
                             [](auto* dialog) { return dialog->M_IsVisible(); });
}

void RewardStageDlg::SetLight(float darkness, float brightness) {
  // The fraction scales the alpha from the layout: a veil designed with 0.6 gets 0.3 at half
  // darkness.
  const auto setAlpha = [](const std::vector<Light>& lights, float fraction) {
    for (const Light& light : lights)
      if (light.widget) light.widget->setAlpha(light.alpha * fraction);
  };
  darkness_ = darkness;
  brightness_ = brightness;
  setAlpha(veils_, darkness);
  setAlpha(lamps_, brightness);
}

Tween& RewardStageDlg::FadeLight(float darkness, float brightness, float seconds) {
  lightAnimation_.kill();
  // Copied, because `SetLight` changes both members at every step of the fade. Starting from the
  // current values avoids a jump when one fade replaces another.
  const float startDarkness = darkness_, startBrightness = brightness_;
  lightAnimation_ = tween(*this, 0, 1, seconds, [=, this](float progress) {
    SetLight(std::lerp(startDarkness, darkness, progress), std::lerp(startBrightness, brightness, progress));
  });
  return lightAnimation_;
}

void RewardStageDlg::Open(bool keepsLightOn, bool onStack) {
  if (isClosing_) {  // finish the closing first
    openAnimation_.kill();
    HideOver();
  }
  // The values must be read before `SwitchOff`, which sets them to 0.
  const RewardStageDlg* previous = lastClosed_.get();
  const float darkness = previous ? previous->darkness_ : 0;
  const float brightness = previous ? previous->brightness_ : 0;
  // If this dialog itself closed last, it isn't switched off, since that would hide its node.
  // `FadeLight` below replaces its fade-out instead.
  if (previous && previous != this) lastClosed_->SwitchOff();
  lastClosed_ = nullptr;

  if (auto* effects = scenes().first<EffectPanelCtr>()) effects->EndCoinEffect();
  Appear();
  ShowAsInLayout(Content());  // `HideOver` has hidden it
  SetItemVisible(&ok->node(), false);
  if (onStack) PushToStack();

  SetLight(darkness, brightness);
  // The veil always goes to full darkness. The lamps stay where the previous dialog left them, for
  // instance at 0.6 in the middle of its fade-out, or go to 0.
  FadeLight(/*darkness=*/1, keepsLightOn ? brightness : 0, kFadeSeconds);
  Content().setScale(0.5f);
  body_->setAlpha(0);
  openAnimation_ = sequence(*this);
  openAnimation_.append(tween(*this, uniformScale(Content()), 1.1f, 0.2f));
  openAnimation_.join(tween(*this, alpha(*body_), 1.0f, 0.2f));
  openAnimation_.append(tween(*this, uniformScale(Content()), 1.0f, 0.1f));
  openAnimation_.then([this] { ShowOver(); });
}

// Three rewards pop up after 0.15, 0.23 and 0.31 seconds. The button follows after 0.39 + 0.35 +
// 0.5 = 1.24 seconds, when the last amount has finished counting at 1.16. Without rewards, the
// button comes after 0.15 seconds.
void RewardStageDlg::RevealRewards(const std::vector<PackRewardItem*>& things) {
  FadeLight(/*darkness=*/1, /*brightness=*/1, kLampOnSeconds);
  float delay = 0.15f;
  for (PackRewardItem* thing : things) {
    thing->PopUp(delay);
    delay += kPopUpDelay;
  }
  ShowButton(things.empty() ? delay : delay + PackRewardItem::kPopUpSeconds + PackRewardItem::kCountSeconds);
}

void RewardStageDlg::ShowButton(float delay) {
  Node& button = ok->node();
  buttonAnimation_.kill();
  buttonAnimation_ = sequence(*this);
  buttonAnimation_.wait(delay);
  // The button stays hidden during the wait. It gets scale 0 together with its visibility, so that
  // it doesn't flash at full size.
  buttonAnimation_.call([&button] {
    SetItemVisible(&button, true);
    button.setScale(0);
  });
  buttonAnimation_.append(tween(*this, uniformScale(button), 1.1f, 0.12f));
  buttonAnimation_.append(tween(*this, uniformScale(button), 1.0f, 0.08f));
}

void RewardStageDlg::FlyToBalances(const std::vector<PackRewardItem*>& things) {
  // The coin effect runs once for the whole list, however many rewards are coins.
  bool hasCoins = false;
  for (PackRewardItem* thing : things) {
    thing->FlyToBalance();
    hasCoins = hasCoins || thing->Shown().IsCoins();
    if (thing->Shown().Type == Var::ITEM_TYPE_FRAGMENT) onCuePieceTaken.Invoke(thing->Shown().Id);
  }
  auto* effects = scenes().first<EffectPanelCtr>();
  if (hasCoins && effects) effects->ShowCoinEffect();
}

void RewardStageDlg::HideOut(float duration) {
  if (isClosing_ || !m_IsVisible) return;
  isClosing_ = true;
  ReleaseTouches();
  // A dialog can be closed while it still opens. Then `ShowOver` must not follow, and the button
  // must not appear in a closing dialog.
  openAnimation_.kill();
  buttonAnimation_.kill();
  openAnimation_ = sequence(*this);
  openAnimation_.append(tween(*this, uniformScale(Content()), 1.1f, duration * 0.3f));
  openAnimation_.append(tween(*this, uniformScale(Content()), 0.4f, duration * 0.7f));
  openAnimation_.join(tween(*this, alpha(*body_), 0.0f, duration * 0.7f));
  openAnimation_.then([this] { HideOver(); });
}

/// The light fades out after the dialog has disappeared. If the next dialog opens meanwhile, it keeps the
/// light.
void RewardStageDlg::HideOver() {
  isClosing_ = false;
  SetVisible(false);
  // The veil lies outside `Content` and still has to fade, so the whole node is hidden later, in
  // `SwitchOff`.
  SetItemVisible(&Content(), false);
  if (lastClosed_ && lastClosed_ != this) lastClosed_->SwitchOff();
  lastClosed_ = this;
  FadeLight(/*darkness=*/0, /*brightness=*/0, kFadeSeconds).then([this] { SwitchOff(); });
  // The callbacks run last, because they may open the next dialog, which needs `lastClosed_` to
  // take over the light.
  ClearAndCall(Delegate_OnHideOver);
  ClearAndCall(callBack_HideOver);
}

void RewardStageDlg::SwitchOff() {
  lightAnimation_.kill();
  darkness_ = brightness_ = 0;
  SetItemVisible(&node(), false);
  if (lastClosed_ == this) lastClosed_ = nullptr;
}

void RewardStageDlg::ForceHide() {
  // `openAnimation_` also carries the closing, which would otherwise end in `HideOver`.
  for (Tween* animation : {&openAnimation_, &lightAnimation_, &buttonAnimation_}) animation->kill();
  isClosing_ = false;
  SwitchOff();
  DlgPanel::ForceHide();
}
