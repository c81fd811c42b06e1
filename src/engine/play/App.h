#pragma once
#include <cstdint>
#include <functional>
#include <string>
#include <vector>

/// The options of the command line.
struct Options {
  bool headless = false;  ///< --headless: draw into memory, step as fast as possible
  bool silent = false;    ///< --silent: no sound
  std::string show;       ///< --show LAYOUT: one layout with its sample data
  std::string shot;       ///< --shot FILE.png: saves an image after 60 steps, then ends; not with --script
  std::string script;     ///< --script FILE: plays a script, then ends
  bool check = false;     ///< --check: reports the faults in all layout files, then ends
  std::string data;       ///< --data DIR: folder of the player's data
  double pace = 0;        ///< --pace N: with --headless, N times as fast as real time; 0: no limit
  int64_t seed = -1;      ///< --seed N: seed of the random numbers; -1: a different one each time
  int width = 1280, height = 720;        ///< --size 1280x720
  std::vector<std::string> gameOptions;  ///< options that the engine doesn't know, for the game
};
/// Throws std::invalid_argument with a message for the user.
Options readOptions(int argc, char** argv);

/// Callbacks of the game. Each may be empty.
struct AppCalls {
  std::function<void()> addTypes;  ///< registers the game's components, so that layouts can contain them
  std::function<void()> start;     ///< creates the first scene
  /// Shows a single layout instead of the game, for --show and for scripts whose first line is
  /// "start LAYOUT". Returns false when the layout can't be shown.
  std::function<bool(const std::string& layout)> showPreview;
  std::function<void()> end;  ///< called before the scenes are destroyed
  /// Called with --pace, when a busy machine has delayed the steps. Makes the test server pause for
  /// `delayMs`, and returns whether it does. If it doesn't, the game's wall clock skips the delay, to stay
  /// equal to the server's clock.
  std::function<bool(int delayMs)> onDelay;
};
/// Runs the program until it ends. Returns the exit status of the process.
int runApp(const Options& options, const AppCalls& calls);
/// Ends the program after this step. `status` is the exit status of the process.
void quitApp(int status = 0);
/// Changes the size of the drawing surface, in pixels, and lays out all screens again.
void resizeApp(int width, int height);
/// Between preventQuit(true) and preventQuit(false), `quitApp` does nothing. For random touches, which also
/// hit the exit button.
void preventQuit(bool prevent);
