#include <epoxy/gl.h>

#include <fstream>
#include <glm/vector_relational.hpp>

#include "engine/draw/DrawingStage.h"
#include "engine/io/Files.h"

namespace {
/// Adds the atlas "proof" with the sprite "frame". It has 12 × 12 pixels: white corners of 4 × 4, red edges
/// between them, and a green middle.
void addFrameSprite() {
  Pixels image{12, 12, {}};
  for (int y = 0; y < 12; ++y)
    for (int x = 0; x < 12; ++x) {
      const bool isSide = x < 4 || x > 7, isTopOrBottom = y < 4 || y > 7;
      const bool isCorner = isSide && isTopOrBottom, isMiddle = !isSide && !isTopOrBottom;
      const uint8_t red = isMiddle ? 0 : 255, green = isCorner || isMiddle ? 255 : 0,
                    blue = isCorner ? 255 : 0;
      for (uint8_t value : {red, green, blue, /*alpha=*/uint8_t(255)}) image.rgba.push_back(value);
    }
  writePng(image, dataFolder() + "/proof.png");
  std::ofstream(dataFolder() + "/proof.json")
      << R"({"pages": ["proof.png"], "sprites": {"frame": {"size": [12, 12], "at": [0, 0, 12, 12], "trim": [0, 0], "border": [4, 4, 4, 4]}}})";
  atlases().add(Atlas::load(dataFolder() + "/proof.json"));
}

/// Fills the left half of the screen with a colour. Stands for a 3D scene.
class LeftHalf : public SceneDrawer {
 public:
  void Draw(const Camera&) override {
    ++drawCount;
    glEnable(GL_SCISSOR_TEST);
    glScissor(0, 0, renderer()->width() / 2, renderer()->height());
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
    addFrameSprite();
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
      const glm::ivec3 color = at(spot.x, spot.y), difference = glm::abs(color - spot.color);
      EXPECT_TRUE(difference.x < 4 && difference.y < 4 && difference.z < 4)
          << spot.what << " is " << color.x << " " << color.y << " " << color.z;
    }
  }
};

constexpr glm::ivec3 kBackground{6, 8, 24}, kRed{255, 0, 0}, kGreen{0, 255, 0}, kWhite{255, 255, 255};

TEST_F(Pictures, SpritesAreStretchedTintedGreyedFilledAndFaded) {
  Node& ui = interface("MUI");
  put(ui, "frame", {-300, 0}, {100, 60});
  // The same sprite, named with its atlas.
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
  // Grey is 30 % of the red, 59 % of the green and 11 % of the blue. Faded colours are mixed with
  // kBackground.
  expect({{"corner keeps its size", -348.5f, 28.5f, kWhite},
          {"edge between the corners", -300, 28.5f, kRed},
          {"middle", -300, 0, kGreen},
          {"tinted middle", -150, 0, {0, 127, 0}},
          {"tinted edge", -150, 28.5f, {0, 0, 0}},
          {"grey middle", 0, 0, {150, 150, 150}},
          {"grey edge", 0, 28.5f, {76, 76, 76}},
          {"grey, half faded", 150, 0, {78, 79, 87}},
          {"filled part", 275, 0, kGreen},
          {"beyond the filled part", 320, 0, kBackground},
          {"ring, first quarter", -295, 155, kGreen},
          {"ring, last quarter", -305, 155, kBackground},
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
  // This sprite is behind the list in spite of its high depth, because its panel has a lower depth. Its red
  // tint makes its green middle black, so the half transparent list has a darker green there.
  put(ui, "frame", {0, 0}, {40, 40}, /*depth=*/99).color = {1, 0, 0, 1};
  draw("panels");
  expect({{"inside the clip", 30, 68, {3, 131, 12}},
          {"above the clip", 30, 72, kBackground},
          {"below the clip", 30, -32, kBackground},
          {"list in front of the sprite of the lower panel", 0, 0, {0, 127, 0}}});
}

TEST_F(Pictures, FramesWithoutACameraDontAffectLaterFrames) {
  LeftHalf& scene = Node::create("scene").add<LeftHalf>();
  // The renderer must forget the drawers of these frames. Otherwise, the first frame with a camera would also
  // draw them.
  renderer()->drawFrame();
  renderer()->drawFrame();
  EXPECT_EQ(scene.drawCount, 0);
  Node::create("Camera").add<Camera>();
  renderer()->drawFrame();
  EXPECT_EQ(scene.drawCount, 1);
}

TEST_F(Pictures, A3DSceneIsDrawnBetweenTwoInterfaces) {
  Node& menu = interface("MUI", /*order=*/1);
  Node& wheel = Node::create("wheel");
  wheel.setLayer(layerNumber("Slot3D"));
  wheel.add<LeftHalf>().color = {0, 0, 1, 1};
  Camera& camera = Node::create("Camera").add<Camera>();
  camera.order = 2;
  camera.layers = {"Slot3D"};
  Node& controls = interface("Slot3DUI", /*order=*/3);
  // Even a high depth doesn't bring the menu in front of a camera with a higher order.
  put(menu, "frame", {-200, 0}, {100, 100}, /*depth=*/100);
  put(menu, "frame", {200, 0}, {100, 100}, /*depth=*/100);
  put(controls, "frame", {-200, 100}, {100, 100});
  draw("scene_between_interfaces");
  expect({{"scene in front of the menu", -200, 0, {0, 0, 255}},
          {"menu beside the scene", 200, 0, kGreen},
          {"controls in front of the scene", -200, 100, kGreen}});
}
