#pragma once
#include <functional>
#include <vector>

#include "engine/tween/Tween.h"
#include "engine/ui/Particles.h"
#include "offers/wheel/SlotLightCtr.h"
#include "offers/wheel/WheelModel.h"
#include "offers/wheel/WheelTurn.h"

struct SlotData;

/// A prize wheel in the dark hall. Its fields come from its table; whoever spins it tells it where to stop,
/// and hears when it stands. The leather tongue at the top, the lamps and the ticks follow its angle.
class Slot3dCtr : public Component {
 public:
  FIELDS(Component, spinType, wheel, lightObj, model, lamps, tongue, rays, whirl, dusk, sparks, field,
         initAngle, animCurve)
  int spinType = 0;      ///< Var::SPIN_TYPE_...
  Ref<Node> wheel;       ///< what turns; it gets the fields
  Ref<Widget> lightObj;  ///< lies on the field under the pointer; turns with the wheel
  Ref<WheelModel> model;
  Ref<SlotLightCtr> lamps;
  Ref<Node> tongue;
  Ref<Widget> rays;                     ///< behind the best prizes
  Ref<Widget> whirl;                    ///< over the fields when they fly past too fast to be seen
  Ref<Sprite> dusk;                     ///< over all fields but the won one
  Ref<Particles> sparks;                ///< out of a good one
  std::string field;                    ///< layout of one
  float initAngle = 0;                  ///< in which it comes
  Curve animCurve;                      ///< how it brakes
  static constexpr float overTime = 6;  ///< seconds that it turns without knowing its prize

  std::function<void(const SlotData&)> onPointing;  ///< another field has come under the pointer
  std::function<void()> onPrize;                    ///< it has stopped and stood for a moment
  std::function<void()> onOverTime;                 ///< nobody has said where to stop; it stands

  static std::vector<const SlotData*> Rows(int type);

  /// Comes up from below. False when its table is empty: then there is no wheel.
  bool Show();
  void Hide();  ///< upwards
  void ForceHide();

  void Spin();
  void SetPrize(int id);  ///< the row where it stops; too late once it brakes
  void Stop();            ///< where it is
  bool IsSpinning() const { return turn_.Now() != WheelTurn::Phase::Rests; }
  bool IsWaiting() const { return turn_.IsWaiting(); }  ///< for its prize
  const SlotData& Pointing() const { return *slotItems_[size_t(turn_.Row())]; }

  void Create() override;
  void Update(float dt) override;

 private:
  void Init();
  void ShowAngle();
  void PointToItem();
  void Bend(float dt);
  void Flare();
  void Calm();

  std::vector<const SlotData*> slotItems_;
  WheelTurn turn_;
  int pointing_ = -1;  // field
  Vec3 home_{0};
  Tween moving_, flaring_, shining_, darkening_;
  float bent_ = 0, springs_ = 0;  // the tongue: degrees, and degrees per second
};
