#pragma once

namespace pool {

struct Vec3 {
  float x = 0, y = 0, z = 0;
};

/// An orientation. (0, 0, 0, 1) is the identity.
struct Quat {
  float x = 0, y = 0, z = 0, w = 0;
};

/// An object on the table. Its position is in mm from the centre of the cloth: x along the long side, y along
/// the short side, z up.
class PoolObject {
 public:
  int id = 0;
  float x = 0, y = 0;
  float z = 0;                  // 0 on the cloth
  float width = 0, height = 0;  // mm; a pocket's diameter in both
  float scale = 1;              // a ball's radius in mm
  bool visible = true;          // takes part in the simulation

  void SetPosition(float px, float py) { x = px, y = py; }
  void SetPosition(float px, float py, float pz) { x = px, y = py, z = pz; }
  float GetX() const { return x; }
  float GetY() const { return y; }
  void SetSize(float w, float h) { width = w, height = h; }
  bool IsVisible() const { return visible; }
  void SetVisible(bool show) { visible = show; }

  /// Returns the position in the 3D scene (10 mm are one unit).
  Vec3 MapPot2Real() const;
};

}  // namespace pool
