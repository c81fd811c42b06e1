/*
 * Turns a drag into a clamped height of the ball; on release, that height decides between snapping
 * back and starting the wheel. `isSpinning_` then blocks pulls until `Reset`.
 */
#include "offers/wheel/Slot3dSpinner.h"

#include <algorithm>

#include "data/GameData.h"
#include "data/records/SettingData.h"
#include "engine/input/Touch.h"
#include "engine/ui/Controls.h"

void Slot3dSpinner::Enable() { Reset(); }

void Slot3dSpinner::Reset() {
  isSpinning_ = false;
  snap_.kill();
  node().setY(upperY);
  handSprite->setActive(true);
}

bool Slot3dSpinner::OnDrag(Vec2 pixels) {
  if (isSpinning_) return true;
  snap_.kill();
  const float distance = Touch::inUnitsOf(*node().parent(), pixels).y;
  node().setY(std::clamp(node().position().y + distance, bottomY, upperY));
  return true;
}

void Slot3dSpinner::OnPress(bool down) {
  if (down || isSpinning_) return;
  // With ends at 100 and -90 the middle is 5: releasing at 5 only snaps back, at 4 starts the
  // wheel.
  if (touch().isCancelled() || node().position().y >= (bottomY + upperY) / 2) return SnapUp();
  Button::PlayClick();
  Spin();
}

void Slot3dSpinner::SnapUp() {
  constexpr float kSnapSeconds = 0.18f;
  snap_ = tween(*this, localY(node()), upperY, kSnapSeconds).ease(Ease::BackOut);
}

void Slot3dSpinner::Spin() {
  if (isSpinning_) return;
  isSpinning_ = true;
  SnapUp();
  handSprite->setActive(false);
  GameData::Instance().settingData.tutorialSlot3dShown = true;
  // Must stay last: the callback may call `Reset` at once, for example when gems are missing.
  if (spin) spin();
}
