#include "match/hud/HelpInfoGroupCtr.h"

#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/SettingData.h"
#include "engine/ui/UiTweens.h"

namespace {
constexpr int kTips = 5;        // number of tips that appear by themselves
constexpr int kPushOut = 6;     // id of the first tip for the two push-out buttons
constexpr float kShown = 5.8f;  // seconds

int& Next() { return GameData::Instance().settingData.helpItemTipId; }
Widget& face(SideBubble& item) { return *item.node().get<Widget>(); }
}  // namespace

void HelpInfoGroupCtr::_Reset() {
  HideOut(0);
  armed = false;
}

bool HelpInfoGroupCtr::ShowItem(int tipId) {
  SideBubble& item = *items[size_t(tipId)];
  const Widget& control = *controls[size_t(tipId)];
  if (!control.touch || !control.node().activeInTree()) return false;
  SetItemVisible(&item, true);
  item.StandBeside(control);
  return true;
}

void HelpInfoGroupCtr::HideItems() {
  flash_.kill();
  curTipId = -1;
  for (auto& item : items) {
    face(*item).setAlpha(1);
    SetItemVisible(item, false);
  }
}

void HelpInfoGroupCtr::ShowIn(float) {
  HideItems();
  node().setActive(true);
  SetItemVisible(boxCollider, true);
  for (int tip = 0; tip < int(items.size()); ++tip)
    if (ShowItem(tip) && tip >= kPushOut)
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
  return Next() != Var::HELP_OPPOSTATE && Next() != Var::HELP_CHAT;
}

void HelpInfoGroupCtr::ShowTip() {
  if (!armed) return armed = true, void();
  if (Next() >= kTips || m_IsVisible) return;
  HideItems();
  node().setActive(true);
  SetItemVisible(boxCollider, false);  // touches reach the controls
  curTipId = Next();
  showTime = 0;
  if (!ShowItem(curTipId)) return HideTip();
  Widget& item = face(*items[size_t(curTipId)]);
  flash_ = sequence(*this)
               .append(tween(*this, alpha(item), 1.0f, 1).from(0.0f))
               .append(tween(*this, alpha(item), 0.0f, 1))
               .loops(-1);
}

void HelpInfoGroupCtr::OnNext() {
  if (Next() < kTips) ++Next();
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
  if (showTime > kShown) return HideTip();
  showTime += dt;
}
