#pragma once
#include <array>
#include <memory>

#include "engine/draw/Renderer.h"
#include "pool/PoolObject.h"

/// Draws the pool table with balls, cue, guide lines and marks, and the hall around it. The match sets the
/// values below, and the next frame shows them.
///
/// Positions are in scene units of 10 mm, from the middle of the table: x along the short side, y up, z along
/// the long side. The cloth is at y = 0.19, the centre of a resting ball at y = 3.05. An orthographic camera
/// gets the 2D look: no reflections on the balls' numbers, and guide lines above the balls.
class TableView : public SceneDrawer {
 public:
  FIELDS(SceneDrawer, style)
  static constexpr float kBallRadius = 2.857f, kBallHeight = 3.05f, kClothHeight = 0.19f, kRailHeight = 3.9f;
  static constexpr int kStyles = 5;  ///< number of tables that the player can choose from

  int style = 0;  ///< cloth and wood, 0 to kStyles - 1

  struct Ball {
    bool shown = false;
    Vec3 position{0, kBallHeight, 0};  ///< centre
    Quat rotation{1, 0, 0, 0};
    int number = -1;  ///< painted on the ball; -1: its index in `balls`
    float glow = 0;   ///< brightness of the ring of light under the ball, 0 to 0.4
  };
  std::array<Ball, 16> balls;  ///< by number, 0 is the cue ball

  struct Cue {
    bool shown = false;
    int id = 1;                 ///< decides the look
    Vec3 position{0};           ///< middle of the cue; its length is 145
    Quat rotation{1, 0, 0, 0};  ///< 1, 0, 0, 0 points along +z
    /// Places the cue behind a ball. `aim`: degrees, 0 is +z, 90 is +x. `tilt`: degrees by which the butt is
    /// raised. `gap`: distance from the ball's centre to the tip: 5 at rest, 25 at full pull,
    /// less while the cue strikes.
    void pointAt(Vec3 ball, float aim, float tilt = 0, float gap = 5);
  } cue;

  /// A horizontal line between two points (x, z). If it is too long, it ends at the cushion or in the pocket.
  struct Line {
    bool shown = false;
    Vec2 from{0}, to{0};
    Color color{1, 1, 1, 0.8f};
  };
  Line aimLine, objectLine, cueBallLine;

  struct Ghost {
    bool shown = false;
    Vec2 position{0};              ///< the cue ball's centre (x, z) at the first contact
    Color color{1, 1, 1, 0.635f};  ///< red when the shot would be a foul
  } ghost;

  Color breakArea{1, 1, 1, 0};  ///< tint of the break area; alpha 0: hidden

  /// A mark over a pocket, for a called pocket: red while the player can choose it, green when it is chosen.
  struct Mark {
    bool shown = false, picked = false;
    float alpha = 1;
  };
  std::array<Mark, 6> marks;  ///< by pocket
  /// Golden flashes around the pockets, by pocket: 1 when a ball has just fallen in, then down to 0.
  std::array<float, 6> pocketFlashes{};

  /// Returns the centre of a pocket (x, z). Pockets 0, 1, 2 are at x > 0, from -z to +z. Pockets 3, 4, 5 are
  /// at x < 0, from +z to -z.
  static Vec2 pocketPosition(int id);
  /// Returns the position in the scene for a ball of the simulation.
  static Vec3 ballPosition(const pool::PoolObject& ball);

  TableView();
  ~TableView() override;
  void Create() override;
  void Draw(const Camera& camera) override;

 private:
  struct Preparation;  // meshes and textures while another thread prepares them
  struct GpuParts;     // meshes, textures and shaders on the graphics device, from the first frame on
  void fillFrame(const Camera& camera);
  void drawBallsAndCue(bool in2D);
  void drawTable();
  void drawTableDepth();
  void drawOverlays(bool in2D);
  void drawShadows(bool in2D);
  void drawGlows();
  void drawBreakArea();
  void drawGuides(bool in2D);
  void drawPocketMarks();

  std::unique_ptr<Preparation> preparation_;
  std::unique_ptr<GpuParts> parts_;
};
