#include "engine/play/Commands.h"

#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <memory>
#include <thread>

#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/draw/Renderer.h"
#include "engine/input/Touch.h"
#include "engine/play/App.h"
#include "engine/play/Hand.h"
#include "engine/play/Script.h"
#include "engine/play/Shown.h"
#include "engine/ui/Controls.h"

namespace {
using Call = Script::Call;
using Result = Script::Result;
// Seconds
constexpr double kWaitTimeout = 20;     // default timeout of "wait"
constexpr double kDefaultTimeout = 5;   // default timeout of the other commands: a screen may still slide in
constexpr double kLongestDeadEnd = 30;  // "chaos" fails when there was nothing to press for this long

Result fail(Call& call, std::string why) {
  call.error = std::move(why);
  return Result::Failed;
}

bool parseNumber(const std::string& text, float& value) {
  char* end = nullptr;
  value = std::strtof(text.c_str(), &end);
  return end == text.c_str() + text.size() && std::isfinite(value);
}

/// Returns the node when it can be touched, otherwise null. Sets `call.error` if the node still can't be
/// touched after `timeout` seconds.
Node* findTouchable(Call& call, const std::string& path, double timeout) {
  std::string why;
  Node* node = findShown(path, &why);
  if (node && canTouch(*node, &why)) return node;
  if (call.elapsed >= timeout) call.error = why;
  return nullptr;
}

bool parsePoint(const std::string& text, Vec2& value) {
  const size_t comma = text.find(',');
  return comma != std::string::npos && parseNumber(text.substr(0, comma), value.x) &&
         parseNumber(text.substr(comma + 1), value.y);
}

/// Finds the point to touch for "PATH", or for "PATH@x,y" in design units from the node's middle. Returns
/// false while the node can't be touched.
bool findTouchPoint(Call& call, Vec2& pixel) {
  const std::string& word = call.arguments[0];
  const size_t at = word.find('@');
  Vec2 offset{0};
  if (at != std::string::npos && !parsePoint(word.substr(at + 1), offset)) {
    call.error = "PATH@x,y";
    return false;
  }
  Node* node = findTouchable(call, word.substr(0, at), kDefaultTimeout);
  if (node) pixel = Touch::pixelOf(*widgetOf(*node)) + offset * pixelsPerUnit();
  return node != nullptr;
}

Hand& hand() {
  static Hand instance;
  return instance;
}

Result wait(Call& call) {
  float timeout = float(kWaitTimeout);
  if (call.arguments.empty()) return fail(call, "wait for what?");
  if (call.arguments.size() > 1 && !parseNumber(call.arguments[1], timeout))
    return fail(call, "seconds wanted");
  float pause = 0;
  if (call.arguments.size() == 1 && parseNumber(call.arguments[0], pause))
    return call.elapsed >= pause ? Result::Done : Result::Running;
  if (findTouchable(call, call.arguments[0], timeout)) return Result::Done;
  return call.error.empty() ? Result::Running : Result::Failed;
}

const Habit& plainHabit() { return habits().front(); }
const Habit* tapHabit = &plainHabit();  // how "tap" presses; null: a random habit for each tap

/// Sets the habit with which "tap" presses. Without a name, each tap has a random habit.
Result hands(Call& call) {
  tapHabit = nullptr;
  Hand::isPrecise = !call.arguments.empty() && call.arguments[0] == plainHabit().name;
  if (call.arguments.empty()) return Result::Done;
  std::string names;  // for the error
  for (const Habit& habit : habits()) {
    if (habit.name == call.arguments[0]) tapHabit = &habit;
    names += fmt::format(" {}", habit.name);
  }
  return tapHabit ? Result::Done : fail(call, "hands [HABIT], with one of these habits:" + names);
}

Result tap(Call& call) {
  static bool pressed;
  if (call.isFirstStep) pressed = false;
  if (call.arguments.size() != 1) return fail(call, "tap PATH");
  if (!pressed) {
    Vec2 at;
    if (!findTouchPoint(call, at)) return call.error.empty() ? Result::Running : Result::Failed;
    (tapHabit ? *tapHabit : randomHabit()).press(hand(), at);
    pressed = true;
  }
  return hand().step() ? Result::Running : Result::Done;
}

Result drag(Call& call) {
  static bool pressed;
  if (call.isFirstStep) pressed = false;
  Vec2 distance;
  float seconds = 0;
  const bool keepsDown = call.arguments.size() == 4 && call.arguments[3] == "hold";
  const bool isValid = (call.arguments.size() == 3 || keepsDown) && parsePoint(call.arguments[1], distance) &&
                       parseNumber(call.arguments[2], seconds) && seconds > 0;
  if (!isValid) return fail(call, "drag PATH dx,dy seconds [hold]");
  if (!pressed) {
    Vec2 from = touch().point();  // after a drag with `hold`, the finger is still down
    if (!touch().isDown()) {
      if (!findTouchPoint(call, from)) return call.error.empty() ? Result::Running : Result::Failed;
      hand().down(from);
    }
    hand().slide(from + distance * pixelsPerUnit(), std::max(1, int(std::lround(seconds / Clock::kStep))));
    if (!keepsDown) hand().up().pause(1);
    pressed = true;
  }
  return hand().step() ? Result::Running : Result::Done;
}

/// Lifts the finger after a drag with `hold`.
Result lift(Call& call) {
  if (call.isFirstStep) return Result::Running;  // the last movement is handled before the finger lifts
  hand().up().step();
  return Result::Done;
}

Result key(Call& call) {
  if (call.arguments.size() != 1) return fail(call, "key back | enter | erase");
  touch().key(call.arguments[0]);
  return Result::Done;
}

Result type(Call& call) {
  if (!Input::current()) {
    if (call.elapsed < 0.2) return Result::Running;  // the tap on the input may not have been handled yet
    return fail(call, "nothing takes text: tap an input first");
  }
  touch().typed(call.argumentText);
  return Result::Done;
}

Result check(Call& call) {
  constexpr const char* kUsage =
      "check [seconds] PATH shown | hidden | left of PATH | text = ... | text ~ ...";
  float timeout = 0;
  const bool hasTimeout = !call.arguments.empty() && parseNumber(call.arguments[0], timeout);
  const std::vector<std::string> words(call.arguments.begin() + (hasTimeout ? 1 : 0), call.arguments.end());
  if (words.size() < 2) return fail(call, kUsage);
  const std::string &path = words[0], &what = words[1];
  std::string why;
  Node* node = findShown(path, &why);
  bool isTrue = false;
  if (what == "shown" || what == "hidden") {
    const auto isVisible = [](Node* found) {
      const Widget* widget = widgetOf(*found);
      return !widget || widget->shownAlpha() > 0;
    };
    const bool mustBeHidden = what == "hidden";
    isTrue = mustBeHidden ? std::ranges::none_of(findAllShown(path), isVisible) : node && isVisible(node);
    if (!isTrue && (node || mustBeHidden)) why = path + (mustBeHidden ? " is shown" : " is not visible");
  } else if (what == "left" && words.size() == 4 && words[2] == "of") {
    // If the first node is missing, `why` already says so.
    const Node* other = findShown(words[3], node ? &why : nullptr);
    isTrue = node && other && node->worldPosition().x < other->worldPosition().x;
    if (node && other) why = path + " is right of " + words[3];
  } else if (what == "text" && words.size() >= 3 && (words[2] == "=" || words[2] == "~")) {
    const std::string sign = " " + words[2];
    const size_t afterSign = call.argumentText.find(sign, path.size()) + sign.size();
    const std::string wanted = call.argumentText.substr(
        std::min(call.argumentText.find_first_not_of(' ', afterSign), call.argumentText.size()));
    const std::string text = node ? textOf(*node) : "";
    isTrue = node && (words[2] == "=" ? text == wanted : text.find(wanted) != std::string::npos);
    if (node) why = fmt::format("{} reads \"{}\"", path, text);
  } else {
    return fail(call, kUsage);
  }
  if (isTrue) return Result::Done;
  return call.elapsed < (hasTimeout ? timeout : kDefaultTimeout) ? Result::Running : fail(call, why);
}

/// Saves a screenshot.
Result shot(Call& call) {
  if (call.arguments.size() != 1) return fail(call, "shot FILE.png");
  if (!renderer()) return fail(call, "nothing is drawn here");
  std::error_code error;
  const auto folder = std::filesystem::path(call.arguments[0]).parent_path();
  if (!folder.empty()) std::filesystem::create_directories(folder, error);
  renderer()->drawFrame();
  return writePng(renderer()->readPixels(), call.arguments[0]) ? Result::Done
                                                               : fail(call, "cannot be written");
}

Result size(Call& call) {
  int width = 0, height = 0;
  if (std::sscanf(call.argumentText.c_str(), "%dx%d", &width, &height) != 2 || width < 100 || height < 100)
    return fail(call, "size 1024x768");
  resizeApp(width, height);
  return surfaceSize() == Vec2(width, height)
             ? Result::Done
             : fail(call, "only with --headless, and at most 3/4 as high as wide");
}

Result tree(Call& call) {
  std::string why;
  Node* from = call.arguments.empty() ? nullptr : findShown(call.arguments[0], &why);
  if (!call.arguments.empty() && !from) return fail(call, why);
  std::fputs(printTree(from).c_str(), stdout);
  return Result::Done;
}

/// Returns whether something at this point reacts to a press.
bool canPressAt(Vec2 pixel) {
  const Widget* widget = touch().widgetAt(pixel);
  return widget && widget->node().components().size() > 1;  // a node with only a widget just blocks presses
}

/// Returns whether anything on the screen reacts to a press. Looks at a grid of points.
bool canPressAnything() {
  constexpr int kColumns = 32, kRows = 18;
  const Vec2 surface = surfaceSize();
  for (int y = 0; y < kRows; ++y)
    for (int x = 0; x < kColumns; ++x)
      if (canPressAt({(float(x) + 0.5f) * surface.x / kColumns, (float(y) + 0.5f) * surface.y / kRows}))
        return true;
  return false;
}

/// Returns a random point. Tries up to six points to find one with something to press.
Vec2 randomPoint() {
  const Vec2 surface = surfaceSize();
  Vec2 at;
  for (int tries = 0; tries < 6; ++tries) {
    at = {randomNumbers().range(0.0f, surface.x), randomNumbers().range(0.0f, surface.y)};
    if (canPressAt(at)) break;
  }
  return at;
}

/// Plays random taps, drags and keys, like an impatient person.
Result playRandomTouches(Call& call) {
  static float total;  // touches
  static int remaining, pauseSteps, errorsBefore;
  static double stuckSince;  // -1: there is something to press
  if (call.isFirstStep) {
    if (call.arguments.size() != 1 || !parseNumber(call.arguments[0], total)) return fail(call, "chaos N");
    remaining = int(total);
    pauseSteps = 0;
    stuckSince = -1;
    errorsBefore = loggedErrorCount();
  }
  if (loggedErrorCount() != errorsBefore)
    return fail(
        call, fmt::format("an error in the log after {} of {} touches", int(total) - remaining, int(total)));
  if (hand().step()) return Result::Running;
  if (pauseSteps > 0) {
    --pauseSteps;
    return Result::Running;
  }
  if (remaining <= 0) return Result::Done;
  if (!canPressAnything()) {
    if (stuckSince < 0) stuckSince = call.elapsed;
    if (call.elapsed - stuckSince > kLongestDeadEnd)
      return fail(call, "a screen without a way out:\n" + printTree());
    pauseSteps = 10;
    // Leave half of such screens with the back key. In the other half only wait, because the screen must also
    // end by itself. `remaining` doesn't change meanwhile, so it decides between the two.
    if (remaining % 2) touch().key("back");
    return Result::Running;
  }
  stuckSince = -1;
  --remaining;
  pauseSteps = randomNumbers().range(1, 12);
  const Vec2 at = randomPoint();
  const int kind = randomNumbers().range(0, 100);  // percent
  if (kind < 6) {
    if (kind < 3) hand().down(at).pause(5).up();  // "back" then arrives while the finger is down
    hand().step();
    touch().key("back");
  } else if (kind < 10) {
    // With a colour tag, an emoji, invalid UTF-8, and right-to-left text
    static constexpr const char* kTexts[] = {"a",        "12",   "[ff0000]x", "\xF0\x9F\x98\x80",
                                             "\xFF\xC0", "سلام", "您好",      " "};
    touch().typed(kTexts[randomNumbers().range(0, int(std::size(kTexts)))]);
  } else if (kind < 12) {
    touch().key(kind == 10 ? "enter" : "erase");
  } else if (kind < 18) {  // two thumbs: the second drags after the first has lifted
    constexpr int kSecondFinger = 1;
    hand().down(at).pause().down(randomPoint(), kSecondFinger).pause(randomNumbers().range(1, 12)).up();
    hand().slide(randomPoint(), /*steps=*/6, kSecondFinger).up(kSecondFinger);
  } else if (kind < 40) {
    const int steps = randomNumbers().range(2, 20);
    const Vec2 to =
        at + Vec2(randomNumbers().range(-20.0f, 20.0f), randomNumbers().range(-20.0f, 20.0f)) * float(steps);
    hand().down(at).slide(to, steps);
    if (kind < 24) hand().slide(at, steps);  // drags back before it lifts
    hand().up();
    if (kind >= 34) hand().pause(randomNumbers().range(1, 20)).tap(to);  // stops a list that is still moving
  } else {
    randomHabit().press(hand(), at);
  }
  hand().step();
  return Result::Running;
}
Result chaos(Call& call) {
  const Result result = playRandomTouches(call);
  preventQuit(result == Result::Running);
  return result;
}
}  // namespace

void addScriptCommands() {
  Script::add("wait", wait);
  Script::add("tap", tap);
  Script::add("hands", hands);
  Script::add("drag", drag);
  Script::add("lift", lift);
  Script::add("key", key);
  Script::add("type", type);
  Script::add("check", check);
  Script::add("shot", shot);
  Script::add("size", size);
  Script::add("tree", tree);
  Script::add("app minimise", [](Call& call) {
    float seconds = 0;
    if (!call.arguments.empty() && !parseNumber(call.arguments[0], seconds))
      return fail(call, "app minimise [seconds]");
    touch().cancelPresses();
    touch().onPause();
    // As if the player had been away for this time.
    loop().clock.wallMs += int64_t(seconds * 1000);
    return Result::Done;
  });
  Script::add("app restore", [](Call&) {
    touch().onResume();
    return Result::Done;
  });
  Script::add("app freeze", [](Call& call) {
    float seconds = 0;
    if (call.arguments.empty() || !parseNumber(call.arguments[0], seconds))
      return fail(call, "app freeze SECONDS");
    std::this_thread::sleep_for(std::chrono::duration<float>(seconds));
    return Result::Done;
  });
  Script::add("chaos", chaos);
}
