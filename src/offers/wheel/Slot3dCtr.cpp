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
constexpr float kSlideSeconds = 0.4f;
constexpr float kSlideDistance = 500;  // design units; moves the wheel out of the screen

template <class Row>
std::vector<const SlotData*> AllRows() {
  std::vector<const SlotData*> rows;
  for (const Row& row : Row::Datas()) rows.push_back(&row);
  return rows;
}
}  // namespace

std::vector<const SlotData*> Slot3dCtr::Rows(int type) {
  return type == Var::SPIN_TYPE_FREE  ? AllRows<SlotData>()
         : type == Var::SPIN_TYPE_PAY ? AllRows<SlotPayData>()
                                      : AllRows<SlotFestivalData>();
}

void Slot3dCtr::Create() {
  restPosition_ = node().position();
  turn_.brake = animCurve;
}

/// Creates the fields at the first call, and again when the server has sent another table.
void Slot3dCtr::Init() {
  auto rows = Rows(spinType);
  if (rows.empty() || rows == slotItems_) return;
  slotItems_ = std::move(rows);
  turn_.rows = int(slotItems_.size());

  std::vector<int> levels;
  for (auto* oldField : wheel->allBelow<SlotItemEx>()) oldField->node().destroy();
  for (const SlotData* row : slotItems_) {
    const int index = int(levels.size());
    levels.push_back(row->m_level);
    Node* fieldNode = instantiate(field, wheel.get());
    if (!fieldNode) continue;
    fieldNode->setEuler({0, 0, turn_.FieldAngle() * float(WheelTurn::kTopRow - index)});
    if (auto* item = fieldNode->get<SlotItemEx>()) item->UpdateUI(*row);
  }
  model->Build(std::move(levels), WheelTurn::kTopRow);
  constexpr float kImageAngle = 18;  // degrees: width of the field for which the light's image was drawn
  lightObj->node().setScale({turn_.FieldAngle() / kImageAngle, 1, 1});
}

// ---- showing and hiding

bool Slot3dCtr::Show() {
  Init();
  if (slotItems_.empty()) return false;
  slideAnimation_.kill();
  node().setActive(true);
  StopEffects();
  node().setPosition(restPosition_ - Vec3(0, kSlideDistance, 0));
  slideAnimation_ = tween(*this, localPosition(node()), restPosition_, kSlideSeconds);
  turn_.StopAt(initAngle);
  pointedField_ = turn_.FieldAt(initAngle);
  ShowAngle();
  lamps->Run();
  if (onRowPointed) onRowPointed(PointedRow());
  return true;
}

void Slot3dCtr::Hide() {
  slideAnimation_.kill();
  slideAnimation_ =
      tween(*this, localPosition(node()), restPosition_ + Vec3(0, kSlideDistance, 0), kSlideSeconds);
  slideAnimation_.ease(Ease::QuadIn).then([this] { node().setActive(false); });
}

void Slot3dCtr::ForceHide() {
  slideAnimation_.kill();
  turn_.Stop();
  node().setActive(false);
}

// ---- a turn

void Slot3dCtr::StopEffects() {
  wonFieldAnimation_.kill();
  raysAnimation_.kill();
  duskAnimation_.kill();
  lightObj->setAlpha(1);
  rays->node().setActive(false);
  dusk->node().setActive(false);
  whirl->node().setActive(false);
  sparks->stop();
}

void Slot3dCtr::Spin() {
  Init();  // since the last turn, a login may have sent another table
  StopEffects();
  turn_.Start();
}

void Slot3dCtr::SetPrize(int id) {
  Init();  // `id` is a row of the newest table
  // The wheel stops at a random point inside the prize's field.
  turn_.SetPrize(id, /*offset=*/randomNumbers().range(-1.0f, 1.0f));
}

void Slot3dCtr::Stop() {
  turn_.Stop();
  StopEffects();
  lamps->Run();
}

void Slot3dCtr::Update(float dt) {
  if (slotItems_.empty()) return;
  constexpr float kDoubleSpeed = 180;  // degrees per second at which the lights move twice as fast
  using Phase = WheelTurn::Phase;
  const Phase phaseBefore = turn_.CurrentPhase();
  const bool isTurnOver = turn_.Step(dt);
  const Phase phase = turn_.CurrentPhase();
  if (phaseBefore != Phase::Resting) {
    ShowAngle();
    PointToItem();
  }
  MovePointer(dt);
  if (phase == Phase::Braking)
    lamps->GoOut(turn_.BrakeProgress());
  else if (phase == Phase::SpeedingUp || phase == Phase::Running)
    lamps->RunFaster(1 + turn_.Speed() / kDoubleSpeed);
  if (phase == Phase::Pausing && phaseBefore != phase) CelebratePrize();
  if (isTurnOver)  // brightens the other fields again, while the prize's dialog is open
    duskAnimation_ = tween(*this, alpha(*dusk), 0.0f, 0.4f).delay(0.8f);
  if (isTurnOver && onPrizeReached) onPrizeReached();
  if (turn_.IsWaiting() && turn_.Seconds() >= overTime) {
    Stop();
    lightObj->setAlpha(0);  // no field has won
    if (onOverTime) onOverTime();
  }
}

void Slot3dCtr::ShowAngle() {
  wheel->setEuler({0, 0, -turn_.Angle()});
  lightObj->node().setEuler({0, 0, turn_.FieldAngle() * float(pointedField_)});
  // Between these speeds (degrees per second), the blurred image fades in, up to `kMaxAlpha`.
  constexpr float kBlurMinSpeed = 250, kBlurMaxSpeed = 540, kMaxAlpha = 0.85f;
  const float blur =
      std::clamp((turn_.Speed() - kBlurMinSpeed) / (kBlurMaxSpeed - kBlurMinSpeed), 0.0f, 1.0f);
  whirl->node().setActive(IsSpinning() && blur > 0);
  whirl->setAlpha(kMaxAlpha * blur);
  whirl->node().setEuler({0, 0, -turn_.Angle()});
}

void Slot3dCtr::PointToItem() {
  const int field = turn_.FieldAt(turn_.Angle());
  if (field == pointedField_) return;
  pointedField_ = field;
  ShowAngle();
  if (onRowPointed) onRowPointed(PointedRow());
  // The slower the wheel turns, the lower and louder are its ticks.
  constexpr float kMinPitch = 0.9f, kMaxPitch = 1.12f, kMinVolume = 0.55f;
  const float speed = std::min(turn_.Speed() / (WheelTurn::kAcceleration * WheelTurn::kSpeedUpSeconds), 1.0f);
  SoundManager::Instance().PlaySound2D(SoundManager::matching_ID, std::lerp(1.0f, kMinVolume, speed),
                                       std::lerp(kMinPitch, kMaxPitch, speed));
}

/// Moves the pointer: the next pin pushes it aside, and it springs back when the pin has passed.
void Slot3dCtr::MovePointer(float dt) {
  constexpr float kContact = 0.3f;  // last fraction of each field, in which the pin touches the pointer
  constexpr float kMaxAngle = 15;   // degrees, when the pin leaves the pointer
  constexpr float kStiffness = 2600, kDamping = 26;  // of the pointer's spring
  // At angle 0, the pointer is in the middle of a field.
  const float fields = turn_.Angle() / turn_.FieldAngle() + 0.5f;
  const float positionInField = fields - std::floor(fields);  // 0 to 1
  const float pinAngle = kMaxAngle * std::clamp((positionInField - 1 + kContact) / kContact, 0.0f, 1.0f);
  pointerSpeed_ += (-kStiffness * pointerAngle_ - kDamping * pointerSpeed_) * dt;
  pointerAngle_ += pointerSpeed_ * dt;
  if (pointerAngle_ < pinAngle) {
    pointerAngle_ = pinAngle;
    pointerSpeed_ = 0;
  }
  tongue->setEuler({0, 0, pointerAngle_});
}

/// Called when the wheel has stopped. The won field flashes. For a good prize, the other fields darken and
/// the lamps flash, too; for the best prizes, rays appear behind the wheel.
void Slot3dCtr::CelebratePrize() {
  constexpr float kFlashSeconds = 0.25f;
  constexpr int kGoodPrize = 1, kBestPrize = 3;  // levels
  wonFieldAnimation_ = tween(*this, alpha(*lightObj), 0.25f, kFlashSeconds).from(1.0f).loops(4).then([this] {
    lightObj->setAlpha(1);
  });
  const int level = PointedRow().m_level;
  if (level < kGoodPrize) return lamps->Run();
  lamps->Sparkling();
  sparks->play();
  dusk->node().setActive(true);
  // The dark image has a gap as wide as a field. It is turned so that the gap is over the won field.
  dusk->fillAmount = 1 - turn_.FieldAngle() / 360;
  dusk->node().setEuler({0, 0, turn_.FieldAngle() * (float(pointedField_) - 0.5f) - turn_.Angle()});
  duskAnimation_ = tween(*this, alpha(*dusk), 0.6f, 0.3f).from(0.0f);
  if (level < kBestPrize) return;
  SoundManager::Instance().PlaySound2D(SoundManager::uncover3);
  rays->node().setActive(true);
  raysAnimation_ = tween(*this, alpha(*rays), 0.9f, 0.4f).from(0.0f);
}
