#include "engine/play/App.h"

#include <SDL2/SDL.h>
#include <fmt/format.h>
#include <malloc.h>

#include <algorithm>
#include <charconv>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <optional>
#include <stdexcept>
#include <thread>

#include "engine/base/Log.h"
#include "engine/base/Loop.h"
#include "engine/base/Random.h"
#include "engine/draw/Atlas.h"
#include "engine/draw/Renderer.h"
#include "engine/input/Touch.h"
#include "engine/io/Files.h"
#include "engine/io/Sound.h"
#include "engine/play/Commands.h"
#include "engine/play/Script.h"
#include "engine/play/Stage.h"
#include "engine/scene/LayoutFormat.h"
#include "engine/scene/Resources.h"
#include "engine/scene/SceneRunner.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Controls.h"
#include "engine/ui/UiTypes.h"

namespace {
struct ExitState {
  bool isRequested = false, isPrevented = false;
  int status = 0;
};
ExitState& exitState() {
  static ExitState state;
  return state;
}

/// Returns the seconds since the system started, including the time it has slept.
double bootSeconds() {
  timespec now{};
  clock_gettime(CLOCK_BOOTTIME, &now);
  return double(now.tv_sec) + double(now.tv_nsec) / 1e9;
}

/// Turns the events of the window system into touches, keys and pauses of the game.
class Window {
 public:
  /// Returns the seconds since the last call, for which steps are due. Returns 0 when the window was hidden
  /// or the machine slept: then only the wall clock advances.
  double secondsToPlay() {
    constexpr double kLongestFrame = 2;  // s; after a longer time, the machine must have slept
    const double now = bootSeconds(), passed = now - std::exchange(lastTime_, now);
    if (!isHidden_ && passed < kLongestFrame) return passed;
    loop().clock.wallMs += int64_t(passed * 1000);
    return 0;
  }
  void poll() {
    if (!SDL_WasInit(SDL_INIT_VIDEO)) return;
    for (SDL_Event event; SDL_PollEvent(&event);) handle(event);
    // The on-screen keyboard is open while an input has the focus.
    const bool typing = Input::current() != nullptr;
    if (typing == isTyping_) return;
    isTyping_ = typing;
    typing ? SDL_StartTextInput() : SDL_StopTextInput();
  }
  bool isHidden() const { return isHidden_; }

 private:
  /// Converts window units, y down, to pixels of the drawing surface, y up. The window also contains the dark
  /// bars above and below the surface.
  static Vec2 pixel(uint32_t windowId, float x, float y) {
    int width = 1, height = 1;
    SDL_GetWindowSize(SDL_GetWindowFromID(windowId), &width, &height);
    const float scale = surfaceSize().x / float(width);
    return {x * scale, (float(height) - y) * scale - float(renderer()->barHeight())};
  }
  void setHidden(bool hidden) {
    if (hidden == isHidden_) return;
    // `onResume` handlers read the wall clock. While `isHidden_` is still true, this call only advances it.
    if (!hidden) secondsToPlay();
    isHidden_ = hidden;
    setSoundPaused(hidden);
    touch().cancelPresses();
    hidden ? touch().onPause() : touch().onResume();
  }
  void handle(const SDL_Event& event) {
    switch (event.type) {
      case SDL_QUIT:
        touch().onQuit();
        return quitApp();
      // SDL also reports each touch as a mouse event, from the mouse SDL_TOUCH_MOUSEID.
      case SDL_MOUSEBUTTONDOWN:
        if (event.button.which != SDL_TOUCH_MOUSEID && event.button.button == SDL_BUTTON_LEFT)
          touch().fingerDown(pixel(event.button.windowID, float(event.button.x), float(event.button.y)),
                             Touch::kMouse);
        return;
      case SDL_MOUSEBUTTONUP:
        if (event.button.which != SDL_TOUCH_MOUSEID && event.button.button == SDL_BUTTON_LEFT)
          touch().fingerUp(pixel(event.button.windowID, float(event.button.x), float(event.button.y)),
                           Touch::kMouse);
        return;
      case SDL_MOUSEMOTION:
        if (event.motion.which != SDL_TOUCH_MOUSEID)
          touch().fingerMove(pixel(event.motion.windowID, float(event.motion.x), float(event.motion.y)),
                             Touch::kMouse);
        return;
      case SDL_MOUSEWHEEL: {
        int x = 0, y = 0;
        SDL_GetMouseState(&x, &y);
        return touch().wheel(pixel(event.wheel.windowID, float(x), float(y)), event.wheel.preciseY);
      }
      case SDL_FINGERDOWN:
      case SDL_FINGERMOTION:
      case SDL_FINGERUP: {
        const float barHeight = float(renderer()->barHeight());
        const float heightWithBars = surfaceSize().y + 2 * barHeight;
        const Vec2 at{event.tfinger.x * surfaceSize().x, (1 - event.tfinger.y) * heightWithBars - barHeight};
        const int finger = int(event.tfinger.fingerId);
        if (event.type == SDL_FINGERDOWN) return touch().fingerDown(at, finger);
        return event.type == SDL_FINGERUP ? touch().fingerUp(at, finger) : touch().fingerMove(at, finger);
      }
      case SDL_TEXTINPUT:
        return touch().typed(event.text.text);
      case SDL_KEYDOWN:
        // Only backspace repeats while it is held down.
        if (event.key.repeat && event.key.keysym.sym != SDLK_BACKSPACE) return;
        if (event.key.keysym.sym == SDLK_F11)
          return toggleFullScreen(SDL_GetWindowFromID(event.key.windowID));
        return pressKey(event.key.keysym);
      case SDL_APP_WILLENTERBACKGROUND:
        return setHidden(true);
      case SDL_APP_DIDENTERFOREGROUND:
        return setHidden(false);
      case SDL_WINDOWEVENT:
        if (event.window.event == SDL_WINDOWEVENT_MINIMIZED) setHidden(true);
        if (event.window.event == SDL_WINDOWEVENT_RESTORED) setHidden(false);
        // When another window takes the focus, SDL no longer reports where the button is released.
        if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) touch().cancelPresses();
        if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED)
          resizeApp(event.window.data1, event.window.data2);
        return;
    }
  }
  static void toggleFullScreen(SDL_Window* window) {
    const bool isFullScreen = SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN_DESKTOP;
    SDL_SetWindowFullscreen(window, isFullScreen ? 0 : SDL_WINDOW_FULLSCREEN_DESKTOP);
  }
  static void pressKey(const SDL_Keysym& key) {
    if (key.sym == SDLK_ESCAPE || key.sym == SDLK_AC_BACK) touch().key("back");
    if (key.sym == SDLK_RETURN || key.sym == SDLK_KP_ENTER) touch().key("enter");
    if (key.sym == SDLK_BACKSPACE) touch().key("erase");
    if (key.sym == SDLK_v && (key.mod & KMOD_CTRL)) {
      char* text = SDL_GetClipboardText();
      if (text) touch().typed(text);
      SDL_free(text);
    }
  }
  bool isTyping_ = false, isHidden_ = false;
  double lastTime_ = bootSeconds();
};

/// Makes the C library return large blocks to the system. Otherwise the library keeps the many megabytes that
/// decoding an image takes.
void returnLargeBlocks() {
#ifdef __GLIBC__
  constexpr int kMB = 1 << 20;
  mallopt(M_MMAP_THRESHOLD, 4 * kMB);
  // With a lower value, the library would return and request the same pages again and again.
  mallopt(M_TRIM_THRESHOLD, 16 * kMB);
#endif
}

int checkLayouts() {
  includePackages();
  loadAtlases();
  const auto faults = checkAllLayouts();
  for (const auto& fault : faults) std::puts(fault.c_str());
  if (!faults.empty()) std::printf("%zu faults in the layouts\n", faults.size());
  return faults.empty() ? 0 : 1;
}

/// Returns the time of the latest change to a layout file.
std::filesystem::file_time_type latestLayoutChange() {
  namespace fs = std::filesystem;
  auto last = fs::file_time_type::min();
  std::error_code error;  // an editor may replace a file during this loop
  for (const auto& file : fs::recursive_directory_iterator(assetRoot() + "/layouts", error))
    if (const auto time = file.last_write_time(error); !error) last = std::max(last, time);
  return last;
}

void saveShot(const std::string& file) {
  renderer()->drawFrame();
  if (writePng(renderer()->readPixels(), file)) return quitApp();
  std::fprintf(stderr, "cannot write %s\n", file.c_str());
  quitApp(/*status=*/1);
}

/// Returns false when nothing can be drawn here, and prints the reason for the user.
bool openRenderer(const Options& options, bool headless) {
  auto newRenderer = makeRenderer({.width = options.width, .height = options.height, .headless = headless});
  if (!newRenderer) {
    const bool hasDisplay = headless || SDL_WasInit(SDL_INIT_VIDEO);
    std::fprintf(stderr, hasDisplay ? "Nothing can be drawn here: OpenGL ES 3.0 is missing.\n"
                                    : "There is no display to open a window on. Try --headless.\n");
    return false;
  }
  setRenderer(std::move(newRenderer));
  return true;
}

/// Shows a layout instead of the game. Returns false when it can't be shown.
bool showPreview(const std::string& layout, const AppCalls& calls) {
  bool isShown = false;
  tryCall(layout, [&] {
    isShown =
        calls.showPreview ? calls.showPreview(layout) : showLayout(layout, /*withSamples=*/true) != nullptr;
  });
  return isShown;
}

/// Detects changes to the layout files.
class LayoutWatch {
 public:
  bool changed() {
    constexpr double kCheckInterval = 0.25;  // s
    if (bootSeconds() < lastCheck_ + kCheckInterval) return false;
    lastCheck_ = bootSeconds();
    const auto latest = latestLayoutChange();
    return latest != std::exchange(latestChange_, latest);
  }

 private:
  std::filesystem::file_time_type latestChange_ = latestLayoutChange();
  double lastCheck_ = 0;
};

/// Makes the steps without a window run `pace` times as fast as real time.
class StepPacer {
 public:
  StepPacer(double pace, std::function<bool(int delayMs)> onDelay)
      : pace_(pace), onDelay_(std::move(onDelay)) {}
  /// Waits until the next step is due. After a delay, the steps run without pauses until they have caught
  /// up. Without pauses, the server has no time to answer, so the steps catch up at most 50 ms. The rest of
  /// the delay is skipped: `onDelay_` makes the test server wait for the same time, or else the wall clock
  /// advances.
  void wait() {
    using namespace std::chrono;
    constexpr double kStepMicroseconds = 1e6 / 60;
    nextStep_ += microseconds(int64_t(kStepMicroseconds / pace_));
    constexpr milliseconds kCaughtUp{50};  // the longest delay that the steps catch up
    const auto skipped = duration_cast<milliseconds>(steady_clock::now() - kCaughtUp - nextStep_);
    if (skipped.count() > 0) {
      nextStep_ += skipped;
      const bool serverWaits = onDelay_ && onDelay_(int(skipped.count()));
      if (!serverWaits) loop().clock.wallMs += int64_t(double(skipped.count()) * pace_);
    }
    std::this_thread::sleep_until(nextStep_);
  }

 private:
  double pace_;
  std::function<bool(int delayMs)> onDelay_;
  std::chrono::steady_clock::time_point nextStep_ = std::chrono::steady_clock::now();
};

void playScript(Script& script) {
  if (exitState().isRequested) return;
  const auto result = script.step();
  if (result == Script::Result::Running) return;
  if (result == Script::Result::Failed) std::fprintf(stderr, "%s\n", script.error().c_str());
  quitApp(result == Script::Result::Failed ? 1 : 0);
}

void runHeadless(const Options& options, const AppCalls& calls) {
  constexpr int64_t kStepsBeforeShot = 60;  // a second of game time
  StepPacer pacer(options.pace, calls.onDelay);
  while (!exitState().isRequested) {
    loop().step();
    if (options.pace > 0) pacer.wait();
    if (!options.shot.empty() && options.script.empty() && clockNow().step >= kStepsBeforeShot)
      saveShot(options.shot);
  }
}

void runInWindow(const Options& options, const AppCalls& calls) {
  Window window;
  std::optional<LayoutWatch> watch;
  if (!options.show.empty()) watch.emplace();
  while (!exitState().isRequested) {
    if (renderer()->isLost()) {
      std::fprintf(stderr, "The display is gone.\n");
      touch().onQuit();
      exitState().status = 1;
      return;
    }
    window.poll();
    if (watch && watch->changed()) {
      scenes().clear();
      clearLayoutCaches();
      showPreview(options.show, calls);
    }
    if (window.isHidden())
      SDL_Delay(/*ms=*/50);
    else if (loop().advance(window.secondsToPlay()) > 0)
      renderer()->drawFrame();
    else  // nothing happens before the next step, and touches wait for it, too
      SDL_Delay(std::max(1u, uint32_t(loop().secondsUntilStep() * 1000)));
  }
}
}  // namespace

Options readOptions(int argc, char** argv) {
  Options options;
  const std::pair<std::string_view, std::string*> texts[] = {{"--show", &options.show},
                                                             {"--shot", &options.shot},
                                                             {"--script", &options.script},
                                                             {"--data", &options.data}};
  for (int i = 1; i < argc; ++i) {
    const std::string_view word = argv[i];
    const auto value = [&] {
      if (i + 1 >= argc || std::string_view(argv[i + 1]).starts_with("--"))
        throw std::invalid_argument(fmt::format("{} wants a value", word));
      return std::string(argv[++i]);
    };
    const auto readNumber = [&](auto& number) {
      const std::string text = value();
      const char* end = text.data() + text.size();
      if (const auto read = std::from_chars(text.data(), end, number);
          read.ec != std::errc() || read.ptr != end)
        throw std::invalid_argument(fmt::format("{} wants a number, not {}", word, text));
    };
    const auto text =
        std::find_if(std::begin(texts), std::end(texts), [&](auto& t) { return t.first == word; });
    if (text != std::end(texts))
      *text->second = value();
    else if (word == "--headless")
      options.headless = true;
    else if (word == "--check")
      options.check = true;
    else if (word == "--silent")
      options.silent = true;
    else if (word == "--pace")
      readNumber(options.pace);
    else if (word == "--seed")
      readNumber(options.seed);
    else if (word == "--size") {
      if (const std::string size = value();
          std::sscanf(size.c_str(), "%dx%d", &options.width, &options.height) != 2 || options.width < 100 ||
          options.height < 100 || options.width > 8192 || options.height > 8192)
        throw std::invalid_argument("--size wants a size like 1280x720");
    } else
      options.gameOptions.emplace_back(word);
  }
  return options;
}

void resizeApp(int width, int height) {
  touch().cancelPresses();
  renderer()->resize(width, height);
  for (Anchor* anchor : scenes().all<Anchor>()) anchor->Apply();
  touch().onResize();
}

void preventQuit(bool prevent) { exitState().isPrevented = prevent; }
void quitApp(int status) {
  if (exitState().isPrevented) return;
  exitState().isRequested = true;
  if (status) exitState().status = status;
}

int runApp(const Options& options, const AppCalls& calls) {
  exitState() = {};
  returnLargeBlocks();
  if (options.seed >= 0) randomNumbers().seed(uint64_t(options.seed));
  if (!options.data.empty()) setDataFolder(std::filesystem::absolute(options.data).string());
  addEngineTypes();
  if (calls.addTypes) calls.addTypes();
  if (options.check) return checkLayouts();
  addScriptCommands();

  Script script;
  if (!options.script.empty() && !script.load(options.script)) {
    std::fprintf(stderr, "cannot read %s\n", options.script.c_str());
    return 1;
  }
  // --shot needs no window.
  const bool headless = options.headless || !options.shot.empty();
  if (!openRenderer(options, headless)) return 1;
  openSound(options.silent || headless);
  // A layout to show instead of the game, from the option --show or the first line of the script.
  const std::string& preview = options.show.empty() ? script.startLayout() : options.show;
  if (!preview.empty()) includePackages();
  loadAtlases();

  if (preview.empty()) {
    if (calls.start) calls.start();
  } else {
    SceneRunner::instance().isPreview = Sprite::marksMissing = true;
    if (!showPreview(preview, calls)) {
      std::fprintf(stderr, "%s cannot be shown\n", preview.c_str());
      quitApp(/*status=*/1);
    }
  }
  const Alive scriptOwner;
  if (!options.script.empty()) loop().on(Loop::Phase::Input, scriptOwner, [&] { playScript(script); });
  headless ? runHeadless(options, calls) : runInWindow(options, calls);

  if (calls.end) calls.end();
  scenes().clear();
  setRenderer(nullptr);  // closes the window now, because closing the sound may take seconds
  if (!closeSound()) {
    // A call still waits for the sound server. It would crash a normal end of the program.
    std::fflush(nullptr);
    std::_Exit(exitState().status);
  }
  return exitState().status;
}
