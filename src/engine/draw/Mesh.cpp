/*
 * Builds triangle meshes on the CPU and copies them to buffers for drawing. The shapes are grids:
 * rows of vertices, which `addStrips` joins with triangles. Every step that adds geometry first
 * notes the current vertex count and adds it to its indices, so parts can be combined in one mesh.
 * Indices have 16 bits, so a mesh can address at most 65536 vertices.
 */
#include "engine/draw/Mesh.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

#include "engine/draw/Renderer.h"

// All rows must have the same length, because `above` finds the next row by adding the length of
// this one. With rows of 3, the first square becomes the triangles 0 1 3 and 3 1 4.
void Mesh::addStrips(const std::vector<std::vector<Vertex>>& rows) {
  for (size_t r = 0; r < rows.size(); ++r) {
    const size_t rowSize = rows[r].size(), base = vertices.size();
    vertices.insert(vertices.end(), rows[r].begin(), rows[r].end());
    if (r + 1 == rows.size()) break;
    for (size_t i = 0; i + 1 < rowSize; ++i) {  // two triangles between this row and the next
      const size_t above = i + rowSize;
      for (size_t k : {i, i + 1, above, above, i + 1, above + 1}) indices.push_back(uint16_t(base + k));
    }
  }
}

// The fan isn't closed by itself: n edge points give n - 1 triangles. For a full disc, the last
// point must repeat the first.
void Mesh::addFan(const Vertex& middle, const std::vector<Vertex>& edge) {
  const size_t base = vertices.size();
  vertices.push_back(middle);
  vertices.insert(vertices.end(), edge.begin(), edge.end());
  for (size_t i = 1; i < edge.size(); ++i)
    for (size_t k : {size_t(0), i, i + 1}) indices.push_back(uint16_t(base + k));
}

void Mesh::mirror(bool x, bool z, bool grainAlongZ) {
  // Copies, because the loops below append to the originals.
  const auto oldVertices = vertices;
  const auto oldIndices = indices;
  // Bit 0 of `quarter` mirrors x and bit 1 mirrors z. Number 3 needs both, so the mesh grows to
  // two or four times its size.
  for (int quarter = 1; quarter < 4; ++quarter) {
    const Vec3 sign(quarter & 1 ? -1 : 1, 1, quarter & 2 ? -1 : 1);
    if ((sign.x < 0 && !x) || (sign.z < 0 && !z)) continue;
    const size_t base = vertices.size();
    for (Vertex vertex : oldVertices) {
      vertex.position *= sign;
      vertex.normal *= sign;
      // The surface coordinates are mirrored with the position. With `grainAlongZ`, their first
      // component follows z and the second x.
      vertex.surface *= grainAlongZ ? Vec3(sign.z, sign.x, 1) : Vec3(sign.x, sign.z, 1);
      vertices.push_back(vertex);
    }
    for (uint16_t i : oldIndices) indices.push_back(uint16_t(base + i));
  }
}

void Mesh::append(const Mesh& other) {
  const size_t base = vertices.size();
  vertices.insert(vertices.end(), other.vertices.begin(), other.vertices.end());
  for (uint16_t i : other.indices) indices.push_back(uint16_t(base + i));
}

// The profile holds (radius, height) and needs at least two points. It must run upward on the
// outside for the normals to point outward: the edge (0, 1) gives the normal (1, 0).
Mesh Mesh::turned(const std::vector<Vec2>& profile, int segments) {
  const auto normalAfter = [&](size_t i) {  // points outward, between point i of the profile and the next
    const Vec2 edge = profile[i + 1] - profile[i];
    const float length = glm::length(edge);
    // Two equal points have no direction. Their normal is 0, which counts as a sharp corner below.
    return length > 0 ? Vec2(edge.y, -edge.x) / length : Vec2(0);
  };
  constexpr float kMinSmoothCosine = 0.77f;  // cosine of 40 degrees
  constexpr float kFullTurn = 6.2831853f;
  std::vector<std::vector<Vertex>> rows;
  const auto addRing = [&](Vec2 point, Vec2 normal) {
    auto& row = rows.emplace_back();
    // The last vertex lies on the first, but its surface coordinate is the full circumference.
    // Sharing one vertex would squeeze the whole pattern backward into the last segment.
    for (int k = 0; k <= segments; ++k) {
      const float angle = kFullTurn * float(k) / float(segments), x = std::cos(angle), z = std::sin(angle);
      row.push_back({{point.x * x, point.y, point.x * z},
                     {normal.x * x, normal.y, normal.x * z},
                     {point.x * angle, point.y, 1}});
    }
  };
  for (size_t i = 0; i < profile.size(); ++i) {
    // The first and last points have only one edge, which then serves as both.
    const Vec2 before = normalAfter(i > 0 ? i - 1 : 0), after = normalAfter(std::min(i, profile.size() - 2));
    // Flat angles get one ring with an averaged normal and look smooth. A right angle has cosine 0
    // and gets two rings in the same place, each with the normal of its own side; the triangles
    // between them have no area.
    if (glm::dot(before, after) > kMinSmoothCosine) {
      addRing(profile[i], glm::normalize(before + after));
    } else {
      addRing(profile[i], before);
      addRing(profile[i], after);
    }
  }
  Mesh mesh;
  mesh.addStrips(rows);
  return mesh;
}

// `length` is that of the cylinder alone. Radius 1 and length 2 give a profile from (0, -2) over
// (1, -1) and (1, 1) to (0, 2). Its steps of 15 degrees stay below the limit for sharp corners in
// `turned`.
Mesh Mesh::capsule(float radius, float length, int segments) {
  std::vector<Vec2> profile;
  constexpr int kArcSteps = 6;  // edges of the profile of each round end
  constexpr float kQuarterTurn = 1.5707963f;
  // From the lowest point (-90 degrees) to the lower end of the cylinder (0), and from its upper end to the
  // highest point (90 degrees).
  for (int end : {-1, 1})
    for (int i = 0; i <= kArcSteps; ++i) {
      const float angle = kQuarterTurn * float(end < 0 ? i - kArcSteps : i) / kArcSteps;
      profile.push_back({radius * std::cos(angle), radius * std::sin(angle) + float(end) * length / 2});
    }
  return turned(profile, segments);
}

Mesh Mesh::box(Vec3 size, float round) {
  const Vec3 half = size / 2.0f;
  // The lower limit keeps the difference that is normalized below from being zero. The upper limit
  // keeps the inner box from turning inside out.
  round = std::max(1e-4f, std::min({round, half.x, half.y, half.z}));
  // Positions of the vertices from -end to end. They are closer together on the round edges.
  const auto steps = [&](float end) {
    // For end 1 and round 0.2: -1, -0.94, -0.87, -0.8, 0.8, 0.87, 0.94, 1.
    const float flat = end - round;
    return std::vector{-end, -end + round * 0.3f, -end + round * 0.65f, -flat,
                       flat, end - round * 0.65f, end - round * 0.3f,   end};
  };
  Mesh mesh;
  for (int axis = 0; axis < 3; ++axis)
    for (float side : {-1.0f, 1.0f}) {
      const int u = (axis + 1) % 3, w = (axis + 2) % 3;  // the axes along this face
      std::vector<std::vector<Vertex>> rows;
      for (float a : steps(half[u])) {
        auto& row = rows.emplace_back();
        for (float b : steps(half[w])) {
          Vec3 onSharpBox(0);
          onSharpBox[axis] = side * half[axis];
          onSharpBox[u] = a;
          onSharpBox[w] = b;
          // The round box is everything within the distance `round` of a smaller, sharp box.
          const Vec3 onInnerBox = glm::clamp(onSharpBox, -half + round, half - round);
          // In the flat middle, only `axis` differs from the inner box, so the normal is straight.
          // At the rim it leans 45 degrees toward the neighboring face, which computes the same
          // position and normal there, so no gap opens.
          const Vec3 normal = glm::normalize(onSharpBox - onInnerBox);
          row.push_back({onInnerBox + normal * round, normal, {a, b, 1}});
        }
      }
      Mesh face;
      face.addStrips(rows);
      mesh.append(face);
    }
  return mesh;
}

// Needs a current OpenGL context. The mesh can be freed afterward, as `glBufferData` copies it.
GpuMesh::GpuMesh(const Mesh& mesh) : indexCount_(int(mesh.indices.size())), device_(graphicsDevice()) {
  glGenVertexArrays(1, &vertexArray_);
  glGenBuffers(1, &vertexBuffer_);
  glGenBuffers(1, &indexBuffer_);
  glBindVertexArray(vertexArray_);
  glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer_);
  glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(mesh.vertices.size() * sizeof(Mesh::Vertex)), mesh.vertices.data(),
               GL_STATIC_DRAW);
  // The vertex array remembers this binding, so it must be bound before.
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer_);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(mesh.indices.size() * 2), mesh.indices.data(),
               GL_STATIC_DRAW);
  // Relies on `Mesh::Vertex` being three Vec3 in this order, at offsets 0, 12 and 24.
  for (GLuint i = 0; i < 3; ++i) {  // position, normal, surface
    glEnableVertexAttribArray(i);
    glVertexAttribPointer(i, 3, GL_FLOAT, GL_FALSE, sizeof(Mesh::Vertex),
                          reinterpret_cast<void*>(i * sizeof(Vec3)));
  }
  // Keeps later index buffer bindings from changing this vertex array.
  glBindVertexArray(0);
}

GpuMesh::~GpuMesh() {
  // After a change of device, the same numbers could belong to objects of the new one.
  if (device_ != graphicsDevice()) return;
  glDeleteVertexArrays(1, &vertexArray_);
  glDeleteBuffers(1, &vertexBuffer_);
  glDeleteBuffers(1, &indexBuffer_);
}

// The program must already be in use. The vertex array stays bound afterward.
void GpuMesh::draw(int copies) const {
  glBindVertexArray(vertexArray_);
  glDrawElementsInstanced(GL_TRIANGLES, indexCount_, GL_UNSIGNED_SHORT, nullptr, copies);
}
