#include "match/hud/HelpInfoGroupCtr.h"

#include <utility>

#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/SettingData.h"
#include "engine/ui/UiTweens.h"

namespace {
constexpr int kAutomaticTips = 5;    // tips with smaller ids also appear by themselves
constexpr int kFirstPushOutTip = 6;  // ids 6 and 7 are for the two push-out buttons
constexpr float kTipTime = 5.8f;     // seconds

/// The next tip that appears by itself, stored in the player's settings.
int& NextTip() { return GameData::Instance().settingData.helpItemTipId; }
Widget& widgetOf(SideBubble& item) { return *item.node().get<Widget>(); }
}  // namespace

void HelpInfoGroupCtr::_Reset() {
  HideOut(/*duration=*/0);
  wasTipRequested = false;
}

bool HelpInfoGroupCtr::ShowItem(int tipId) {
  SideBubble& item = *items[size_t(tipId)];
  const Widget& control = *controls[size_t(tipId)];
  if (!control.touch || !control.node().activeInTree()) return false;
  SetItemVisible(&item, true);
  item.PlaceBeside(control);
  return true;
}

void HelpInfoGroupCtr::HideItems() {
  pulse_.kill();
  curTipId = -1;
  for (auto& item : items) {
    widgetOf(*item).setAlpha(1);
    SetItemVisible(item, false);
  }
}

void HelpInfoGroupCtr::ShowIn(float) {
  HideItems();
  node().setActive(true);
  SetItemVisible(boxCollider, true);
  for (int tip = 0; tip < int(items.size()); ++tip)
    if (ShowItem(tip) && tip >= kFirstPushOutTip)
      SetItemVisible(items[Var::HELP_CHAT], false);  // it would cover the push-out button
  SetItemVisible(helpBtn, false);
  SetVisible(true);
}

void HelpInfoGroupCtr::HideOut(float) {
  HideItems();
  SetItemVisible(&node(), false);
  SetItemVisible(helpBtn, true);
  SetVisible(false);
}

bool HelpInfoGroupCtr::ShowInRoundStart() const {
  return NextTip() != Var::HELP_OPPOSTATE && NextTip() != Var::HELP_CHAT;
}

void HelpInfoGroupCtr::ShowTip() {
  if (!std::exchange(wasTipRequested, true)) return;
  if (NextTip() >= kAutomaticTips || m_IsVisible) return;
  HideItems();
  node().setActive(true);
  SetItemVisible(boxCollider, false);  // touches reach the controls
  curTipId = NextTip();
  showTime = 0;
  if (!ShowItem(curTipId)) return HideTip();  // skips the tip, because its control can't be pressed now
  Widget& item = widgetOf(*items[size_t(curTipId)]);
  pulse_ = sequence(*this)
               .append(tween(*this, alpha(item), 1.0f, 1).from(0.0f))
               .append(tween(*this, alpha(item), 0.0f, 1))
               .loops(Tween::kEndless);
}

void HelpInfoGroupCtr::OnNext() {
  if (NextTip() < kAutomaticTips) ++NextTip();
}

void HelpInfoGroupCtr::HideTip() {
  if (curTipId < 0) return;
  HideItems();
  SetItemVisible(&node(), false);
  OnNext();
}

void HelpInfoGroupCtr::HandleCurTip(int tipId) {
  if (tipId != curTipId) return;
  HideTip();
  OnNext();  // a player who uses a control needs fewer tips
}

void HelpInfoGroupCtr::Update(float dt) {
  if (curTipId < 0) return;
  if (showTime > kTipTime) return HideTip();
  showTime += dt;
}
