#pragma once
#include <functional>

#include "engine/scene/Node.h"

/// Moves its node smoothly to a place, in real time.
class SpringCtr : public Component {
 public:
  /// Starts towards `place`; the node gets a spring when it has none. Forgets the last spring's end notice.
  static SpringCtr& Begin(Node& node, Vec3 place, float strength = 10);
  void SetFinished(std::function<void()> finished) { onFinished = std::move(finished); }
  Vec3 Ahead() const { return target - node().position(); }  ///< the way it still has to go
  void Update(float dt) override;

 private:
  Vec3 target{0};
  float strength = 10;
  std::function<void()> onFinished;
};
