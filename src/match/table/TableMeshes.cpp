#include "match/table/TableMeshes.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>

#include "match/table/TableShape.h"
#include "match/table/TableView.h"

namespace {
using Vertex = Mesh::Vertex;  // {position, normal, {position in the texture, baked light}}

constexpr float kPi = 3.14159265f;
// Lengths of the table are in cm.
constexpr float kCloth = TableView::kClothHeight, kRail = TableView::kRailHeight;
constexpr Vec2 kCorner = TableShape::kCorner.pocket, kMiddle = TableShape::kMiddle.pocket;
constexpr float kCornerRadius = 6.0f, kMiddleRadius = 4.47f;  // of the pockets

// The wooden frame.
constexpr Vec2 kFrame{68, 117};     // its outer edges
constexpr float kFrameCorner = 6;   // radius of its corners, seen from above
constexpr float kFrameEdge = 1.8f;  // radius of its upper edge
constexpr float kLegTop = -12, kFloor = -80;

Vec2 polar(float degrees) { return {std::cos(glm::radians(degrees)), std::sin(glm::radians(degrees))}; }
/// Returns a point or a direction from its x, z and y.
Vec3 at(Vec2 xz, float y) { return {xz.x, y, xz.y}; }

// The bed. Each quarter is a fan around the middle of the table. Its edge is under the cushions, and bends
// down into the pockets.
Mesh clothBed() {
  struct Edge {
    Vec2 p, down;  // `down`: direction into the pocket; 0: under a cushion
  };
  std::vector<Edge> edge;
  for (float a = 180; a >= 102; a -= 6) edge.push_back({kMiddle + kMiddleRadius * polar(a), -polar(a)});
  edge.push_back({{54.8f, 4.6f}, {}});  // both ends of the cushion on the long side
  edge.push_back({{54.8f, 96.7f}, {}});
  for (float a = 285; a >= 165; a -= 6) edge.push_back({kCorner + kCornerRadius * polar(a), -polar(a)});
  edge.push_back({{47.2f, 104.2f}, {}});  // the cushion on the short side, up to its middle
  edge.push_back({{0, 104.2f}, {}});

  Mesh mesh;
  constexpr float kLipRadius = 0.8f;
  std::vector<std::vector<Vertex>> lip(5);  // a quarter circle, from level to vertical
  std::vector<Vertex> flat;
  for (const Edge& e : edge) {
    flat.push_back({at(e.p, kCloth), {0, 1, 0}, {e.p, 1}});
    for (int i = 0; i < 5; ++i) {
      const float a = i * kPi / 8;
      const Vec2 p = e.p + e.down * kLipRadius * std::sin(a);
      lip[i].push_back({at(p, kCloth - kLipRadius * (1 - std::cos(a))),
                        // 0.01, because under a cushion the normal would have the length 0
                        glm::normalize(at(e.down * std::sin(a), std::cos(a) + 0.01f)),
                        {e.p + e.down * a * kLipRadius, 1 - 0.17f * i}});
    }
  }
  mesh.addFan({{0, kCloth, 0}, {0, 1, 0}, {0, 0, 1}}, flat);
  mesh.addStrips(lip);
  mesh.mirror(/*x=*/true, /*z=*/true);
  return mesh;
}

// A cushion: a profile that follows the first jaw, the nose and the second jaw, with rounded corners and a
// lid. Below the edge, the nose slopes back, but the jaws are vertical. `back0`, `nose0`: the ends of the
// first jaw, `nose1`, `back1`: of the second jaw.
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
    float shade;    ///< 1: not shaded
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
      // The cloth's texture continues down the side from the upper edge, which is about 3.7 high.
      rows.back().push_back(
          {at(p, r.y), glm::normalize(at(n * r.out, r.up)), {p + n * (3.7f - r.y), r.shade}});
    };
    // A rounded corner at `c`, between two sides with the normals `from` and `to`.
    auto corner = [&](Vec2 c, Vec2 from, Vec2 to) {
      constexpr float kRadius = 1.6f;
      const Vec2 centre = c - (from + to) * kRadius / (1 + glm::dot(from, to));
      for (int i = 0; i <= 6; ++i) {
        const Vec2 n = glm::normalize(glm::mix(from, to, i / 6.0f));
        add(centre + n * kRadius, n);
      }
    };
    add(back0, jaw0);
    corner(glm::mix(nose0, back0, r.fall / depth), jaw0, nose);
    corner(glm::mix(nose1, back1, r.fall / depth), nose, jaw1);
    add(back1, jaw1);
  }
  mesh.addStrips(rows);
  // The lid has the points of the last row again, but with normals that point up.
  const Vec2 lid = (back0 + back1) * 0.5f;
  for (Vertex& v : rows.back()) v.normal = glm::normalize(Vec3(0, 1, 0) + 0.08f * v.normal);
  mesh.addFan({at(lid, kRail - 0.04f), {0, 1, 0}, {lid, 0.8f}}, rows.back());
  return mesh;
}

// The wooden frame and the legs. A quarter of the frame consists of rows from the inner edge to the outer
// edge, and down the side.
Mesh woodFrame() {
  // A row from the inner edge `in` to the outer edge `out`. `n`: normal of the outer edge. `isLongSide`: the
  // row is on a long side of the table, where the grain runs along z.
  auto row = [](Vec2 in, Vec2 out, Vec2 n, bool isLongSide) {
    std::vector<Vertex> r;
    auto add = [&](Vec2 p, float y, Vec3 normal, float shade) {
      const float across = (isLongSide ? p.x : p.y) + (kRail - y);
      r.push_back({at(p, y), glm::normalize(normal), {isLongSide ? p.y : p.x, across, shade}});
    };
    const Vec2 d = glm::normalize(out - in);
    add(in, kRail - 0.1f, {0, 1, 0}, 0.5f);  // a dark seam next to the cushion
    add(in + d * 0.25f, kRail, {0, 1, 0}, 0.75f);
    add(in + d * 1.5f, kRail, {0, 1, 0}, 1);
    add(out - n * kFrameEdge, kRail, {0, 1, 0}, 1);
    for (int i = 1; i <= 4; ++i) {
      const float a = i * kPi / 8;
      add(out - n * kFrameEdge * (1 - std::sin(a)), kRail - kFrameEdge * (1 - std::cos(a)),
          at(n * std::sin(a), std::cos(a)), 1);
    }
    add(out, 0, at(n, 0), 1);
    add(out, -14, at(n, 0), 0.45f);  // the lower edge
    return r;
  };
  std::vector<std::vector<Vertex>> side, end;
  const auto addToSide = [&](Vec2 in) {
    side.push_back(row(in, {kFrame.x, in.y}, {1, 0}, /*isLongSide=*/true));
  };
  const auto addToEnd = [&](Vec2 in) {
    end.push_back(row(in, {in.x, kFrame.y}, {0, 1}, /*isLongSide=*/false));
  };
  for (float a = 0; a <= 78; a += 13) addToSide(kMiddle + kMiddleRadius * polar(a));
  addToSide({54.79f, 4.5f});  // where the cushion begins
  for (float a = -75; a < 0; a += 15) addToSide(kCorner + kCornerRadius * polar(a));
  // Around the corner. `side` and `end` meet in its middle. The outer edge is round where t is 0.3 to 0.7,
  // and straight before and after.
  for (int i = 0; i <= 12; ++i) {
    const float t = i / 12.0f;
    const Vec2 n = t < 0.3f ? Vec2(1, 0) : t > 0.7f ? Vec2(0, 1) : polar((t - 0.3f) / 0.4f * 90);
    const Vec2 centre = kFrame - kFrameCorner;
    Vec2 out = centre + kFrameCorner * n;
    if (t < 0.3f) out.y = glm::mix(kCorner.y, centre.y, t / 0.3f);
    if (t > 0.7f) out.x = glm::mix(centre.x, kCorner.x, (t - 0.7f) / 0.3f);
    const Vec2 in = kCorner + kCornerRadius * polar(t * 90);
    if (i <= 6) side.push_back(row(in, out, n, /*isLongSide=*/true));
    if (i >= 6) end.push_back(row(in, out, n, /*isLongSide=*/false));
  }
  for (float a = 105; a <= 165; a += 15) addToEnd(kCorner + kCornerRadius * polar(a));
  addToEnd({0, 104.11f});
  Mesh mesh, ends;
  mesh.addStrips(side);
  mesh.mirror(/*x=*/true, /*z=*/true, /*grainAlongZ=*/true);
  ends.addStrips(end);
  ends.mirror(/*x=*/true, /*z=*/true);
  mesh.append(ends);

  Mesh leg;  // four flat sides, thinner toward the floor
  for (int i = 0; i < 4; ++i) {
    const Vec2 n = polar(i * 90.0f), t(-n.y, n.x);
    auto edge = [&](float side) {
      const Vec2 c = n + t * side;
      constexpr Vec2 kMiddleOfLeg{52, 96};
      return std::vector<Vertex>{
          {at(kMiddleOfLeg + c * 8.0f, kLegTop), at(n, 0), {0, side * 8, 0.5f}},
          {at(kMiddleOfLeg + c * 5.0f, kFloor), at(n, 0), {kLegTop - kFloor, side * 8, 0.2f}}};
    };
    leg.addStrips({edge(-1), edge(1)});
  }
  leg.mirror(/*x=*/true, /*z=*/true);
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
      const float shade = k == 0 ? 0.4f : 1.0f;  // dark at the inner edge
      rows.back().push_back(
          {at(p, kRail + 0.45f * c.y), glm::normalize(at(n * c.x * 0.6f, c.y + 0.3f)), {n, shade}});
    }
  }
  mesh.addStrips(rows);
}

// The hole under one pocket, darker with depth. From the angle `from` to the angle `to` (degrees), it reaches
// up to the rail. On the other side, it ends below the cloth.
void addWell(Mesh& mesh, Vec2 centre, float radius, float from, float to) {
  constexpr float kBottom = -9;
  std::vector<std::vector<Vertex>> rows;
  for (int i = 0; i <= 30; ++i) {
    const float angle = i * 12.0f;
    const bool isAtRail = std::fmod(angle - from + 720, 360.0f) <= to - from;  // + 720: never negative
    const Vec2 n = polar(angle);
    rows.emplace_back();
    for (int k = 0; k <= 4; ++k) {
      const float y = glm::mix(isAtRail ? kRail - 0.3f : -0.6f, kBottom, k / 4.0f);
      const float shade = 1.1f * std::exp((y - kRail) * 0.26f);
      const float r =
          (radius - (isAtRail ? 0 : 0.8f)) * (1 - 0.10f * k);  // narrower below: visible from above
      rows.back().push_back({at(centre + n * r, y), at(-n, 0.8f), {glm::radians(angle) * radius, y, shade}});
    }
    rows.back().push_back({at(centre, kBottom), {0, 1, 0}, {0, 0, 0}});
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
  side.mirror(/*x=*/true, /*z=*/true);
  end.mirror(/*x=*/false, /*z=*/true);
  mesh.append(side);
  mesh.append(end);
  return mesh;
}

Mesh woodMesh() { return woodFrame(); }

namespace {
/// Returns a mesh with a piece at each pocket. `add`: builds the piece at a corner pocket or a middle pocket.
template <class Add>
Mesh atPockets(Add add) {
  Mesh all;
  for (int i = 0; i < 6; ++i) {
    const int signX = i % 2 ? -1 : 1, signZ = i / 2 - 1;  // signZ 0: a middle pocket
    Mesh piece;
    add(piece, /*corner=*/signZ != 0);
    for (Vertex& v : piece.vertices) {
      const Vec3 mirror(signX, 1, signZ < 0 ? -1 : 1);
      v.position *= mirror;
      v.normal *= mirror;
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
  const float t = (1 + std::sqrt(5.0f)) / 2;  // golden ratio: for the corners of an icosahedron
  const Vec3 corners[] = {{-1, t, 0},  {1, t, 0},  {-1, -t, 0}, {1, -t, 0}, {0, -1, t},  {0, 1, t},
                          {0, -1, -t}, {0, 1, -t}, {t, 0, -1},  {t, 0, 1},  {-t, 0, -1}, {-t, 0, 1}};
  constexpr int faces[][3] = {{0, 11, 5}, {0, 5, 1},  {0, 1, 7},   {0, 7, 10}, {0, 10, 11},
                              {1, 5, 9},  {5, 11, 4}, {11, 10, 2}, {10, 7, 6}, {7, 1, 8},
                              {3, 9, 4},  {3, 4, 2},  {3, 2, 6},   {3, 6, 8},  {3, 8, 9},
                              {4, 9, 5},  {2, 4, 11}, {6, 2, 10},  {8, 6, 7},  {9, 8, 1}};
  Mesh mesh;
  for (const auto& f : faces)
    // Rows of 1, 2, 3... points. `above` and `row`: the first vertex of the previous row and of this row.
    for (int r = 0, above = 0; r <= parts; ++r) {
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
