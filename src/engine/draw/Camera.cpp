/*
 * Converts between world space and pixels of the drawing surface, and builds the matrices for
 * drawing. Projection and picking rays share the same half height per distance, so a ray meets
 * what is drawn at its pixel.
 */
#include "engine/draw/Camera.h"

#include <algorithm>
#include <cmath>
#include <glm/ext/matrix_clip_space.hpp>
#include <glm/gtc/quaternion.hpp>
#include <glm/matrix.hpp>
#include <glm/trigonometric.hpp>

#include "engine/draw/Renderer.h"
#include "engine/scene/Node.h"

bool Camera::sees(int layer) const { return layerMask() >> layer & 1; }

uint64_t Camera::layerMask() const {
  // Bit 0 is the layer "Default".
  if (layers.empty()) return 1;
  uint64_t bits = 0;
  for (const std::string& name : layers) bits |= uint64_t(1) << layerNumber(name);
  return bits;
}

Mat4 Camera::view() const {
  // The view undoes the node's pose: it moves the eye to the origin, then turns back. The node's
  // scale has no influence.
  const Mat4 rotation = glm::mat4_cast(glm::conjugate(node().worldRotation()));
  Mat4 translation(1);
  translation[3] = Vec4(-node().worldPosition(), 1);
  return rotation * translation;
}

float Camera::halfHeightPerDistance() const {
  const Vec2 size = surfaceSize();
  // With `widest` 1.5 on 1600 x 900, the fraction is 0.84. The half width then stays at 1.5 times
  // the tangent, however wide the screen gets.
  const float visibleFraction = widest > 0 ? std::min(widest * size.y / size.x, 1.0f) : 1;
  return std::tan(glm::radians(fieldOfView) / 2) * visibleFraction;
}

Mat4 Camera::projection() const {
  const Vec2 size = surfaceSize();
  const float aspect = size.x / size.y;
  if (orthographic)
    return glm::orthoLH_NO(-halfHeight * aspect, halfHeight * aspect, -halfHeight, halfHeight, nearPlane,
                           farPlane);
  return glm::perspectiveLH_NO(2 * std::atan(halfHeightPerDistance()), aspect, nearPlane, farPlane);
}

Vec3 Camera::worldToScreen(Vec3 world) const {
  const Vec2 size = surfaceSize();
  const Vec4 inView = view() * Vec4(world, 1);
  const Vec4 clip = projection() * inView;
  // Avoids dividing by zero for a point in the plane of a perspective camera's eye.
  const float w = clip.w != 0 ? clip.w : 1;
  return {(clip.x / w * 0.5f + 0.5f) * size.x, (clip.y / w * 0.5f + 0.5f) * size.y, inView.z};
}

Ray Camera::rayThrough(Vec2 screen) const {
  const Vec2 size = surfaceSize();
  const float aspect = size.x / size.y;
  const Vec2 point{screen.x / size.x * 2 - 1, screen.y / size.y * 2 - 1};  // -1 to 1 on each axis
  const Quat rotation = node().worldRotation();
  const Vec3 eye = node().worldPosition();
  if (orthographic) {
    // Orthographic rays are parallel, so the pixel moves the origin and not the direction.
    const Vec3 offset(point.x * halfHeight * aspect, point.y * halfHeight, 0);
    return {eye + rotation * offset, rotation * Vec3(0, 0, 1)};
  }
  const float half = halfHeightPerDistance();
  return {eye, glm::normalize(rotation * Vec3(point.x * half * aspect, point.y * half, 1))};
}

Vec3 Camera::screenToWorld(Vec3 screen) const {
  const Ray ray = rayThrough({screen.x, screen.y});
  // `screen.z` is measured along the forward direction, but a slanted ray is longer. At 60 degrees
  // the cosine is 0.5, so depth 10 needs 20 units.
  const float forwardPerUnit = glm::dot(ray.direction, node().forward());
  return ray.origin + ray.direction * (screen.z / forwardPerUnit);
}
