#pragma once
#include <cstdint>
#include <functional>
#include <string>
#include <vector>

/// What the command line asks for.
struct Options {
  bool headless = false;           ///< --headless: draw into memory, step as fast as possible
  bool silent = false;             ///< --silent
  std::string show;                ///< --show LAYOUT: one layout with its sample data
  std::string shot;                ///< --shot FILE.png: its picture after a second; then the program ends
  std::string script;              ///< --script FILE
  bool check = false;              ///< --check: look through every layout file, name the faults, and end
  std::string data;                ///< --data DIR: the player's records
  double pace = 0;                 ///< --pace N: without a window, N times as fast as the clock
  int64_t seed = -1;               ///< --seed N: fixes chance
  int width = 1280, height = 720;  ///< --size 1280x720
  std::vector<std::string> rest;   ///< what the engine does not know: the game's own
};
/// Throws std::invalid_argument with a line for the user.
Options readOptions(int argc, char** argv);

/// What the game does when the program begins and ends.
struct AppCalls {
  std::function<void()> addTypes;
  std::function<void()> start;  ///< makes the first scene
  /// For --show and a script that begins with `start`, in place of the game: puts up one layout; false when
  /// there is none.
  std::function<bool(const std::string& layout)> showAlone;
  std::function<void()> end;  ///< before the scenes go
  /// Without a window: the machine was busy, and the steps are so many ms late by its clock. True when the
  /// world around has waited for them.
  std::function<bool(int)> late;
};
/// Runs the program: window or memory, frames, script. Returns the process's exit status.
int runApp(const Options& options, const AppCalls& calls);
void quitApp(int status = 0);
/// The surface has another size, in pixels: everything is laid out anew.
void resizeApp(int width, int height);
/// While held, the game goes on when it wants to end: random touches also find the exit.
void preventQuit(bool hold);
