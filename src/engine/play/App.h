#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/scene/Node.h"

/// What the command line asks for.
struct Options {
  bool headless = false;
  bool silent = false;
  std::string show;    ///< --show LAYOUT
  std::string shot;    ///< --shot FILE.png
  std::string script;  ///< --script FILE
  std::string data;    ///< --data DIR
  int64_t seed = -1;
  int width = 1280, height = 720;
  std::vector<std::string> rest;  ///< what the engine does not know: the game's own
};
Options readOptions(int argc, char** argv);

/// Runs the program: window or memory, frames, script. `startGame` makes the first scene (not called for --show or a
/// script that begins with `start`). Returns the process's exit status.
int runApp(const Options& options, std::function<void()> addTypes, std::function<void()> startGame);
void quitApp(int status = 0);

/// A stage for tests: load, step, press, read. Nothing is drawn; the clock is in the test's hand.
class Stage {
 public:
  Stage();
  ~Stage();
  Node* load(std::string_view layoutText);
  void steps(int count = 1);
  void seconds(float seconds);
  bool tap(std::string_view path);
  void drag(std::string_view path, Vec2 designUnits, float seconds);
  std::string text(std::string_view path);
  Node* find(std::string_view path);  ///< leading parts may be left out when the rest is unique
};
