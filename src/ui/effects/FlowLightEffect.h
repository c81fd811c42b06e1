#pragma once
#include "engine/ui/Widget.h"

/// Lets light run over the node's image again and again. Disabled (`setEnabled`), it leaves the image
/// unchanged.
class FlowLightEffect : public Component {
 public:
  FIELDS(Component, interval, cycleTime, brigtnessBase, brigtnessStrength)
  float interval = 1;      ///< seconds between two runs
  float cycleTime = 0.5f;  ///< seconds of one run
  float brigtnessBase = 1.1f, brigtnessStrength = 1.3f;

  /// Starts at this fraction of the interval, so that neighbours don't shine at the same time.
  void StartAt(float fraction) { time_ = cycleTime + interval * fraction; }

  void Create() override;
  void Enable() override;
  void Update(float dt) override;
  void Disable() override;

 private:
  void SetUV(bool canFlow, float u);
  std::shared_ptr<Material> mat_;
  float time_ = 0, brigtness_ = 1;
};
