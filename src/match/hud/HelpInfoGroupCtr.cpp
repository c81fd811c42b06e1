#include "match/hud/HelpInfoGroupCtr.h"

#include "core/values/Var.h"
#include "data/GameData.h"
#include "engine/ui/UiTweens.h"

namespace {
constexpr int kTips = 5;
constexpr float kShown = 5.8f;  // seconds

int& Next() { return GameData::Instance().settingData.helpItemTipId; }
}  // namespace

void HelpInfoGroupCtr::_Reset() {
  HideOut();
  armed = false;
}

void HelpInfoGroupCtr::ShowIn() {
  HideOut();
  SetItemVisible(&node(), true);
}

void HelpInfoGroupCtr::HideOut() {
  flash_.kill();
  curTipId = -1;
  for (auto& item : items) {
    item->setAlpha(1);
    SetItemVisible(item, false);
  }
  SetItemVisible(&node(), false);
}

bool HelpInfoGroupCtr::ShowInRoundStart() const {
  return Next() != Var::HELP_OPPOSTATE && Next() != Var::HELP_CHAT;
}

void HelpInfoGroupCtr::ShowTip() {
  if (!armed) return armed = true, void();
  if (Next() >= kTips) return;
  HideOut();
  curTipId = Next();
  showTime = 0;
  node().setActive(true);  // touches reach the controls: the rest of the group stays hidden
  SetItemVisible(boxCollider, false);
  Widget& item = *items[size_t(curTipId)];
  SetItemVisible(&item, true);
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
  HideOut();
  OnNext();
}

void HelpInfoGroupCtr::HandleCurTip(int tipId) {
  if (tipId != curTipId) return;
  HideTip();
  OnNext();  // who uses one control needs the next tip less
}

void HelpInfoGroupCtr::Update(float dt) {
  if (curTipId < 0) return;
  if (showTime > kShown) return HideTip();
  showTime += dt;
}
