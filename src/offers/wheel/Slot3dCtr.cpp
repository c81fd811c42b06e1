#include "offers/wheel/Slot3dCtr.h"

#include <algorithm>
#include <cmath>

#include "core/sound/SoundManager.h"
#include "core/values/Var.h"
#include "data/tables/offers/SlotData.h"
#include "engine/base/Random.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/UiTweens.h"
#include "offers/wheel/SlotItemEx.h"

namespace {
constexpr float kMove = 0.4f, kAway = 500;  // seconds; design units, past the screen's edge

template <class Row>
std::vector<const SlotData*> All() {
  std::vector<const SlotData*> rows;
  for (const Row& row : Row::Datas()) rows.push_back(&row);
  return rows;
}
}  // namespace

std::vector<const SlotData*> Slot3dCtr::Rows(int type) {
  return type == Var::SPIN_TYPE_FREE  ? All<SlotData>()
         : type == Var::SPIN_TYPE_PAY ? All<SlotPayData>()
                                      : All<SlotFestivalData>();
}

void Slot3dCtr::Create() {
  home_ = node().position();
  turn_.brake = animCurve;
}

/// Creates the fields at the first call, and again when the server has sent another table.
void Slot3dCtr::Init() {
  auto rows = Rows(spinType);
  if (rows.empty() || rows == slotItems_) return;
  slotItems_ = std::move(rows);
  turn_.rows = int(slotItems_.size());

  std::vector<int> levels;
  for (auto* old : wheel->allBelow<SlotItemEx>()) old->node().destroy();
  for (const SlotData* row : slotItems_) {
    const int at = int(levels.size());
    levels.push_back(row->m_level);
    Node* made = instantiate(field, wheel.get());
    if (!made) continue;
    made->setEuler({0, 0, turn_.FieldAngle() * float(WheelTurn::kFirst - at)});
    if (auto* item = made->get<SlotItemEx>()) item->UpdateUI(*row);
  }
  model->Build(std::move(levels), WheelTurn::kFirst);
  constexpr float kDrawnFor = 18;  // degrees; the light's image is drawn for a field of this angle
  lightObj->node().setScale({turn_.FieldAngle() / kDrawnFor, 1, 1});
}

// ---- showing and hiding

bool Slot3dCtr::Show() {
  Init();
  if (slotItems_.empty()) return false;
  moving_.kill();
  node().setActive(true);
  Calm();
  node().setPosition(home_ - Vec3(0, kAway, 0));
  moving_ = tween(*this, localPosition(node()), home_, kMove);
  turn_.Rest(initAngle);
  pointing_ = turn_.Field(initAngle);
  ShowAngle();
  lamps->Run();
  if (onPointing) onPointing(Pointing());
  return true;
}

void Slot3dCtr::Hide() {
  moving_.kill();
  moving_ = tween(*this, localPosition(node()), home_ + Vec3(0, kAway, 0), kMove);
  moving_.ease(Ease::QuadIn).then([this] { node().setActive(false); });
}

void Slot3dCtr::ForceHide() {
  moving_.kill();
  turn_.Stop();
  node().setActive(false);
}

// ---- a turn

void Slot3dCtr::Calm() {
  flaring_.kill();
  shining_.kill();
  darkening_.kill();
  lightObj->setAlpha(1);
  rays->node().setActive(false);
  dusk->node().setActive(false);
  whirl->node().setActive(false);
  sparks->stop();
}

void Slot3dCtr::Spin() {
  Init();  // a login may have sent another table
  Calm();
  turn_.Start();
}

void Slot3dCtr::SetPrize(int id) {
  Init();  // `id` is a row of the newest table
  turn_.SetPrize(id, randomNumbers().range(-1.0f, 1.0f));
}

void Slot3dCtr::Stop() {
  turn_.Stop();
  Calm();
  lamps->Run();
}

void Slot3dCtr::Update(float dt) {
  if (slotItems_.empty()) return;
  const auto before = turn_.Now();
  const bool isOver = turn_.Step(dt);
  if (before != WheelTurn::Phase::Rests) {
    ShowAngle();
    PointToItem();
  }
  Bend(dt);
  if (turn_.Now() == WheelTurn::Phase::Brakes)
    lamps->Brake(turn_.Braked());
  else if (turn_.Now() == WheelTurn::Phase::SpeedsUp || turn_.Now() == WheelTurn::Phase::Runs)
    lamps->Race(1 + turn_.Speed() / 180);
  if (turn_.Now() == WheelTurn::Phase::Stands && before != turn_.Now()) Flare();
  if (isOver) darkening_ = tween(*this, alpha(*dusk), 0.0f, 0.4f).delay(0.8f);  // behind the prize's dialog
  if (isOver && onPrize) onPrize();
  if (turn_.IsWaiting() && turn_.Seconds() >= overTime) {
    Stop();
    lightObj->setAlpha(0);  // there is no won field
    if (onOverTime) onOverTime();
  }
}

void Slot3dCtr::ShowAngle() {
  wheel->setEuler({0, 0, -turn_.Angle()});
  lightObj->node().setEuler({0, 0, turn_.FieldAngle() * float(pointing_)});
  // Between `kSeen` and `kFlies` degrees per second, the blurred image fades in, up to `kMost`.
  constexpr float kSeen = 250, kFlies = 540, kMost = 0.85f;
  const float flies = std::clamp((turn_.Speed() - kSeen) / (kFlies - kSeen), 0.0f, 1.0f);
  whirl->node().setActive(IsSpinning() && flies > 0);
  whirl->setAlpha(kMost * flies);
  whirl->node().setEuler({0, 0, -turn_.Angle()});
}

void Slot3dCtr::PointToItem() {
  const int now = turn_.Field(turn_.Angle());
  if (now == pointing_) return;
  pointing_ = now;
  ShowAngle();
  if (onPointing) onPointing(Pointing());
  // The slower the wheel, the lower and louder its ticks. This raises the tension.
  constexpr float kLow = 0.9f, kHigh = 1.12f, kSoft = 0.55f;
  const float fast = std::min(turn_.Speed() / (WheelTurn::kAcceleration * WheelTurn::kSpeedUp), 1.0f);
  SoundManager::Instance().PlaySound2D(SoundManager::matching_ID, std::lerp(1.0f, kSoft, fast),
                                       std::lerp(kLow, kHigh, fast));
}

/// Moves the pointer: the next pin pushes it aside, and it springs back when the pin has passed.
void Slot3dCtr::Bend(float dt) {
  constexpr float kReach = 0.3f, kMost = 15;  // fraction of a field; degrees
  constexpr float kStiff = 2600, kDamped = 26;
  const float field = turn_.Angle() / turn_.FieldAngle() + 0.5f, past = field - std::floor(field);
  const float pushed = kMost * std::clamp((past - 1 + kReach) / kReach, 0.0f, 1.0f);
  springs_ += (-kStiff * bent_ - kDamped * springs_) * dt;
  bent_ += springs_ * dt;
  if (bent_ < pushed) {
    bent_ = pushed;
    springs_ = 0;
  }
  tongue->setEuler({0, 0, bent_});
}

/// Called when the wheel has stopped: the won field flashes. For a good prize, the other fields darken and
/// the lamps flash, too.
void Slot3dCtr::Flare() {
  constexpr float kPulse = 0.25f;
  flaring_ = tween(*this, alpha(*lightObj), 0.25f, kPulse).from(1.0f).loops(4).then([this] {
    lightObj->setAlpha(1);
  });
  const int level = Pointing().m_level;
  if (level < 1) return lamps->Run();
  lamps->Sparkling();
  sparks->play();
  dusk->node().setActive(true);
  dusk->fillAmount = 1 - turn_.FieldAngle() / 360;
  dusk->node().setEuler({0, 0, turn_.FieldAngle() * (float(pointing_) - 0.5f) - turn_.Angle()});
  darkening_ = tween(*this, alpha(*dusk), 0.6f, 0.3f).from(0.0f);
  if (level < 3) return;
  SoundManager::Instance().PlaySound2D(SoundManager::uncover3);
  rays->node().setActive(true);
  shining_ = tween(*this, alpha(*rays), 0.9f, 0.4f).from(0.0f);
}
