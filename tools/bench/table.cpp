// Measures the time for a frame with the pool table, in the views of a match and behind the menu.
//   ninja table_bench && ./table_bench [FOLDER]
// With a folder, it saves an antialiased image of each view there instead.
#include <epoxy/gl.h>
#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <functional>
#include <glm/geometric.hpp>
#include <random>

#include "engine/scene/Scenes.h"
#include "match/table/TableView.h"
#include "support/Allocations.h"

namespace {
constexpr float kRadius = TableView::kBallRadius, kHeight = TableView::kBallHeight;

double milliseconds() {
  return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now().time_since_epoch())
      .count();
}

struct Studio {
  TableView& table;
  Camera& camera;

  // Gives the places to the balls in order, starting with the white ball, which is number 0.
  void put(std::initializer_list<Vec2> places) {
    int i = 0;
    for (const Vec2 place : places) put(i++, place);
  }
  // Places are given on the plane of the table, so the second coordinate becomes z.
  void put(int ball, Vec2 place) {
    table.balls[size_t(ball)].shown = true;
    table.balls[size_t(ball)].position = {place.x, kHeight, place.y};
  }
  void spread() {
    put({{-12, -52},
         {20, 8},
         {-31, 61},
         {33, -22},
         {-38, -12},
         {9, 74},
         {41, 88},
         {-6, 33},
         {2, 52},
         {-22, 14},
         {36, 44},
         {-44, 30},
         {15, -30},
         {-20, 88},
         {27, 66},
         {-35, -78}});
  }
  // Four normally distributed numbers, normalized, give a rotation without a preferred direction.
  // The fixed seed repeats the same rotations in each run.
  void rotateBalls(unsigned seed) {
    std::mt19937 random(seed);
    std::normal_distribution<float> any;
    for (auto& ball : table.balls)
      ball.rotation = glm::normalize(Quat(any(random), any(random), any(random), any(random)));
  }
  /// Aims the cue so that the white ball hits `ball`, and `ball` leaves toward `target`. `reach`: distance
  /// from the hit to the end of the white ball's line. Returns the yaw of the aim.
  float aim(int ball, Vec2 target, float reach, float tilt) {
    // Reads the balls' positions, so they must be placed before the call.
    const Vec3 white = table.balls[0].position, other = table.balls[size_t(ball)].position;
    const Vec2 from{white.x, white.z}, object{other.x, other.z};
    // At the hit the centres are two radii apart, so the white ball's centre lies that far behind
    // the object ball, seen from the target. The aim runs from the white ball to this point, not
    // to the object ball.
    const Vec2 out = glm::normalize(target - object), meet = object - out * (2 * kRadius),
               along = glm::normalize(meet - from);
    // Takes from the aim the part across the object ball's path, since the white ball leaves at a
    // right angle to it. With along = (0.6, 0.8) and out = (0, 1), (0.6, 0) remains, which becomes
    // (1, 0). In a straight shot nothing remains, and the small addend prevents normalizing a zero
    // vector.
    const Vec2 aside = glm::normalize(along - out * glm::dot(along, out) + 1e-5f);
    // Lets the lines begin and end a little outside the balls, at 1.2 radii from their centres.
    const float gap = 1.2f * kRadius;
    table.ghost = {true, meet};
    table.aimLine = {true, from + along * gap, meet - along * gap};
    table.objectLine = {true, object + out * gap, target};
    table.cueBallLine = {true, meet + aside * gap, meet + aside * reach};
    // With x as the first argument, yaw 0 points along z and 90 along x.
    const float yaw = glm::degrees(std::atan2(along.x, along.y));
    table.cue.shown = true;
    table.cue.pointAt(white, yaw, tilt, 7);
    return yaw;
  }
  void orbit(Vec3 target, float yaw, float pitch, float distance) {
    camera.orthographic = false;
    camera.fieldOfView = 60;
    camera.nearPlane = 1;
    camera.farPlane = 1500;
    // The rotation must be set first, because the next line moves the camera back along its new
    // forward direction. The target thus stays in the middle of the view.
    camera.node().setEuler({pitch, yaw, 0});
    camera.node().setPosition(target - camera.node().forward() * distance);
  }
  void above() {
    camera.orthographic = true;
    camera.halfHeight = 76.5f;
    camera.nearPlane = 1;
    camera.farPlane = 300;
    camera.node().setPosition({0, 150, 0});
    camera.node().setEuler({90, -90, 0});
  }
};

// Row 0 has one ball and row 4 has five, and i runs on across the rows through the 15 entries.
// Ball 8 has index 4, which is the middle of row 2, at x = -0.05 and z = 60.41.
void rack(Studio& s) {
  constexpr int kOrder[] = {1, 9, 2, 10, 8, 3, 11, 7, 14, 4, 5, 13, 15, 6, 12};
  for (int row = 0, i = 0; row < 5; ++row)
    for (int k = 0; k <= row; ++k, ++i)
      s.put(kOrder[i], {(float(k) - float(row) * 0.5f) * 5.75f - 0.05f, 50.45f + float(row) * 4.98f});
}

// The views in the order in which main goes through them. The name labels the printed line and
// becomes the file name of the picture. An arrangement must place the balls before it calls aim.
const std::pair<const char*, std::function<void(Studio&)>> kScenes[] = {
    {"top",
     [](Studio& s) {
       s.spread();
       s.above();
       s.aim(1, {51, 1}, 22, 0);
       s.table.cue.position.y += 5;
       for (size_t i = 1; i < 8; ++i) s.table.balls[i].glow = 0.25f;
     }},
    {"low",
     [](Studio& s) {
       s.spread();
       s.rotateBalls(4);
       s.put(0, {-4, -62});
       // aim runs first, as an argument, and its yaw turns the camera, so that the view looks
       // along the shot.
       s.orbit({-4, kHeight, -62}, s.aim(1, {51, 1}, 30, 4), 18, 40);
     }},
    {"high",
     [](Studio& s) {
       rack(s);
       s.put(0, {-7, -70.5f});
       s.orbit({0, kHeight, -23.3f}, 0, 50, 134);
       s.aim(1, {6, 99}, 20, 4);
     }},
    {"break",
     [](Studio& s) {
       s.put({{12.3f, 34.1f},
              {-3.5f, 42.3f},
              {8.4f, 49.5f},
              {10.7f, 55.1f},
              {17.9f, 58.3f},
              {-38.2f, 79.9f},
              {10.7f, 90.8f},
              {-6, 67.5f},
              {1.8f, 60.3f},
              {-15.2f, 44.7f},
              {-15.1f, 52.6f},
              {-18.2f, 59.6f},
              {33.3f, 86.5f},
              {-7.2f, 85.3f},
              {5.6f, 69.1f},
              {2.8f, 91.1f}});
       s.rotateBalls(9);
       s.orbit({1, kHeight, 58}, -24, 25, 60);
     }},
    {"menu",
     [](Studio& s) {
       rack(s);
       s.put(0, {0, -70.5f});
       s.orbit({0, 20, 0}, 12, 13, 142);
     }},
    {"call",
     [](Studio& s) {
       s.spread();
       s.above();
       s.table.style = 2;
       s.table.breakArea.a = 1;
       for (size_t i = 0; i < 6; ++i) s.table.marks[i] = {true, i == 1, 1};
     }},
    {"call3d",
     [](Studio& s) {
       s.spread();
       s.orbit({0, kHeight, 20}, 20, 30, 110);
       s.table.style = 3;
       s.table.breakArea.a = 1;
       for (size_t i = 0; i < 6; ++i) s.table.marks[i] = {true, i == 1, 1};
     }},
};
}  // namespace

int main(int argc, char** argv) {
  const bool pictures = argc > 1;
  WindowOptions options;
  options.headless = true;
  options.samples = 0;
  // Pictures are larger and use four samples per pixel, while the measurements run without
  // antialiasing.
  if (pictures) options.width = 1600, options.height = 960, options.samples = 4;
  setRenderer(makeRenderer(options));
  if (!renderer()) return 1;
  for (const auto& [name, arrange] : kScenes) {
    Camera& camera = Node::create("Camera").add<Camera>();
    // Starts before the table is created, so that the time of the first frames includes building
    // the view.
    const double start = milliseconds();
    Studio studio{Node::create("Table").add<TableView>(), camera};
    arrange(studio);
    const auto frame = [] {
      const double before = milliseconds();
      renderer()->drawFrame();
      glFinish();
      return milliseconds() - before;
    };
    // These frames take the one-time costs, so that the measurements below start from a settled
    // state.
    for (int i = 0; i < 3; ++i) frame();
    const double first = milliseconds() - start;
    if (pictures) {
      writePng(renderer()->readPixels(), fmt::format("{}/{}.png", argv[1], name));
    } else {
      fmt::print("{:<8} first frames after {:4.0f} ms", name, first);
      for (const bool moving : {false, true}) {
        // Allocated before the counter is read, so that the list itself is not counted.
        std::vector<double> times(40);
        const size_t before = allocations;
        for (double& time : times) {
          // Shifts the camera a little before the clock starts, so that the frame is drawn from a
          // new place but the shift is not timed.
          if (moving) camera.node().setPosition(camera.node().position() + Vec3(0.1f, 0, 0));
          time = frame();
        }
        const size_t made = allocations - before;
        std::sort(times.begin(), times.end());
        // The allocations are the total of the 40 frames, and times[20] is their median after
        // sorting.
        fmt::print("; {} {:5.1f} ms at best, {:5.1f} ms usually, {} allocations", moving ? "moving" : "still",
                   times.front(), times[20], made);
      }
      fmt::print("\n");
    }
    // Removes this view's camera and table, so that the next one starts with an empty scene.
    scenes().clear();
  }
  setRenderer(nullptr);
}
