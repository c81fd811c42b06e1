#pragma once
#include "engine/base/Math.h"
#include "engine/scene/Component.h"
#include "engine/scene/Layers.h"

struct Ray {
  Vec3 origin{0}, direction{0, 0, 1};
};

/// Looks in the forward direction of its node. The camera with the lowest `order` draws first. Each camera
/// starts with an empty depth buffer. Screen points are in pixels from the lower left corner of the drawing
/// surface, y up; their z is the distance along the camera's forward direction.
class Camera : public Component {
 public:
  FIELDS(Component, orthographic, halfHeight, fieldOfView, widest, nearPlane, farPlane, order, layers)

  bool orthographic = false;
  float halfHeight = 1;    ///< of an orthographic view, world units
  float fieldOfView = 60;  ///< of a perspective view: vertical, degrees
  /// Width / height, only for a perspective view. On a screen that is wider, the camera sees less height
  /// instead of more width. 0: no limit.
  float widest = 0;
  float nearPlane = 0.3f, farPlane = 1000;
  int order = 0;
  std::vector<std::string> layers;  ///< names of the layers that the camera draws; empty: "Default"

  Vec3 worldToScreen(Vec3 world) const;
  Vec3 screenToWorld(Vec3 screen) const;
  Ray rayThrough(Vec2 screen) const;
  Mat4 view() const;
  Mat4 projection() const;
  /// Returns half the height that a perspective camera sees at distance 1.
  float halfHeightPerDistance() const;
  bool sees(int layer) const;
  uint64_t layerMask() const;  ///< bit n: the camera draws layer n
};
