// Measures the time for a frame on this machine: a menu screen with 600 widgets and 80 labels, 1280 × 720,
// drawn off screen.
//   ninja bench && ./bench
// With PICTURE=FILE.png in the environment, it also saves an image of that screen.
#include <epoxy/gl.h>
#include <fmt/format.h>

#include <algorithm>
#include <chrono>

#include "engine/base/Loop.h"
#include "engine/draw/Atlas.h"
#include "engine/draw/Renderer.h"
#include "engine/scene/Resources.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Label.h"
#include "engine/ui/Painter.h"
#include "engine/ui/Panel.h"
#include "engine/ui/UiTypes.h"
#include "support/Allocations.h"

namespace {
double milliseconds() {
  return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now().time_since_epoch())
      .count();
}

// Creates a child node of the given parent and returns its new widget, so that the caller can set
// what is special to the type.
template <class T>
T& put(Node& parent, Vec2 at, Vec2 size, int depth) {
  Node& node = Node::create("piece", &parent);
  node.setPosition({at.x, at.y, 0});
  T& widget = node.add<T>();
  widget.size = size;
  widget.depth = depth;
  return widget;
}

/// Creates rows of icons, frames, buttons and captions over a full background, as on the fullest screens.
void makeMenu() {
  Node& root = Node::create("Menu");
  root.add<UIRoot>();
  root.add<Panel>();
  Node& eye = Node::create("Camera");
  eye.setPosition({0, 0, -10});
  Camera& camera = eye.add<Camera>();
  camera.orthographic = true;

  put<Sprite>(root, {0, 0}, {854, 480}, 0).setSprite("panel_well");
  constexpr const char* kPieces[] = {"row", "btn_yellow", "coin", "ball_11", "counter", "avatar_frame"};
  constexpr Vec2 kSizes[] = {{78, 44}, {70, 42}, {30, 30}, {28, 28}, {70, 34}, {40, 40}};
  for (int i = 0; i < 599; ++i) {
    const int kind = i % 6;
    // Stacks the six kinds in each cell of a grid with ten columns. For i = 67 the kind is 1 and
    // the cell is column 1, row 1, at x = -273, y = 172. With the background, this makes 600
    // widgets.
    put<Sprite>(root, {-390 + 78 * float(i / 6 % 10) + 39, 215 - 43 * float(i / 60)}, kSizes[kind], kind)
        .setSprite(kPieces[kind]);
  }
  for (int i = 0; i < 80; ++i) {
    // Depth 3 falls among the pieces' depths of 0 to 5, and 7 lies beyond them, so the captions do
    // not form one uniform layer.
    Label& label =
        put<Label>(root, {-390 + 78 * float(i % 10) + 39, 215 - 43 * float(i / 10)}, {70, 20}, i % 2 ? 3 : 7);
    label.outline = i % 3 ? 0.0f : 1.5f;
    label.setText(fmt::format("{},500", i + 10));
  }
}

template <class Work>
void measure(const char* what, Work&& work) {
  // Runs the work five times unmeasured, so that one-time costs such as filling caches do not
  // count.
  for (int i = 0; i < 5; ++i) work();
  std::vector<double> times;
  // Reserved before the counter is read, so that push_back adds no allocations of its own to the
  // result.
  times.reserve(60);
  const size_t oldAllocations = allocations;
  for (int i = 0; i < 60; ++i) {
    const double start = milliseconds();
    work();
    times.push_back(milliseconds() - start);
  }
  // Read before printing, because formatting may allocate too.
  const size_t newAllocations = allocations - oldAllocations;
  // After sorting, the first time is the best and the one at index 30 is the median, which a few
  // slow frames hardly change.
  std::sort(times.begin(), times.end());
  fmt::print("{:<28} {:6.2f} ms at best, {:6.2f} ms usually, {} allocations a frame\n", what, times.front(),
             times[times.size() / 2], double(newAllocations) / 60);
}
}  // namespace

int main() {
  WindowOptions options;
  options.headless = true;
  options.samples = 0;
  setRenderer(makeRenderer(options));
  if (!renderer()) return 1;
  atlases().add(findAtlas("kit"));

  const double start = milliseconds();
  makeMenu();
  fmt::print("{:<28} {:6.2f} ms\n", "building the menu", milliseconds() - start);
  measure("logic", [] { loop().step(); });
  measure("gather widgets", [] { painter().itemsDrawnBy(*scenes().first<Camera>()); });
  // glFinish waits until the GPU is done. Without it, the time would cover little more than
  // handing over the commands.
  measure("draw", [] {
    renderer()->drawFrame();
    glFinish();
  });
  addEngineTypes();
  const auto buildDemo = [] { return instantiate("demo/Widgets", nullptr, false); };
  size_t nodes = 0;
  // A lambda cannot name itself, so it receives itself as the first argument in order to recurse.
  const auto count = [&](auto& self, const Node& node) -> void {
    ++nodes;
    for (auto& child : node.children()) self(self, *child);
  };
  if (const Node* screen = buildDemo()) count(count, *screen);
  measure(fmt::format("building {} nodes", nodes).c_str(), buildDemo);
  if (const char* file = std::getenv("PICTURE")) writePng(renderer()->readPixels(), file);
  // Removes the menu and the demos built above, so that the last measurement shows the base cost
  // of a frame.
  scenes().clear();
  measure("empty frame", [] {
    renderer()->drawFrame();
    glFinish();
  });
  setRenderer(nullptr);
}
