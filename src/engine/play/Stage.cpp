/*
 * Sets up layouts without a player and drives them through the same touch input and loop that the
 * game uses. The scenes, tweens, touch state and random numbers are global, so a stage clears them
 * when it begins, and all but the random numbers when it ends. Two stages must therefore not be
 * alive at once. Presses go down, run steps and go up, with `canTouch` checked first.
 */
#include "engine/play/Stage.h"

#include <cmath>

#include "engine/base/Loop.h"
#include "engine/base/Random.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Renderer.h"
#include "engine/input/Touch.h"
#include "engine/play/Shown.h"
#include "engine/scene/Scenes.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Panel.h"
#include "engine/ui/UiTypes.h"

namespace {
/// Creates a camera and an empty panel. Returns the panel.
Node& emptyStage() {
  Node& stage = Node::create("stage");
  Node& cameraNode = Node::create("camera", &stage);
  cameraNode.setZ(-100);
  Camera& camera = cameraNode.add<Camera>();
  camera.orthographic = true;
  camera.layers = {"Default", "UI", "MUI", "Slot3DUI"};
  Node& root = Node::create("root", &stage);
  root.add<UIRoot>();
  root.add<Panel>();
  return root;
}
}  // namespace

Node* showLayout(std::string_view path, bool withSamples) {
  Node* root = withSamples ? instantiateSample(path) : instantiate(path);
  if (!root) return nullptr;
  // The result is still the layout's own root, now below the new panel.
  if (!root->below<Camera>()) root->setParent(&emptyStage());
  return root;
}

Stage::Stage() {
  randomNumbers().seed(1);  // every test gets the same random numbers
  // The types outlive a stage, so only the first one registers them.
  if (!types().find("Label")) addEngineTypes();
  scenes().clear();
  clearTweens();
  touch().reset();
}
Stage::~Stage() {
  scenes().clear();
  clearTweens();
  touch().reset();
}

Node* Stage::load(std::string_view layoutText) { return instantiateText(layoutText, &emptyStage()); }
Node* Stage::show(std::string_view path) { return showLayout(path, /*withSamples=*/true); }

void Stage::steps(int count) {
  for (int i = 0; i < count; ++i) loop().step();
}
// Rounds to the nearest step: less than half a step runs none.
void Stage::seconds(float seconds) { steps(int(std::lround(seconds / Clock::kStep))); }

Node* Stage::find(std::string_view path) { return findShown(path); }

bool Stage::tap(std::string_view path) {
  Node* node = find(path);
  if (!node || !canTouch(*node)) return false;
  // The point is taken once, so the finger goes up where it went down even if the node moves
  // meanwhile.
  const Vec2 at = Touch::pixelOf(*widgetOf(*node));
  touch().fingerDown(at);
  steps(2);
  touch().fingerUp(at);
  steps();
  return true;
}

bool Stage::drag(std::string_view path, Vec2 distance, float seconds) {
  Node* node = find(path);
  if (!node || !canTouch(*node)) return false;
  const Vec2 from = Touch::pixelOf(*widgetOf(*node)), to = from + distance * pixelsPerUnit();
  touch().fingerDown(from);
  steps();
  // Even a drag of 0 seconds needs one move to reach its end.
  const int count = std::max(1, int(std::lround(seconds / Clock::kStep)));
  for (int i = 1; i <= count; ++i) {
    // Computed from the start each time, so rounding errors don't add up. With a count of 4, the
    // second move is halfway.
    touch().fingerMove(from + (to - from) * (float(i) / float(count)));
    steps();
  }
  touch().fingerUp(to);
  steps();
  return true;
}

std::string Stage::text(std::string_view path) {
  const Node* node = find(path);
  return node ? textOf(*node) : "";
}
