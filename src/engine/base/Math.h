#pragma once
#include <glm/ext/quaternion_float.hpp>
#include <glm/mat4x4.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>

using Vec2 = glm::vec2;
using Vec3 = glm::vec3;
using Vec4 = glm::vec4;
using Quat = glm::quat;
using Mat4 = glm::mat4;

/// Red, green, blue, alpha from 0 to 1.
struct Color {
  float r = 1, g = 1, b = 1, a = 1;
  friend bool operator==(const Color&, const Color&) = default;
  Color withAlpha(float alpha) const { return {r, g, b, alpha}; }
};

struct Rect {
  float x = 0, y = 0, w = 0, h = 0;  ///< lower left corner, width and height
  friend bool operator==(const Rect&, const Rect&) = default;
  bool contains(Vec2 p) const { return p.x >= x && p.y >= y && p.x <= x + w && p.y <= y + h; }
  Vec2 center() const { return {x + w / 2, y + h / 2}; }
};

/// Rotations in degrees (pitch, yaw, roll): yaw 0 looks along +z, 90 along +x, positive pitch looks down.
/// The scene is left-handed: x right, y up, z forward.
Quat fromEuler(Vec3 degrees);
Vec3 toEuler(const Quat& rotation);
