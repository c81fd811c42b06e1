#include <epoxy/gl.h>

#include <filesystem>
#include <fstream>
#include <glm/vector_relational.hpp>

#include "engine/draw/DrawingStage.h"

namespace {
/// Adds a sprite of 12 × 12 pixels: a red frame 4 wide with white corners, green inside.
void addFrameArt() {
  const auto folder = std::filesystem::temp_directory_path() / "feltmoor_pictures";
  std::filesystem::create_directories(folder);
  Pixels art{12, 12, {}};
  for (int y = 0; y < 12; ++y)
    for (int x = 0; x < 12; ++x) {
      const bool side = x < 4 || x > 7, end = y < 4 || y > 7;
      const uint8_t r = side || end ? 255 : 0, g = side == end ? 255 : 0, b = side && end ? 255 : 0;
      for (uint8_t c : {r, g, b, uint8_t(255)}) art.rgba.push_back(c);
    }
  writePng(art, (folder / "proof.png").string());
  std::ofstream(folder / "proof.json")
      << R"({"pages": ["proof.png"], "sprites": {"frame": {"size": [12, 12], "at": [0, 0, 12, 12], "trim": [0, 0], "border": [4, 4, 4, 4]}}})";
  atlases().add(Atlas::load((folder / "proof.json").string()));
}

/// Fills the left half of the screen with a colour, like the 3D table between two interfaces.
class Flood : public SceneDrawer {
 public:
  void Draw(const Camera&) override {
    ++drawCount;
    glEnable(GL_SCISSOR_TEST);
    glScissor(0, 0, 400, 480);
    glClearColor(color.r, color.g, color.b, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    glDisable(GL_SCISSOR_TEST);
  }
  Color color;
  int drawCount = 0;
};
}  // namespace

class Pictures : public DrawingStage {
 protected:
  void SetUp() override {
    DrawingStage::SetUp();
    addFrameArt();
  }
  void TearDown() override {
    atlases().remove("proof");
    DrawingStage::TearDown();
  }
  struct Spot {
    const char* what;
    float x, y;
    glm::ivec3 color;
  };
  void expect(std::initializer_list<Spot> spots) {
    for (const Spot& spot : spots) {
      const glm::ivec3 seen = at(spot.x, spot.y), off = glm::abs(seen - spot.color);
      EXPECT_TRUE(off.x < 4 && off.y < 4 && off.z < 4)
          << spot.what << " is " << seen.x << " " << seen.y << " " << seen.z;
    }
  }
};

constexpr glm::ivec3 kGround{6, 8, 24}, kRed{255, 0, 0}, kGreen{0, 255, 0}, kWhite{255, 255, 255};

TEST_F(Pictures, SpritesAreStretchedTintedGreyedFilledAndFaded) {
  Node& ui = interface("MUI");
  put(ui, "frame", {-300, 0}, {100, 60});
  put(ui, "proof:frame", {-150, 0}, {100, 60}).color = {0, 0.5f, 0, 1};
  put(ui, "frame", {0, 0}, {100, 60}).setGrey(true);
  // A black tint makes the sprite grey, at any alpha.
  put(ui, "frame", {150, 0}, {100, 60}).color = {0, 0, 0, 0.5f};
  Sprite& bar = put(ui, "frame", {300, 0}, {100, 60});
  bar.drawn = Drawn::Filled;
  bar.fillAmount = 0.5f;
  Sprite& ring = put(ui, "frame", {-300, 150}, {60, 60});
  ring.drawn = Drawn::Filled;
  ring.fill = Fill::Clockwise;
  ring.fillAmount = 0.25f;
  Sprite& fading = put(ui, "frame", {-150, 150}, {60, 60});
  fading.setAlpha(0.5f);
  put(fading.node(), "frame", {100, 0}, {60, 60}).setAlpha(0.5f);  // also fades with its parent
  draw("sprites");
  expect({{"corner keeps its size", -348.5f, 28.5f, kWhite},
          {"edge between the corners", -300, 28.5f, kRed},
          {"middle", -300, 0, kGreen},
          {"tinted middle", -150, 0, {0, 127, 0}},
          {"tinted edge", -150, 28.5f, {0, 0, 0}},
          {"grey middle", 0, 0, {150, 150, 150}},
          {"grey edge", 0, 28.5f, {76, 76, 76}},
          {"grey, half faded", 150, 0, {78, 79, 87}},
          {"filled part", 275, 0, kGreen},
          {"beyond the filled part", 320, 0, kGround},
          {"ring, first quarter", -295, 155, kGreen},
          {"ring, last quarter", -305, 155, kGround},
          {"half faded", -150, 150, {3, 131, 12}},
          {"half faded, below a half faded parent", -50, 150, {4, 70, 18}}});
}

TEST_F(Pictures, PanelsClipFadeAndCoverOneAnother) {
  Node& ui = interface("MUI");
  Node& list = Node::create("list", &ui);
  Panel& panel = list.add<Panel>();
  panel.depth = 5;
  panel.clip = true;
  panel.clipSize = {100, 100};
  panel.clipOffset = {0, 20};
  panel.alpha = 0.5f;
  put(list, "frame", {0, 0}, {400, 400});
  // Behind the list whatever its depth, because its panel lies lower.
  put(ui, "frame", {0, 0}, {40, 40}, 99).color = {1, 0, 0, 1};
  draw("panels");
  expect({{"inside the clip", 30, 68, {3, 131, 12}},
          {"above the clip", 30, 72, kGround},
          {"below the clip", 30, -32, kGround},
          {"over the lower panel's piece", 0, 0, {0, 127, 0}}});
}

TEST_F(Pictures, FramesWithoutACameraDontAffectLaterFrames) {
  Flood& flood = Node::create("table").add<Flood>();
  renderer()->drawFrame();
  renderer()->drawFrame();
  EXPECT_EQ(flood.drawCount, 0);
  Node::create("Camera").add<Camera>();
  renderer()->drawFrame();
  EXPECT_EQ(flood.drawCount, 1);
}

TEST_F(Pictures, A3DSceneIsDrawnBetweenTwoInterfaces) {
  Node& menu = interface("MUI", 1);
  Node& wheel = Node::create("wheel");
  wheel.setLayer(layerNumber("Slot3D"));
  wheel.add<Flood>().color = {0, 0, 1, 1};
  Camera& camera = Node::create("Camera").add<Camera>();
  camera.order = 2;
  camera.layers = {"Slot3D"};
  Node& controls = interface("Slot3DUI", 3);
  put(menu, "frame", {-200, 0}, {100, 100}, 100);
  put(menu, "frame", {200, 0}, {100, 100}, 100);
  put(controls, "frame", {-200, 100}, {100, 100});
  draw("passes");
  expect({{"menu behind", -200, 0, {0, 0, 255}},
          {"menu beside", 200, 0, kGreen},
          {"controls in front", -200, 100, kGreen}});
}
