#pragma once
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "engine/base/Math.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Texture.h"

/// A compiled shader program. "#version 300 es" and `precision highp` stand in front of both stages already;
/// further common text (as light.glsl) can be put before them. FRAGMENT is defined in the fragment stage.
class Program {
 public:
  /// assets/shaders/<name>.vert and .frag; `common` names a .glsl file put in front of both.
  static std::shared_ptr<Program> load(std::string_view name, std::string_view common = {});
  static std::shared_ptr<Program> load(std::string_view vertex, std::string_view fragment,
                                       std::string_view common);
  virtual ~Program() = default;
  virtual unsigned id() const = 0;
  virtual int uniform(const char* name) = 0;
};

/// Something in the 3D scene that draws itself with OpenGL ES 3.0: the pool table, balls, cue, particles.
/// Called for each camera that sees its node's layer, in order of `drawOrder`, depth test on.
class SceneDrawer : public Component {
 public:
  int drawOrder = 0;
  virtual void Draw(const Camera& camera) = 0;
  SceneDrawer* asSceneDrawer() override { return this; }
};

/// The drawing surface: a window, or memory when there is none.
class Renderer {
 public:
  virtual ~Renderer() = default;
  virtual int width() const = 0;  ///< pixels of the drawing surface
  virtual int height() const = 0;
  /// Dark pixels below the surface, and as many above: a window that is too high for the game shows it whole.
  virtual int margin() const = 0;
  virtual void resize(int width, int height) = 0;
  /// Draws all cameras of the scenes, then shows the picture.
  virtual void drawFrame() = 0;
  virtual Pixels readPixels() = 0;
  virtual bool software() const = 0;  ///< drawn by the processor: leave MSAA out
  /// The display has gone, and the window with it. Whoever still asks the window system for anything never
  /// comes back, or ends the program at once.
  virtual bool lost() const { return false; }
};
/// Null in tests without a picture; widths then read 800 × 480.
Renderer* renderer();
void setRenderer(std::unique_ptr<Renderer> renderer);
Vec2 surfaceSize();
/// 0 without a renderer; another number for each one made: what belonged to an earlier one is gone.
int graphicsDevice();

struct WindowOptions {
  std::string title = "Feltmoor";
  int width = 1280, height = 720;
  bool headless = false;
  int samples = -1;  ///< for smooth edges; -1: 4, but none in a window that the processor has to draw
};
/// Null, with a line in the log, when there is no display or no OpenGL ES 3.0.
std::unique_ptr<Renderer> makeRenderer(const WindowOptions& options);
