#pragma once
#include "engine/base/Math.h"
#include "engine/scene/Component.h"
#include "engine/scene/Layers.h"

struct Ray {
  Vec3 origin{0}, direction{0, 0, 1};
};

/// Looks in the forward direction of its node. The camera with the lowest `order` draws first, and each
/// starts with an empty depth buffer. Screen points are pixels of the drawing surface, origin bottom left, y
/// up; z is the distance from the camera.
class Camera : public Component {
 public:
  FIELDS(Component, orthographic, halfHeight, fieldOfView, widest, nearPlane, farPlane, order, layers)

  bool orthographic = false;
  float halfHeight = 1;    ///< of an orthographic view, world units
  float fieldOfView = 60;  ///< vertical, degrees
  float widest = 0;        ///< width / height; a wider screen shows less height, not more width; 0: no limit
  float nearPlane = 0.3f, farPlane = 1000;
  int order = 0;
  std::vector<std::string> layers;  ///< names of the layers that the camera draws; empty: "Default"

  Vec3 worldToScreen(Vec3 world) const;
  Vec3 screenToWorld(Vec3 screen) const;
  Ray rayThrough(Vec2 screen) const;
  Mat4 view() const;
  Mat4 projection() const;
  float halfHeightPerDistance() const;  ///< half the visible height at distance 1
  bool sees(int layer) const;
  uint64_t layerMask() const;  ///< a bit for each layer that the camera draws
};
