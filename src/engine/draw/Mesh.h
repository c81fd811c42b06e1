#pragma once
#include <cstdint>
#include <vector>

#include "engine/base/Math.h"

/// Triangles that code puts together. Left-handed: front faces run clockwise.
struct Mesh {
  struct Vertex {
    Vec3 position, normal;
    Vec3 surface;  ///< place in the texture, in units; baked shade
  };
  std::vector<Vertex> vertices;
  std::vector<uint16_t> indices;

  /// Adds rows of equal length and joins each with the next.
  void strips(const std::vector<std::vector<Vertex>>& rows);
  void fan(const Vertex& middle, const std::vector<Vertex>& edge);
  /// Repeats everything in the other quarters of the table. The texture runs on across the middle.
  void mirror(bool x, bool z, bool grainAlongZ = false);
  void append(const Mesh& other);

  /// What a lathe turns out of a profile (radius, height) from below to above: cups, pins, balls, legs. Edges
  /// sharper than 40 degrees stay sharp.
  static Mesh turned(const std::vector<Vec2>& profile, int parts = 32);
  /// A box whose edges are rounded by `round`.
  static Mesh box(Vec3 size, float round);
  /// Along y, with round ends; `length` between their middles.
  static Mesh capsule(float radius, float length, int parts = 24);
};

/// The same on the graphics device. Make it in a `SceneDrawer`'s `Draw`.
class GpuMesh {
 public:
  explicit GpuMesh(const Mesh& mesh);
  GpuMesh(const GpuMesh&) = delete;
  GpuMesh& operator=(const GpuMesh&) = delete;
  ~GpuMesh();
  void draw(int copies = 1) const;

 private:
  int count_;
  unsigned array_ = 0, buffers_[2] = {};
  int device_;
};
