#pragma once
#include <cstdint>
#include <vector>

#include "engine/base/Math.h"

/// Triangles that are built by code, in left-handed coordinates. For drawing with culling, the corners of
/// each outer face must run clockwise.
struct Mesh {
  struct Vertex {
    Vec3 position, normal;
    Vec3 surface;  ///< x, y: position in the texture, usually in world units; z: baked light, 1: not shaded
  };
  std::vector<Vertex> vertices;
  std::vector<uint16_t> indices;

  /// Adds rows with the same number of vertices, and fills the space between each row and the next.
  void addStrips(const std::vector<std::vector<Vertex>>& rows);
  /// Adds a triangle between `middle` and each pair of neighbours on `edge`.
  void addFan(const Vertex& middle, const std::vector<Vertex>& edge);
  /// Adds copies that are mirrored along `x`, `z` or both, for the other quarters of the pool table. The
  /// texture continues across the middle. With `grainAlongZ`, the texture's x direction is the table's z
  /// direction. Draw the result without culling: the corners of some copies run the other way.
  void mirror(bool x, bool z, bool grainAlongZ = false);
  void append(const Mesh& other);

  // Draw the following shapes without culling: the corners of their faces don't all run clockwise.

  /// Creates a round shape, such as a cup, pin, ball or leg, by turning a profile around the y axis. The
  /// profile's points are (radius, height), from bottom to top. Edges sharper than 40 degrees stay sharp.
  static Mesh turned(const std::vector<Vec2>& profile, int segments = 32);
  /// Creates a box whose edges have the radius `round`.
  static Mesh box(Vec3 size, float round);
  /// Creates a cylinder along y with round ends. `length` doesn't include the ends.
  static Mesh capsule(float radius, float length, int segments = 24);
};

/// A mesh on the graphics device. Create it inside `SceneDrawer::Draw`.
class GpuMesh {
 public:
  explicit GpuMesh(const Mesh& mesh);
  GpuMesh(const GpuMesh&) = delete;
  GpuMesh& operator=(const GpuMesh&) = delete;
  ~GpuMesh();
  void draw(int copies = 1) const;  ///< the shader distinguishes the copies by gl_InstanceID

 private:
  int indexCount_;
  unsigned vertexArray_ = 0, vertexBuffer_ = 0, indexBuffer_ = 0;
  int device_;  // the `graphicsDevice` that the mesh belongs to
};
