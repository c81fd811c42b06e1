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
  static constexpr float kStep = 0.2f;  ///< seconds from one lamp to the next
  static constexpr float sparklingInterval = 0.3f;

  void Run();              ///< the lights move around the rim
  void Race(float speed);  ///< the same, `speed` times as fast
  /// Lamps go out from the bottom up, except those at the top. `braked`: from 0 to 1.
  void Brake(float braked);
  void Sparkling();  ///< all lamps flash three times, then run again

  void Create() override;
  void Enable() override;
  void Update(float dt) override;

 private:
  enum class Show { Runs, Brakes, Flashes };
  float Wanted(size_t lamp) const;

  std::vector<Ref<Widget>> lights_;
  Show show_ = Show::Runs;
  float time_ = 0, speed_ = 1, braked_ = 0;
};
