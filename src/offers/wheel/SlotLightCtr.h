#pragma once
#include <functional>
#include <vector>

#include "engine/ui/Widget.h"

/// The lamps in the rim of a prize wheel, clockwise from "BigLight0" at the top. Their lights move around the
/// rim, faster while the wheel turns. The lamps go out while the wheel brakes, and flash for a good prize.
class SlotLightCtr : public Component {
 public:
  FIELDS(Component, lamp, count, radius)
  std::string lamp;  ///< layout of a lamp; its child "on" is the light
  int count = 24;
  float radius = 193;
  static constexpr float kStepSeconds = 0.2f;       ///< the lights move from a lamp to the next in this time
  static constexpr float sparklingInterval = 0.3f;  ///< seconds of a flash

  void Run();                   ///< the lights move around the rim
  void RunFaster(float speed);  ///< as `Run`, but `speed` times as fast
  /// The lamps go out from the bottom to the top, where some stay on. `brakeProgress`: 0 to 1.
  void GoOut(float brakeProgress);
  void Sparkling();  ///< all lamps flash three times, then run again

  void Create() override;
  void Enable() override;
  void Update(float dt) override;

 private:
  enum class Pattern { Running, GoingOut, Flashing };
  float TargetAlpha(size_t index) const;  ///< the lamp fades to this alpha

  std::vector<Ref<Widget>> lights_;
  Pattern pattern_ = Pattern::Running;
  float speed_ = 1;  ///< of the moving lights, relative to `Run`
  float time_ = 0;   ///< seconds × `speed_`; starts at 0 when the lamps begin to flash
  float brakeProgress_ = 0;
};
