#pragma once
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "engine/base/Math.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Texture.h"

/// A compiled shader program. "#version 300 es" and `precision highp` are added to both stages, so the files
/// don't contain them. FRAGMENT is defined in the fragment stage.
class Program {
 public:
  /// Loads assets/shaders/<name>.vert and .frag. `common` names a .glsl file that is inserted at the start of
  /// both, such as "light". Throws when the shader can't be compiled.
  static std::shared_ptr<Program> load(std::string_view name, std::string_view common = {});
  /// Does the same with different names for the .vert and the .frag file.
  static std::shared_ptr<Program> load(std::string_view vertex, std::string_view fragment,
                                       std::string_view common);
  virtual ~Program() = default;
  virtual unsigned id() const = 0;
  /// Returns the location of a uniform variable. `name` must be a string literal, because its address is
  /// stored.
  virtual int uniform(const char* name) = 0;
};

/// A component that draws itself in the 3D scene with OpenGL ES 3.0, such as the pool table or the balls.
/// `Draw` is called for each camera that sees the node's layer, with the depth test on. The component with
/// the lowest `drawOrder` draws first.
class SceneDrawer : public Component {
 public:
  int drawOrder = 0;
  virtual void Draw(const Camera& camera) = 0;
  SceneDrawer* asSceneDrawer() override { return this; }
};

/// The drawing surface: a window, or an image in memory.
class Renderer {
 public:
  virtual ~Renderer() = default;
  virtual int width() const = 0;  ///< pixels of the drawing surface
  virtual int height() const = 0;
  /// Returns the height of the dark bar below the surface, in pixels. The bar above has the same height. Only
  /// a window that is too high for the game's screens has bars.
  virtual int barHeight() const = 0;
  /// Changes the size of an image in memory. A window ignores the arguments and takes over its current size.
  virtual void resize(int width, int height) = 0;
  /// Draws what all cameras see, then shows the frame.
  virtual void drawFrame() = 0;
  virtual Pixels readPixels() = 0;
  /// Returns whether the processor draws instead of a graphics chip. The processor is too slow for MSAA.
  virtual bool isSoftwareRenderer() const = 0;
  /// Returns whether the connection to the display is lost, and the window with it. Any further call to the
  /// window system would hang or end the program.
  virtual bool isLost() const { return false; }
};
/// Returns null in tests that draw nothing. `surfaceSize` is 800 × 480 then.
Renderer* renderer();
void setRenderer(std::unique_ptr<Renderer> renderer);
Vec2 surfaceSize();
/// Returns the number of the current renderer, or 0 without a renderer. Textures, meshes and programs that
/// were created for another renderer don't exist on this graphics device.
int graphicsDevice();

struct WindowOptions {
  std::string title = "Feltmoor";
  int width = 1280, height = 720;
  bool headless = false;
  int samples = -1;  ///< MSAA samples; -1: none in a window that the processor draws, otherwise four
};
/// Returns null when there is no display or no OpenGL ES 3.0.
std::unique_ptr<Renderer> makeRenderer(const WindowOptions& options);
