#pragma once
#include <functional>

#include "engine/scene/Node.h"

/// Moves its node smoothly to a position, in real time.
class SpringCtr : public Component {
 public:
  /// Starts moving the node to `position`. Adds a SpringCtr if the node has none. Removes the callback of an
  /// earlier move. With `strength` 10, the node covers 10 thousandths of the remaining distance in each ms.
  static SpringCtr& Begin(Node& node, Vec3 position, float strength = 10);
  void SetFinished(std::function<void()> finished) { onFinished = std::move(finished); }
  Vec3 RemainingOffset() const { return target - node().position(); }
  void Update(float dt) override;

 private:
  Vec3 target{0};
  float strength = 10;
  std::function<void()> onFinished;
};
