/*
 * Turns reports about the opponent's connection into a bar that runs empty: UpdateState shows or
 * hides the panel and sets a timer for the red phase, UpdateUI refills the bar, and Update drains
 * it.
 */
#include "match/hud/OppoNetStateCtr.h"

#include <algorithm>

#include "match/MatchHud.h"

namespace {
constexpr float kOfflineTime = 15;  // how long the red bar is visible, in seconds
}

void OppoNetStateCtr::UpdateState(int state, float seconds) {
  if (state < MatchHud::kReconnecting) {
    timer.kill();
    if (m_IsVisible) HideOut(/*duration=*/0.5f);
    return;
  }
  // With 60 s left, the first bar gets 45 s; with 10 s left, it gets 0 and the red bar is due at
  // once.
  const float reconnectTime = std::max(seconds - kOfflineTime, 0.0f);
  if (!m_IsVisible || IsHiding()) {
    timer = after(*this, reconnectTime, [this] { UpdateUI(MatchHud::kOffline, kOfflineTime); });
    ShowIn(/*duration=*/0.5f);
  }
  UpdateUI(state, reconnectTime);
}

void OppoNetStateCtr::UpdateUI(int state, float seconds) {
  const bool isReconnecting = state == MatchHud::kReconnecting;
  dsp_UILabel->setText(isReconnecting ? "Reconnecting..." : "Offline...");
  progress_UISprite->color = isReconnecting ? Color{1, 1, 1, 1} : Color{1, 0, 0, 1};
  currLeftTime = leftTime = seconds;
}

void OppoNetStateCtr::_Reset() {
  timer.kill();
  ForceHide();
}

void OppoNetStateCtr::ShowIn(float duration) {
  PlayShow([&] { return sequence(*this).append(MoveIn(duration)); });
  Appear();
}

void OppoNetStateCtr::HideOut(float duration) {
  PlayHide([&] { return sequence(*this).append(MoveOut(duration)).then([this] { HideOver(); }); });
}

void OppoNetStateCtr::Update(float dt) {
  // `leftTime` is 0 if no time remains for the first bar, so the division needs this check.
  progress_UISprite->fillAmount = leftTime > 0 ? std::clamp(currLeftTime / leftTime, 0.0f, 1.0f) : 0;
  currLeftTime -= dt;
}
