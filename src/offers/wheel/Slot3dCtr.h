#pragma once
#include <functional>
#include <vector>

#include "engine/tween/Tween.h"
#include "engine/ui/Particles.h"
#include "offers/wheel/SlotLightCtr.h"
#include "offers/wheel/WheelModel.h"
#include "offers/wheel/WheelTurn.h"

struct SlotData;

/// A prize wheel. Each row of its table is a field. `SlotCtr` starts the wheel and sets its prize; the wheel
/// calls `onPrizeReached` after it has stopped. The pointer at the top (`tongue`), the lamps and the ticks
/// follow the wheel's angle.
class Slot3dCtr : public Component {
 public:
  FIELDS(Component, spinType, wheel, lightObj, model, lamps, tongue, rays, whirl, dusk, sparks, field,
         initAngle, animCurve)
  int spinType = 0;      ///< Var::SPIN_TYPE_...
  Ref<Node> wheel;       ///< the part that turns; contains the fields
  Ref<Widget> lightObj;  ///< light on the field under the pointer; turns with the wheel
  Ref<WheelModel> model;
  Ref<SlotLightCtr> lamps;
  Ref<Node> tongue;
  Ref<Widget> rays;       ///< behind the wheel, for the best prizes
  Ref<Widget> whirl;      ///< blurred image over the fields while the wheel turns fast
  Ref<Sprite> dusk;       ///< darkens all fields except the won field
  Ref<Particles> sparks;  ///< for a good prize
  std::string field;      ///< layout of a field
  float initAngle = 0;    ///< degrees: angle of the wheel when it appears
  Curve animCurve;        ///< how the wheel brakes: fraction of the distance by fraction of the time
  static constexpr float overTime = 6;  ///< seconds to wait for the prize; then the wheel stops

  std::function<void(const SlotData&)> onRowPointed;  ///< the field of another row is under the pointer
  std::function<void()> onPrizeReached;               ///< one second after the wheel has reached its prize
  std::function<void()> onOverTime;  ///< the prize hasn't arrived in time, so the wheel has stopped

  static std::vector<const SlotData*> Rows(int type);  ///< the table of a wheel; `type`: Var::SPIN_TYPE_...

  /// Slides in from below. Returns false if the wheel's table is empty: then there is no wheel.
  bool Show();
  void Hide();  ///< slides out upwards
  void ForceHide();

  void Spin();
  void SetPrize(int id);  ///< the row of the prize; ignored when the wheel is braking already
  void Stop();            ///< stops at once, without a prize
  bool IsSpinning() const { return turn_.CurrentPhase() != WheelTurn::Phase::Resting; }
  bool IsWaiting() const { return turn_.IsWaiting(); }  ///< the wheel turns, and its prize isn't known yet
  /// Returns the row whose field is under the pointer.
  const SlotData& PointedRow() const { return *slotItems_[size_t(turn_.PointedRow())]; }

  void Create() override;
  void Update(float dt) override;

 private:
  void Init();
  void ShowAngle();
  void PointToItem();
  void MovePointer(float dt);
  void CelebratePrize();
  void StopEffects();

  std::vector<const SlotData*> slotItems_;
  WheelTurn turn_;
  // How many fields the wheel has turned from angle 0 (`WheelTurn::FieldAt`); -1: not shown yet
  int pointedField_ = -1;
  Vec3 restPosition_{0};  // in the layout
  Tween slideAnimation_, wonFieldAnimation_, raysAnimation_, duskAnimation_;
  float pointerAngle_ = 0, pointerSpeed_ = 0;  // angle of `tongue` in degrees, and its speed per second
};
