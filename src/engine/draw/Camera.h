#pragma once
#include "engine/base/Math.h"
#include "engine/scene/Component.h"
#include "engine/scene/Layers.h"

struct Ray {
  Vec3 origin{0}, direction{0, 0, 1};
};

/// Looks along its node's forward. Cameras draw in `order`, back to front, each with a fresh depth buffer.
/// Screen points are pixels of the drawing surface, origin bottom left, y up; z is the distance from the
/// camera.
class Camera : public Component {
 public:
  FIELDS(Component, orthographic, halfHeight, fieldOfView, widest, nearPlane, farPlane, order, layers)

  bool orthographic = false;
  float halfHeight = 1;    ///< of an orthographic view, world units
  float fieldOfView = 60;  ///< vertical, degrees
  float widest = 0;        ///< above this width / height it sees less up and down, not more at the sides
  float nearPlane = 0.3f, farPlane = 1000;
  int order = 0;
  std::vector<std::string> layers;  ///< names of the layers it draws

  Vec3 worldToScreen(Vec3 world) const;
  Vec3 screenToWorld(Vec3 screen) const;
  Ray rayThrough(Vec2 screen) const;
  Mat4 view() const;
  Mat4 projection() const;
  float spread() const;  ///< half the height of what it sees, at distance 1
  bool sees(int layer) const;
  uint64_t layerBits() const;  ///< the layers that it sees, a bit for each
};
