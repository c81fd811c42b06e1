#pragma once
#include <gtest/gtest.h>

#include <cstdlib>

#include "engine/draw/Renderer.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Widget.h"

/// Draws off screen, 800 × 480: one pixel is one design unit. Set PICTURES to a folder to save each drawn
/// frame there.
class DrawingStage : public testing::Test {
 protected:
  void SetUp() override {
    WindowOptions options;
    options.width = 800;
    options.height = 480;
    options.headless = true;
    options.samples = 0;
    if (!renderer()) setRenderer(makeRenderer(options));
    if (!renderer()) GTEST_SKIP() << "this machine has no OpenGL ES 3.0";
    renderer()->resize(800, 480);
  }
  void TearDown() override { scenes().clear(); }

  /// Creates an interface on one layer, and a camera that draws only this layer.
  Node& interface(const char* layer, int order = 0) {
    Node& root = Node::create(layer);
    root.add<UIRoot>();
    root.add<Panel>();
    root.setLayer(layerNumber(layer));
    Node& eye = Node::create("Camera");
    eye.setPosition({0, 0, -10});
    Camera& camera = eye.add<Camera>();
    camera.orthographic = true;
    camera.order = order;
    camera.layers = {layer};
    return root;
  }

  /// Adds a widget with its middle at `at`.
  template <class T = Sprite>
  T& put(Node& parent, Vec2 at, Vec2 size, int depth = 0) {
    Node& node = Node::create("piece", &parent);
    node.setPosition({at.x, at.y, 0});
    T& widget = node.add<T>();
    widget.size = size;
    widget.depth = depth;
    return widget;
  }
  Sprite& put(Node& parent, const char* sprite, Vec2 at, Vec2 size, int depth = 0) {
    Sprite& piece = put<Sprite>(parent, at, size, depth);
    piece.spriteName = sprite;
    return piece;
  }

  void draw(const char* name) {
    renderer()->drawFrame();
    picture_ = renderer()->readPixels();
    if (const char* folder = std::getenv("PICTURES"))
      writePng(picture_, std::string(folder) + "/" + name + ".png");
  }
  /// Returns the colour at a position in design units, 0 to 255.
  glm::ivec3 at(float x, float y) const {
    const size_t i = (size_t(y + 240) * 800 + size_t(x + 400)) * 4;
    return {picture_.rgba[i], picture_.rgba[i + 1], picture_.rgba[i + 2]};
  }
  Pixels picture_;
};
