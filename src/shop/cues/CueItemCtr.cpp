#include "shop/cues/CueItemCtr.h"

#include <algorithm>
#include <cmath>

#include "data/tables/items/CueData.h"
#include "engine/base/Loop.h"

namespace {
// While the card turns by 180 degrees, the light on its edge moves from `-kLightRange` to `kLightRange`, in
// design units.
constexpr float kLightRange = 600;
constexpr double kMaxTapSeconds = 0.5;  // a longer press doesn't turn the card
}  // namespace

void CueItemCtr::Show(std::vector<int> cueIds) {
  turnAnimation_.kill();
  turnedCard_ = -1;
  angle_ = 0;
  cues_ = std::move(cueIds);
  rows->Show(int(cues_.size()), "shop/CueRow", [this](Node& row, int index) {
    row.get<CueCard>()->UpdateUI(cues_[size_t(index)], index == turnedCard_ ? angle_ : 0);
  });
}

void CueItemCtr::ShowItemBack(int index) {
  if (turnedCard_ >= 0) return ShowItemFront();
  turnedCard_ = index;
  TurnCard(0, 180);
}

void CueItemCtr::ShowItemFront() {
  if (turnedCard_ >= 0 && !turnAnimation_.playing()) TurnCard(180, 360);
}

void CueItemCtr::OnPress(bool down) {
  if (down && outsideTouchShowsFront) ShowItemFront();
}

void CueItemCtr::TurnCard(float from, float to) {
  turnAnimation_ = tween(*this, from, to, rotatingDuration, [this](float angle) {
    angle_ = angle;
    if (Node* row = rows->RowAt(turnedCard_)) row->get<CueCard>()->SetAngle(angle);
  });
  turnAnimation_.realTime().then([this, to] {
    if (to == 360) turnedCard_ = -1;  // the card shows its front again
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
  const bool isBackVisible = angle > 90 && angle < 270;
  front->node().setActive(!isBackVisible);
  back->node().setActive(isBackVisible);

  const float halfTurn = std::fmod(angle, 180.0f) / 180;  // at 0.5, only the edge is visible
  edge->node().setEuler({-angle, 0, 0});                  // the light always faces the player
  edge->node().setX((halfTurn - 0.5f) * 2 * kLightRange);
  edge->setAlpha(std::max(1 - std::abs(halfTurn - 0.5f) * 4, 0.0f));
}

void CueCard::OnPress(bool down) {
  DragScroll::OnPress(down);
  if (!down) return;
  pressTime_ = clockNow().real;
  node().above<CueItemCtr>()->ShowItemFront();
}

void CueCard::OnClick() {
  // `ShowItemBack` does nothing if the same touch has started to turn a card to its front, in `OnPress`.
  const int index = node().above<RowList>()->IndexOf(node());
  if (index >= 0 && clockNow().real - pressTime_ < kMaxTapSeconds)
    node().above<CueItemCtr>()->ShowItemBack(index);
}
