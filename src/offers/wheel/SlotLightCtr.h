#pragma once
#include <functional>
#include <vector>

#include "engine/ui/Widget.h"

/// The lamps in the rim of a prize wheel, "BigLight0" at the top and on clockwise. They run, race with the
/// wheel, go out while it brakes, and flash for a good prize.
class SlotLightCtr : public Component {
 public:
  FIELDS(Component, lamp, count, radius)
  std::string lamp;  ///< layout of one; what shines is its child "on"
  int count = 24;
  float radius = 193;
  static constexpr float kStep = 0.2f;  ///< seconds from one lamp to the next
  static constexpr float sparklingInterval = 0.3f;

  void Run();                ///< a light runs round
  void Race(float speed);    ///< so many times as fast
  void Brake(float braked);  ///< from the bottom up they go out; 1: only those at the pointer are left
  void Sparkling();          ///< all flash three times, then run again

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
