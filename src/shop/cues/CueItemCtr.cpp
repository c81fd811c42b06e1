#include "shop/cues/CueItemCtr.h"

#include <algorithm>
#include <cmath>

#include "data/tables/items/CueData.h"
#include "engine/base/Loop.h"

namespace {
constexpr float kRun = 600;     // design units: the light on the edge runs from -kRun to kRun in half a turn
constexpr double kQuick = 0.5;  // seconds; a longer press doesn't turn the card, but may drag the list
}  // namespace

void CueItemCtr::Show(std::vector<int> cueIds) {
  turning_.kill();
  turned_ = -1;
  angle_ = 0;
  cues_ = std::move(cueIds);
  rows->Show(int(cues_.size()), "shop/CueRow", [this](Node& row, int index) {
    row.get<CueCard>()->UpdateUI(cues_[size_t(index)], index == turned_ ? angle_ : 0);
  });
}

void CueItemCtr::ShowItemBack(int index) {
  if (turned_ >= 0) return ShowItemFront();
  turned_ = index;
  Turn(0, 180);
}

void CueItemCtr::ShowItemFront() {
  if (turned_ >= 0 && !turning_.playing()) Turn(180, 360);
}

void CueItemCtr::OnPress(bool down) {
  if (down && turnsBackBetween) ShowItemFront();
}

void CueItemCtr::Turn(float from, float to) {
  turning_ = tween(*this, from, to, rotatingDuration, [this](float angle) {
    angle_ = angle;
    if (Node* row = rows->RowAt(turned_)) row->get<CueCard>()->SetAngle(angle);
  });
  turning_.realTime().then([this, to] {
    if (to > 180) turned_ = -1;
  });
}

// ---- a card

void CueCard::UpdateUI(int cueId, float angle) {
  const CueData* cue = CueData::GetCueDataById(cueId);
  if (!cue) return;
  front->UpdateUI(*cue);
  back->UpdateUI(*cue);
  SetAngle(angle);
}

void CueCard::SetAngle(float angle) {
  node().setEuler({angle, 0, 0});
  const bool turned = angle > 90 && angle < 270;
  front->node().setActive(!turned);
  back->node().setActive(turned);

  const float slope = std::fmod(angle, 180.0f) / 180;  // 0.5: only the edge is visible
  edge->node().setEuler({-angle, 0, 0});               // the light always faces the player
  edge->node().setX((slope - 0.5f) * 2 * kRun);
  edge->setAlpha(std::max(1 - std::abs(slope - 0.5f) * 4, 0.0f));
}

void CueCard::OnPress(bool down) {
  DragScroll::OnPress(down);
  if (!down) return;
  pressedAt_ = clockNow().real;
  node().above<CueItemCtr>()->ShowItemFront();
}

void CueCard::OnClick() {
  const int index = node().above<RowList>()->IndexOf(node());
  if (index >= 0 && clockNow().real - pressedAt_ < kQuick) node().above<CueItemCtr>()->ShowItemBack(index);
}
