#pragma once
#include <gtest/gtest.h>

#include <cstdlib>

#include "engine/draw/Renderer.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Widget.h"

/// Draws off screen. One pixel is one design unit. To save each drawn frame, set the environment variable
/// PICTURES to a folder.
class DrawingStage : public testing::Test {
 protected:
  static constexpr int kWidth = 800, kHeight = 480;

  void SetUp() override {
    WindowOptions options;
    options.width = kWidth;
    options.height = kHeight;
    options.headless = true;
    options.samples = 0;
    if (!renderer()) setRenderer(makeRenderer(options));
    if (!renderer()) GTEST_SKIP() << "this machine has no OpenGL ES 3.0";
    renderer()->resize(kWidth, kHeight);
  }
  void TearDown() override { scenes().clear(); }

  /// Creates an interface on one layer, and a camera that draws only this layer.
  Node& interface(const char* layer, int order = 0) {
    Node& root = Node::create(layer);
    root.add<UIRoot>();
    root.add<Panel>();
    root.setLayer(layerNumber(layer));
    Camera& camera = Node::create("Camera").add<Camera>();
    camera.node().setPosition({0, 0, -10});
    camera.orthographic = true;
    camera.order = order;
    camera.layers = {layer};
    return root;
  }

  /// Adds a widget with its middle at `at`.
  template <class T = Sprite>
  T& put(Node& parent, Vec2 at, Vec2 size, int depth = 0) {
    Node& node = Node::create("widget", &parent);
    node.setPosition({at.x, at.y, 0});
    T& widget = node.add<T>();
    widget.size = size;
    widget.depth = depth;
    return widget;
  }
  Sprite& put(Node& parent, const char* sprite, Vec2 at, Vec2 size, int depth = 0) {
    Sprite& widget = put<Sprite>(parent, at, size, depth);
    widget.spriteName = sprite;
    return widget;
  }

  /// Draws a frame, whose colours `at` then returns. `name`: of the frame's file in the folder PICTURES.
  void draw(const char* name) {
    renderer()->drawFrame();
    pixels_ = renderer()->readPixels();
    if (const char* folder = std::getenv("PICTURES"))
      writePng(pixels_, std::string(folder) + "/" + name + ".png");
  }
  /// Returns the colour of the last `draw` at a position, as red, green and blue from 0 to 255. The position
  /// is in design units, relative to the middle of the screen.
  glm::ivec3 at(float x, float y) const {
    const size_t i = (size_t(y + kHeight / 2) * kWidth + size_t(x + kWidth / 2)) * 4;
    return {pixels_.rgba[i], pixels_.rgba[i + 1], pixels_.rgba[i + 2]};
  }
  Pixels pixels_;
};
