/*
 * Opens an OpenGL ES 3.0 context for a window or for an image in memory, draws the scene with it,
 * and compiles shader programs. makeRenderer only builds a renderer; setRenderer puts it to use
 * and raises the device number. A program remembers the number it was created under, so that it is
 * neither shared with nor deleted on another device. Each frame binds and clears its target,
 * gathers cameras and drawers from the scene tree, and lets one camera after the other draw its
 * scene and its painter output. After that the frame is finished and shown.
 */
#include "engine/draw/Renderer.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_syswm.h>
#include <epoxy/egl.h>
#include <epoxy/gl.h>
#include <poll.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <map>
#include <sstream>
#include <stdexcept>

#include "engine/base/Log.h"
#include "engine/scene/Resources.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Painter.h"

namespace {
std::unique_ptr<Renderer>& currentRenderer() {
  // Never destroyed, so that it can still be used while the process ends.
  static auto& instance = *new std::unique_ptr<Renderer>;
  return instance;
}

constexpr Color kBackground{0.024f, 0.031f, 0.094f};  // also of the bars above and below the drawing surface
constexpr int kDefaultSamples = 4;

/// Sorts a list by `order`. Elements with the same order keep their sequence. This is fast, because the lists
/// are short and mostly sorted already. std::stable_sort would allocate memory in each frame.
template <class T, class Order>
void sortByOrder(std::vector<T*>& list, Order order) {
  // An insertion sort: each element moves left past greater ones and stops at an equal one, which
  // keeps the sequence. Orders 2, 0, 1 become 0, 2, 1 and then 0, 1, 2. A sorted list costs one
  // comparison per element.
  for (size_t i = 1; i < list.size(); ++i)
    for (size_t k = i; k > 0 && order(list[k]) < order(list[k - 1]); --k) std::swap(list[k], list[k - 1]);
}

/// Counts the calls of `setRenderer`.
int& deviceCount() {
  // The first call of `setRenderer` raises this to 1, so 0 stays free to mean that there is no
  // renderer.
  static int count = 0;
  return count;
}

/// An image in memory to draw into, with a depth buffer. Edges are smooth when `samples` is above 0.
class Canvas {
 public:
  Canvas(int width, int height, int samples) : width_(width), height_(height) {
    glGenFramebuffers(1, &framebuffer_);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_);
    glGenRenderbuffers(2, renderbuffers_);
    attach(0, GL_RGBA8, GL_COLOR_ATTACHMENT0, samples);
    attach(1, GL_DEPTH_COMPONENT24, GL_DEPTH_ATTACHMENT, samples);
    // The inner canvas has 0 samples, so it creates no further one. Its constructor leaves its own
    // framebuffer bound, so `use` must run before anything is drawn into this canvas.
    if (samples > 0) resolved_ = std::make_unique<Canvas>(width, height, /*samples=*/0);
  }
  ~Canvas() {
    glDeleteRenderbuffers(2, renderbuffers_);
    glDeleteFramebuffers(1, &framebuffer_);
  }
  void use() const { glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_); }
  /// Binds the finished image for reading.
  void resolve() const {
    if (!resolved_) return glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer_);
    // glReadPixels can't read a multisampled framebuffer, so the blit first merges the samples
    // into `resolved_`. Both images have the same size and color format, which OpenGL ES demands
    // for such a blit. Afterwards `resolved_` is still bound for drawing, until the next `use`.
    glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer_);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, resolved_->framebuffer_);
    glBlitFramebuffer(0, 0, width_, height_, 0, 0, width_, height_, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, resolved_->framebuffer_);
  }

 private:
  void attach(int i, GLenum format, GLenum attachment, int samples) {
    glBindRenderbuffer(GL_RENDERBUFFER, renderbuffers_[i]);
    // With 0 samples, this call creates ordinary storage, so both kinds of canvas can share it.
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, format, width_, height_);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, attachment, GL_RENDERBUFFER, renderbuffers_[i]);
  }
  int width_, height_;
  unsigned framebuffer_ = 0, renderbuffers_[2] = {};
  std::unique_ptr<Canvas> resolved_;  // receives the image without multisampling; null when there is none
};

/// The code that windows and images in memory share.
class GlRenderer : public Renderer {
 public:
  int width() const override { return width_; }
  int height() const override { return height_; }
  int barHeight() const override { return barHeight_; }
  bool isSoftwareRenderer() const override { return isSoftware_; }

  void drawFrame() override {
    beginFrame();
    glViewport(0, barHeight_, width_, height_);
    // glClear ignores the viewport, but obeys the scissor box and the depth mask. With the scissor
    // test off and the mask on, it also colors the bars and does clear the depth buffer.
    glDisable(GL_SCISSOR_TEST);
    glDepthMask(GL_TRUE);
    glClearColor(kBackground.r, kBackground.g, kBackground.b, 1);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    cameras_.clear();
    drawers_.clear();
    for (auto& root : scenes().roots()) collectFrom(*root);
    sortByOrder(cameras_, [](auto* camera) { return camera->order; });
    // Each camera starts with an empty depth buffer, so its scene covers what earlier cameras
    // drew, whatever the distances. The depth mask is set again because the drawing before may
    // have switched it off, and the clear would then do nothing.
    for (const Camera* camera : cameras_) {
      glDepthMask(GL_TRUE);
      glClear(GL_DEPTH_BUFFER_BIT);
      drawScene(*camera);
      painter().draw(*camera);
    }
    endFrame();
    Texture::uploadNext();
  }

  Pixels readPixels() override {
    Pixels pixels{width_, height_, std::vector<uint8_t>(size_t(width_) * size_t(height_) * 4)};
    // The rows arrive from bottom to top, as OpenGL counts them. Starting at `barHeight_` leaves
    // out the bars, and alignment 1 packs the rows without gaps, to fit the vector.
    bindForReading();
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(0, barHeight_, width_, height_, GL_RGBA, GL_UNSIGNED_BYTE, pixels.rgba.data());
    for (size_t i = 3; i < pixels.rgba.size(); i += 4) pixels.rgba[i] = 255;  // a screen isn't transparent
    return pixels;
  }

 protected:
  virtual void beginFrame() = 0;
  virtual void endFrame() = 0;
  virtual void bindForReading() = 0;

  /// Sets the size, and the height of the bars, for an area of this size. The game's screens are at most 3/4
  /// as high as wide.
  void setSize(int width, int height) {
    // An area of 1280 × 1024 gives a height of min(1024, 960) = 960 and bars of (1024 - 960) / 2 =
    // 32 pixels. An area of 1280 × 720 stays below the limit of 960 and has no bars.
    width_ = width;
    height_ = std::min(height, width * 3 / 4);
    barHeight_ = (height - height_) / 2;
  }

  // Needs a current context, because glGetString returns null without one. The two names belong to
  // Mesa's drivers that draw on the processor.
  void detectSoftwareRenderer() {
    const char* name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    isSoftware_ = name && (std::strstr(name, "llvmpipe") || std::strstr(name, "softpipe"));
  }

  int width_ = 0, height_ = 0, barHeight_ = 0;
  bool isSoftware_ = false;

 private:
  // Visits a node before its children, and skips the whole branch below an inactive node. The
  // lists are thus in tree order, which `sortByOrder` keeps for cameras or drawers of equal order.
  void collectFrom(const Node& node) {
    if (!node.activeInTree()) return;
    for (auto& component : node.components()) {
      if (!component->enabled()) continue;
      if (auto* drawer = component->asSceneDrawer()) drawers_.push_back(drawer);
      if (auto* camera = dynamic_cast<Camera*>(component.get())) cameras_.push_back(camera);
    }
    for (auto& child : node.children()) collectFrom(*child);
  }

  void drawScene(const Camera& camera) {
    visibleDrawers_.clear();
    // Bit n of the mask stands for layer n: a mask of binary 100 shows only drawers on layer 2,
    // because 100 >> 2 & 1 is 1.
    const uint64_t layers = camera.layerMask();
    for (SceneDrawer* drawer : drawers_)
      if (layers >> drawer->node().layer() & 1) visibleDrawers_.push_back(drawer);
    if (visibleDrawers_.empty()) return;
    sortByOrder(visibleDrawers_, [](auto* drawer) { return drawer->drawOrder; });
    glEnable(GL_DEPTH_TEST);
    for (SceneDrawer* drawer : visibleDrawers_) tryCall("draw", [&] { drawer->Draw(camera); });
    glDisable(GL_DEPTH_TEST);
  }

  // These are members so that their memory is reused from frame to frame. The pointers don't own
  // anything and are gathered again in each `drawFrame`.
  std::vector<const Camera*> cameras_;
  std::vector<SceneDrawer*> drawers_, visibleDrawers_;
};

class WindowRenderer : public GlRenderer {
 public:
  WindowRenderer(SDL_Window* window, SDL_GLContext context) : window_(window), context_(context) {
    SDL_SetWindowMinimumSize(window_, 480, 270);
    resize(0, 0);  // reads the size of the window
    detectSoftwareRenderer();
  }
  ~WindowRenderer() override {
    // With a lost connection, even the cleanup would call the window system, so the context and
    // window are left alone. Otherwise the context goes first, because it draws into the window.
    if (isLost()) return;
    SDL_GL_DeleteContext(context_);
    SDL_DestroyWindow(window_);
  }
  void resize(int, int) override {
    int width = 0, height = 0;
    // Asks for pixels, not for the window's size in screen units. The two can differ, because the
    // window is created with SDL_WINDOW_ALLOW_HIGHDPI.
    SDL_GL_GetDrawableSize(window_, &width, &height);
    setSize(width, height);
  }
  void beginFrame() override { glBindFramebuffer(GL_FRAMEBUFFER, 0); }
  void endFrame() override {
    if (!isLost()) SDL_GL_SwapWindow(window_);
  }
  bool isLost() const override {
#ifdef SDL_VIDEO_DRIVER_X11
    SDL_SysWMinfo system;
    // SDL needs its version filled in before it describes the window. When a build with X11
    // support runs on another window system, the answer is false.
    SDL_VERSION(&system.version);
    if (!SDL_GetWindowWMInfo(window_, &system) || system.subsystem != SDL_SYSWM_X11) return false;
    pollfd connection{ConnectionNumber(system.info.x11.display), 0, 0};
    // No events are requested, so poll() only reports a closed connection.
    return poll(&connection, 1, 0) > 0;
#else
    return false;
#endif
  }
  void bindForReading() override {
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glReadBuffer(GL_BACK);
  }

 private:
  SDL_Window* window_;
  SDL_GLContext context_;
};

/// Draws into memory: no window, no display.
class MemoryRenderer : public GlRenderer {
 public:
  MemoryRenderer(EGLDisplay display, EGLContext context, int width, int height, int samples)
      : display_(display), context_(context), samples_(samples) {
    // The context must already be current here, since this call and the canvas created in `resize`
    // use OpenGL.
    detectSoftwareRenderer();
    resize(width, height);
  }
  ~MemoryRenderer() override {
    // The canvas deletes its OpenGL objects, so it has to go while the context is still current.
    canvas_.reset();
    eglMakeCurrent(display_, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
    eglDestroyContext(display_, context_);
  }
  void resize(int width, int height) override {
    setSize(width, height);
    barHeight_ = 0;  // the image is only as high as the game's screens
    canvas_ = std::make_unique<Canvas>(width_, height_, samples_);
  }
  void beginFrame() override { canvas_->use(); }
  void endFrame() override { glFlush(); }
  void bindForReading() override { canvas_->resolve(); }

 private:
  EGLDisplay display_;
  EGLContext context_;
  int samples_;
  std::unique_ptr<Canvas> canvas_;
};

std::unique_ptr<Renderer> makeWindowRenderer(const WindowOptions& options, int samples) {
  // SDL uses these attributes when it creates the window and the context, so they must be set
  // before both.
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
  SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
  SDL_GL_SetAttribute(SDL_GL_MULTISAMPLEBUFFERS, samples > 0);
  SDL_GL_SetAttribute(SDL_GL_MULTISAMPLESAMPLES, samples);
  // Starts with the wanted size, so a failed query changes nothing. If 1280 × 720 is wanted and
  // 1024 × 728 is usable, the window becomes 1024 × 720.
  SDL_Rect usableArea{0, 0, options.width, options.height};
  SDL_GetDisplayUsableBounds(0, &usableArea);  // a window larger than the screen would hide some buttons
  SDL_Window* window =
      SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                       std::min(options.width, usableArea.w), std::min(options.height, usableArea.h),
                       SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
  if (!window) return nullptr;
  SDL_GLContext context = SDL_GL_CreateContext(window);
  if (!context) {
    SDL_DestroyWindow(window);
    return nullptr;
  }
  SDL_GL_SetSwapInterval(1);
  return std::make_unique<WindowRenderer>(window, context);
}

std::unique_ptr<Renderer> makeMemoryRenderer(const WindowOptions& options, int samples) {
  const auto fail = [](const char* what) {
    logLine(LogLevel::Error, "renderer", what);
    return std::unique_ptr<Renderer>();
  };
  // Without this extension, the call below would end the program.
  if (!epoxy_has_egl_extension(EGL_NO_DISPLAY, "EGL_EXT_platform_base")) return fail("no driver");
  EGLDisplay display = eglGetPlatformDisplayEXT(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
  if (display == EGL_NO_DISPLAY || !eglInitialize(display, nullptr, nullptr))
    return fail("no off-screen display");
  eglBindAPI(EGL_OPENGL_ES_API);
  const EGLint configAttributes[] = {EGL_SURFACE_TYPE, EGL_PBUFFER_BIT, EGL_RENDERABLE_TYPE,
                                     EGL_OPENGL_ES3_BIT, EGL_NONE};
  EGLConfig config = nullptr;
  EGLint count = 0;
  // If no configuration matches, `count` is 0 and the context is created without one. That is
  // enough here, because drawing goes to a framebuffer object and not to an EGL surface.
  eglChooseConfig(display, configAttributes, &config, 1, &count);
  const EGLint contextAttributes[] = {EGL_CONTEXT_MAJOR_VERSION, 3, EGL_NONE};
  EGLContext context =
      eglCreateContext(display, count ? config : EGL_NO_CONFIG_KHR, EGL_NO_CONTEXT, contextAttributes);
  if (context == EGL_NO_CONTEXT) return fail("no OpenGL ES 3.0");
  if (!eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, context))
    return fail("cannot draw off screen");
  return std::make_unique<MemoryRenderer>(display, context, options.width, options.height, samples);
}

// ---- shaders

std::string readShader(const std::string& name) {
  std::ifstream in(assetRoot() + "/shaders/" + name);
  if (!in) throw std::runtime_error("no shader " + name);
  std::stringstream text;
  text << in.rdbuf();
  return text.str();
}

class GlProgram : public Program {
 public:
  GlProgram(std::string_view vertex, std::string_view fragment, std::string_view common) {
    const std::string commonText = common.empty() ? "" : readShader(std::string(common) + ".glsl");
    id_ = glCreateProgram();
    for (const auto& [kind, file] : {std::pair{GL_VERTEX_SHADER, std::string(vertex) + ".vert"},
                                     std::pair{GL_FRAGMENT_SHADER, std::string(fragment) + ".frag"}}) {
      // "#line 1" makes the compiler count the lines of its errors from the start of `file`.
      const std::string source =
          std::string("#version 300 es\nprecision highp float;\nprecision highp int;\n") +
          (kind == GL_FRAGMENT_SHADER ? "#define FRAGMENT\n" : "") + commonText + "#line 1\n" +
          readShader(file);
      const unsigned shader = glCreateShader(GLenum(kind));
      const char* text = source.c_str();
      glShaderSource(shader, 1, &text, nullptr);
      glCompileShader(shader);
      GLint succeeded = 0;
      glGetShaderiv(shader, GL_COMPILE_STATUS, &succeeded);
      if (!succeeded) {
        char log[2000] = {};
        glGetShaderInfoLog(shader, sizeof log, nullptr, log);
        throw std::runtime_error(file + ": " + log);
      }
      glAttachShader(id_, shader);
      // The shader is only marked for deletion while it is attached, and disappears together with
      // the program.
      glDeleteShader(shader);
    }
    glLinkProgram(id_);
    GLint succeeded = 0;
    glGetProgramiv(id_, GL_LINK_STATUS, &succeeded);
    if (!succeeded) {
      char log[2000] = {};
      glGetProgramInfoLog(id_, sizeof log, nullptr, log);
      throw std::runtime_error(std::string(vertex) + " with " + std::string(fragment) + ": " + log);
    }
  }
  ~GlProgram() override {
    // The number `id_` means something only on its own device. On another one it could belong to a
    // different program, and without a renderer there is no context to call.
    if (device_ == graphicsDevice()) glDeleteProgram(id_);
  }
  unsigned id() const override { return id_; }
  int uniform(const char* name) override {
    // Comparing addresses first usually saves the string comparison. A name that the program
    // doesn't use gets location -1, which is stored too; glUniform calls ignore it.
    for (auto& [knownName, location] : uniforms_)
      if (knownName == name || std::strcmp(knownName, name) == 0) return location;
    return uniforms_.emplace_back(name, glGetUniformLocation(id_, name)).second;
  }

 private:
  unsigned id_ = 0;
  int device_ = graphicsDevice();
  std::vector<std::pair<const char*, int>> uniforms_;  // name and location; the names are string literals
};
}  // namespace

std::shared_ptr<Program> Program::load(std::string_view vertex, std::string_view fragment,
                                       std::string_view common) {
  static auto& programs = *new std::map<std::string, std::weak_ptr<Program>>;
  // The device number is part of the key, so a new renderer never gets an old program: "solid"
  // with "light" on device 1 is "1solid|solid|light". The weak pointer lets a program go with its
  // last user. If loading throws, the entry stays empty and the next call tries again.
  auto& cached = programs[std::to_string(graphicsDevice()) + std::string(vertex) + "|" +
                          std::string(fragment) + "|" + std::string(common)];
  if (auto program = cached.lock()) return program;
  auto program = std::make_shared<GlProgram>(vertex, fragment, common);
  cached = program;
  return program;
}
std::shared_ptr<Program> Program::load(std::string_view name, std::string_view common) {
  return load(name, name, common);
}

Renderer* renderer() { return currentRenderer().get(); }
void setRenderer(std::unique_ptr<Renderer> renderer) {
  // The old renderer is destroyed here, before the number rises. A call with null also counts, but
  // `graphicsDevice` then returns 0.
  currentRenderer() = std::move(renderer);
  ++deviceCount();
}
int graphicsDevice() { return renderer() ? deviceCount() : 0; }
Vec2 surfaceSize() {
  return renderer() ? Vec2(float(renderer()->width()), float(renderer()->height())) : Vec2(800, 480);
}

std::unique_ptr<Renderer> makeRenderer(const WindowOptions& options) {
  const int samples = options.samples < 0 ? kDefaultSamples : options.samples;
  if (options.headless) return makeMemoryRenderer(options, samples);
  // The hints come before the video system starts, so that SDL finds them when it reads them.
  SDL_SetHint(SDL_HINT_VIDEO_X11_FORCE_EGL, "1");
  SDL_SetHint(SDL_HINT_APP_NAME, options.title.c_str());
  if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) {
    logLine(LogLevel::Error, "renderer", std::string("no display: ") + SDL_GetError());
    return nullptr;
  }
  // Without a display, SDL chooses a driver that shows nothing. SDL_VIDEODRIVER is set when the user wants
  // such a driver.
  if (const std::string driver = SDL_GetCurrentVideoDriver();
      !std::getenv("SDL_VIDEODRIVER") && (driver == "offscreen" || driver == "dummy" || driver == "evdev")) {
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
    return nullptr;
  }
  auto window = makeWindowRenderer(options, samples);
  // Some drivers have no multisampling. Without a graphics chip, multisampling is too slow.
  if (!window && samples > 0) window = makeWindowRenderer(options, /*samples=*/0);
  if (window && window->isSoftwareRenderer() && options.samples < 0) {
    // Closes the first window before the second opens; the assignment alone would keep both open
    // for a moment. An explicit number of samples is respected, even when the processor draws.
    window.reset();
    window = makeWindowRenderer(options, /*samples=*/0);
  }
  if (!window) logLine(LogLevel::Error, "renderer", std::string("no OpenGL ES 3.0: ") + SDL_GetError());
  return window;
}
