#include "match/table/TableMeshes.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>

#include "match/table/TableShape.h"
#include "match/table/TableView.h"

namespace {
using Vertex = Mesh::Vertex;

constexpr float kPi = 3.14159265f;
constexpr float kCloth = TableView::kClothHeight, kRail = TableView::kRailHeight;
constexpr Vec2 kCorner = TableShape::kCorner.pocket, kMiddle = TableShape::kMiddle.pocket;
constexpr float kCornerRadius = 6.0f, kMiddleRadius = 4.47f;

Vec2 polar(float degrees) { return {std::cos(glm::radians(degrees)), std::sin(glm::radians(degrees))}; }
Vec3 at(Vec2 p, float y) { return {p.x, y, p.y}; }

// The bed: a fan. Its edge is under the cushions, and bends down into the pockets.
Mesh clothBed() {
  struct Edge {
    Vec2 p, down;  // down: direction into the pocket, or 0
  };
  std::vector<Edge> edge;
  for (float a = 180; a >= 102; a -= 6) edge.push_back({kMiddle + kMiddleRadius * polar(a), -polar(a)});
  edge.push_back({{54.8f, 4.6f}, {}});
  edge.push_back({{54.8f, 96.7f}, {}});
  for (float a = 285; a >= 165; a -= 6) edge.push_back({kCorner + kCornerRadius * polar(a), -polar(a)});
  edge.push_back({{47.2f, 104.2f}, {}});
  edge.push_back({{0, 104.2f}, {}});

  Mesh mesh;
  std::vector<std::vector<Vertex>> lip(5);
  std::vector<Vertex> flat;
  for (const Edge& e : edge) {
    flat.push_back({at(e.p, kCloth), {0, 1, 0}, {e.p, 1}});
    for (int i = 0; i < 5; ++i) {  // a quarter circle of radius 0.8
      const float a = i * kPi / 8;
      const Vec2 p = e.p + e.down * 0.8f * std::sin(a);
      lip[i].push_back({at(p, kCloth - 0.8f * (1 - std::cos(a))),
                        glm::normalize(at(e.down * std::sin(a), std::cos(a) + 0.01f)),
                        {e.p + e.down * a * 0.8f, 1 - 0.17f * i}});
    }
  }
  mesh.addFan({{0, kCloth, 0}, {0, 1, 0}, {0, 0, 1}}, flat);
  mesh.addStrips(lip);
  mesh.mirror(true, true);
  return mesh;
}

// A cushion: a profile that follows the first jaw, the nose and the second jaw, with rounded corners and a
// lid. Below the edge, the nose slopes back, but the jaws are vertical.
Mesh cushion(Vec2 back0, Vec2 nose0, Vec2 nose1, Vec2 back1) {
  const Vec2 middle = (back0 + back1 + nose0 + nose1) * 0.25f;
  auto facing = [&](Vec2 a, Vec2 b) {  // normal of a side, away from the middle
    const Vec2 d = glm::normalize(b - a), n(d.y, -d.x);
    return glm::dot(n, a - middle) > 0 ? n : -n;
  };
  const Vec2 jaw0 = facing(back0, nose0), nose = facing(nose0, nose1), jaw1 = facing(nose1, back1);
  const float depth = glm::dot(nose0 - back0, nose);

  /// The outline of the cushion at one height.
  struct Ring {
    float fall;     ///< how far the nose is back from the cushion's edge
    float inset;    ///< how far all sides are moved inward
    float y;        ///< the height
    float out, up;  ///< the normal: away from the cushion, and up
    float shade;
  };
  constexpr Ring profile[] = {{2.4f, 0, 0.1f, 0.9f, -0.4f, 0.28f},    {1.2f, 0, 1.6f, 0.9f, -0.4f, 0.50f},
                              {0.2f, 0, 3.0f, 0.95f, -0.3f, 0.80f},   {0, 0, 3.3f, 1.0f, 0.05f, 0.95f},
                              {0, 0.12f, 3.58f, 0.75f, 0.65f, 1.08f}, {0, 0.4f, 3.72f, 0.3f, 0.95f, 1.08f},
                              {0, 0.9f, 3.76f, 0.05f, 1.0f, 1.0f}};
  Mesh mesh;
  std::vector<std::vector<Vertex>> rows;
  for (const Ring& r : profile) {
    rows.emplace_back();
    auto add = [&](Vec2 p, Vec2 n) {
      p -= n * r.inset;
      rows.back().push_back(
          {at(p, r.y), glm::normalize(at(n * r.out, r.up)), {p + n * (3.7f - r.y), r.shade}});
    };
    auto corner = [&](Vec2 c, Vec2 from, Vec2 to) {
      const Vec2 centre = c - (from + to) * 1.6f / (1 + glm::dot(from, to));
      for (int i = 0; i <= 6; ++i) {
        const Vec2 n = glm::normalize(glm::mix(from, to, i / 6.0f));
        add(centre + n * 1.6f, n);
      }
    };
    add(back0, jaw0);
    corner(glm::mix(nose0, back0, r.fall / depth), jaw0, nose);
    corner(glm::mix(nose1, back1, r.fall / depth), nose, jaw1);
    add(back1, jaw1);
  }
  mesh.addStrips(rows);
  const Vec2 lid = (back0 + back1) * 0.5f;
  for (Vertex& v : rows.back()) v.normal = glm::normalize(Vec3(0, 1, 0) + 0.08f * v.normal);
  mesh.addFan({at(lid, kRail - 0.04f), {0, 1, 0}, {lid, 0.8f}}, rows.back());
  return mesh;
}

// A quarter of the wooden frame: rows from the inner edge to the outer edge, and down the side.
Mesh woodFrame() {
  // `n`: points away from the table. `side`: the row is on a long side of the table.
  auto row = [](Vec2 in, Vec2 out, Vec2 n, bool side) {
    std::vector<Vertex> r;
    auto add = [&](Vec2 p, float y, Vec3 normal, float shade) {
      const float across = (side ? p.x : p.y) + (kRail - y);
      r.push_back({at(p, y), glm::normalize(normal), {side ? p.y : p.x, across, shade}});
    };
    const Vec2 d = glm::normalize(out - in);
    add(in, kRail - 0.1f, {0, 1, 0}, 0.5f);  // a dark seam next to the cushion
    add(in + d * 0.25f, kRail, {0, 1, 0}, 0.75f);
    add(in + d * 1.5f, kRail, {0, 1, 0}, 1);
    add(out - n * 1.8f, kRail, {0, 1, 0}, 1);
    for (int i = 1; i <= 4; ++i) {
      const float a = i * kPi / 8;
      add(out - n * 1.8f * (1 - std::sin(a)), kRail - 1.8f * (1 - std::cos(a)),
          at(n * std::sin(a), std::cos(a)), 1);
    }
    add(out, 0, at(n, 0), 1);
    add(out, -14, at(n, 0), 0.45f);
    return r;
  };
  std::vector<std::vector<Vertex>> side, end;
  for (float a = 0; a <= 78; a += 13) {
    const Vec2 p = kMiddle + kMiddleRadius * polar(a);
    side.push_back(row(p, {68, p.y}, {1, 0}, true));
  }
  side.push_back(row({54.79f, 4.5f}, {68, 4.5f}, {1, 0}, true));
  for (float a = -75; a < 0; a += 15) {
    const Vec2 p = kCorner + kCornerRadius * polar(a);
    side.push_back(row(p, {68, p.y}, {1, 0}, true));
  }
  for (int i = 0; i <= 12; ++i) {  // around the corner; side and end meet in its middle
    const float t = i / 12.0f;
    const Vec2 n = t < 0.3f ? Vec2(1, 0) : t > 0.7f ? Vec2(0, 1) : polar((t - 0.3f) / 0.4f * 90);
    Vec2 out = Vec2(62, 111) + 6.0f * n;
    if (t < 0.3f) out.y = glm::mix(kCorner.y, 111.0f, t / 0.3f);
    if (t > 0.7f) out.x = glm::mix(62.0f, kCorner.x, (t - 0.7f) / 0.3f);
    const Vec2 in = kCorner + kCornerRadius * polar(t * 90);
    if (i <= 6) side.push_back(row(in, out, n, true));
    if (i >= 6) end.push_back(row(in, out, n, false));
  }
  for (float a = 105; a <= 165; a += 15) {
    const Vec2 p = kCorner + kCornerRadius * polar(a);
    end.push_back(row(p, {p.x, 117}, {0, 1}, false));
  }
  end.push_back(row({0, 104.11f}, {0, 117}, {0, 1}, false));
  Mesh mesh, ends;
  mesh.addStrips(side);
  mesh.mirror(true, true, true);
  ends.addStrips(end);
  ends.mirror(true, true);
  mesh.append(ends);

  Mesh leg;  // four flat sides, thinner toward the floor
  for (int i = 0; i < 4; ++i) {
    const Vec2 n = polar(i * 90.0f), t(-n.y, n.x);
    auto edge = [&](float side) {
      const Vec2 c = n + t * side;
      return std::vector<Vertex>{{at(Vec2(52, 96) + c * 8.0f, -12), at(n, 0), {0, side * 8, 0.5f}},
                                 {at(Vec2(52, 96) + c * 5.0f, -80), at(n, 0), {68, side * 8, 0.2f}}};
    };
    leg.addStrips({edge(-1), edge(1)});
  }
  leg.mirror(true, true);
  mesh.append(leg);
  return mesh;
}

// A rounded metal band behind one pocket, from one angle to another (degrees).
void addRim(Mesh& mesh, Vec2 centre, float radius, float from, float to) {
  std::vector<std::vector<Vertex>> rows;
  for (int i = 0; i <= 28; ++i) {
    const Vec2 n = polar(glm::mix(from, to, i / 28.0f));
    rows.emplace_back();
    rows.back().push_back({at(centre + n * (radius - 0.35f), kRail - 1.0f), at(-n, 0), {n, 0.15f}});
    for (int k = 0; k <= 6; ++k) {
      const Vec2 c = polar(180 - k * 30.0f);  // half an ellipse from inside to outside
      const Vec2 p = centre + n * (radius + 0.65f + 0.75f * c.x);
      rows.back().push_back(
          {at(p, kRail + 0.45f * c.y), glm::normalize(at(n * c.x * 0.6f, c.y + 0.3f)), {n, k ? 1.0f : 0.4f}});
    }
  }
  mesh.addStrips(rows);
}

// The hole under one pocket, darker with depth. `from`, `to`: the angles between which it reaches up to the
// rail.
void addWell(Mesh& mesh, Vec2 centre, float radius, float from, float to) {
  std::vector<std::vector<Vertex>> rows;
  for (int i = 0; i <= 30; ++i) {
    const float angle = i * 12.0f;
    const bool isAtRail = std::fmod(angle - from + 720, 360.0f) <= to - from;  // otherwise it is at the cloth
    const Vec2 n = polar(angle);
    rows.emplace_back();
    for (int k = 0; k <= 4; ++k) {
      const float y = glm::mix(isAtRail ? kRail - 0.3f : -0.6f, -9.0f, k / 4.0f);
      const float shade = 1.1f * std::exp((y - kRail) * 0.26f);
      const float r =
          (radius - (isAtRail ? 0 : 0.8f)) * (1 - 0.10f * k);  // narrower below: visible from above
      rows.back().push_back({at(centre + n * r, y), at(-n, 0.8f), {glm::radians(angle) * radius, y, shade}});
    }
    rows.back().push_back({at(centre, -9), {0, 1, 0}, {0, 0, 0}});
  }
  mesh.addStrips(rows);
}
}  // namespace

Mesh clothMesh() {
  Mesh mesh = clothBed();
  const auto& [sideJaw, endJaw] = TableShape::kCorner.jaws;
  const auto& middleJaw = TableShape::kMiddle.jaws[0];
  const Vec2 mirrored{-1, 1};
  Mesh side = cushion(middleJaw.back, middleJaw.nose, sideJaw.nose, sideJaw.back);
  Mesh end = cushion(endJaw.back * mirrored, endJaw.nose * mirrored, endJaw.nose, endJaw.back);
  side.mirror(true, true);
  end.mirror(false, true);
  mesh.append(side);
  mesh.append(end);
  return mesh;
}

Mesh woodMesh() { return woodFrame(); }

namespace {
/// Returns a mesh with the same piece at all six pockets.
template <class Add>
Mesh atPockets(Add add) {
  Mesh all;
  for (int i = 0; i < 6; ++i) {
    const int sx = i % 2 ? -1 : 1, sz = i / 2 - 1;
    Mesh piece;
    add(piece, sz != 0);
    for (Vertex& v : piece.vertices) {
      const Vec3 s(sx, 1, sz < 0 ? -1 : 1);
      v.position *= s;
      v.normal *= s;
    }
    all.append(piece);
  }
  return all;
}
}  // namespace

Mesh rimMesh() {
  return atPockets([](Mesh& mesh, bool corner) {
    if (corner)
      addRim(mesh, kCorner, kCornerRadius, -75, 165);
    else
      addRim(mesh, kMiddle, kMiddleRadius, -78, 78);
  });
}

Mesh wellMesh() {
  return atPockets([](Mesh& mesh, bool corner) {
    if (corner)
      addWell(mesh, kCorner, kCornerRadius, -87, 177);
    else
      addWell(mesh, kMiddle, kMiddleRadius, -90, 90);
  });
}

Mesh quadMesh() {
  Mesh mesh;
  mesh.addStrips(
      {{{{-1, 0, -1}, {}, {}}, {{1, 0, -1}, {}, {}}}, {{{-1, 0, 1}, {}, {}}, {{1, 0, 1}, {}, {}}}});
  return mesh;
}

Mesh ballMesh(int parts) {
  const float t = (1 + std::sqrt(5.0f)) / 2;
  const Vec3 corners[] = {{-1, t, 0},  {1, t, 0},  {-1, -t, 0}, {1, -t, 0}, {0, -1, t},  {0, 1, t},
                          {0, -1, -t}, {0, 1, -t}, {t, 0, -1},  {t, 0, 1},  {-t, 0, -1}, {-t, 0, 1}};
  constexpr int faces[][3] = {{0, 11, 5}, {0, 5, 1},  {0, 1, 7},   {0, 7, 10}, {0, 10, 11},
                              {1, 5, 9},  {5, 11, 4}, {11, 10, 2}, {10, 7, 6}, {7, 1, 8},
                              {3, 9, 4},  {3, 4, 2},  {3, 2, 6},   {3, 6, 8},  {3, 8, 9},
                              {4, 9, 5},  {2, 4, 11}, {6, 2, 10},  {8, 6, 7},  {9, 8, 1}};
  Mesh mesh;
  for (const auto& f : faces)
    for (int r = 0, above = 0; r <= parts; ++r) {  // rows of 1, 2, 3... points
      const int row = int(mesh.vertices.size());
      for (int k = 0; k <= r; ++k) {
        const Vec3 p = glm::normalize(corners[f[0]] * float(parts - r) + corners[f[1]] * float(r - k) +
                                      corners[f[2]] * float(k));
        mesh.vertices.push_back({p, p, {}});
        if (k < r)
          for (int i : {above + k, row + k, row + k + 1}) mesh.indices.push_back(uint16_t(i));
        if (k > 0 && k < r)
          for (int i : {above + k - 1, row + k, above + k}) mesh.indices.push_back(uint16_t(i));
      }
      above = row;
    }
  return mesh;
}
