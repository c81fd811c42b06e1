#pragma once
#include <array>
#include <memory>

#include "engine/draw/Renderer.h"
#include "pool/PoolObject.h"

/// The pool table with its balls, cue, guide lines and the hall around it, as they are drawn. Everything that
/// moves is a plain value: whoever runs the match writes them, and the next frame shows them. Draws nothing
/// else, decides nothing, and allocates nothing while it runs.
///
/// Places are in the scene's units of 10 mm around the table's middle: x along the short side, y up, z along
/// the long side. The cloth lies at 0.19, resting balls have their centre at 3.05. An orthographic camera
/// gets the 2D look: light that leaves the numbers free, lines above the balls.
class TableView : public SceneDrawer {
 public:
  FIELDS(SceneDrawer, style)
  static constexpr float kBallRadius = 2.857f, kBallHeight = 3.05f, kClothHeight = 0.19f, kRailHeight = 3.9f;
  static constexpr int kStyles = 5;  ///< how many tables there are to choose from

  int style = 0;  ///< cloth and wood, 0 to kStyles - 1

  struct Ball {
    bool shown = false;
    Vec3 at{0, kBallHeight, 0};  ///< centre
    Quat turn{1, 0, 0, 0};
    int paint = -1;  ///< the number that it wears; -1: that of its place in `balls`
    float glow = 0;  ///< ring of light under it; pulses between 0 and 0.4
  };
  std::array<Ball, 16> balls;  ///< by number, 0 is the cue ball

  struct Cue {
    bool shown = false;
    int id = 1;             ///< its look: every id has one of its own
    Vec3 at{0};             ///< middle of the cue; its length is 145
    Quat turn{1, 0, 0, 0};  ///< 1, 0, 0, 0 points along +z
    /// Stands behind a ball: `aim` in degrees (0 is +z, 90 is +x), the butt raised by `tilt` degrees, the tip
    /// `gap` units from the ball's centre (5 at rest, up to 25 at full pull).
    void pointAt(Vec3 ball, float aim, float tilt = 0, float gap = 5);
  } cue;

  /// A level line between two points (x, z), with soft sides. It may be as long as it likes: it is drawn to
  /// the cushion, or into the pocket.
  struct Line {
    bool shown = false;
    Vec2 from{0}, to{0};
    Color color{1, 1, 1, 0.8f};
  };
  Line aimLine, objectLine, cueBallLine;

  struct Ghost {
    bool shown = false;
    Vec2 at{0};                    ///< (x, z) of the first contact
    Color color{1, 1, 1, 0.635f};  ///< red when the shot would be a foul
  } ghost;

  Color breakArea{1, 1, 1, 0};  ///< veil over the area of the break: alpha 1 is a light veil

  /// Marks over the pockets, for calling one: red to pick, green when picked.
  struct Mark {
    bool shown = false, picked = false;
    float alpha = 1;
  };
  std::array<Mark, 6> marks;  ///< by pocket
  /// A flash of gold round a pocket, by pocket: 1 when a ball has just dropped, then down to 0.
  std::array<float, 6> glints{};

  /// Middle of a pocket (x, z): 0, 1, 2 at x > 0 from -z to +z; 3, 4, 5 at x < 0 back again.
  static Vec2 pocket(int id);
  /// Where a ball of the simulation is seen.
  static Vec3 place(const pool::PoolObject& ball);

  TableView();
  ~TableView() override;
  void Create() override;
  void Draw(const Camera& camera) override;

 private:
  struct Making;  // meshes and surfaces, which other threads prepare
  struct Parts;   // the same and the shaders on the graphics device, from the first frame on
  void fillFrame(const Camera& camera);
  void drawMoving(bool flat);
  void drawTable();
  void drawTableDepth();
  void drawLights(bool flat);
  void drawShadows(bool flat);
  void drawGlows();
  void drawBreakArea();
  void drawGuides(bool flat);
  void drawPocketMarks();

  std::unique_ptr<Making> making_;
  std::unique_ptr<Parts> parts_;
};
