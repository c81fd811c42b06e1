#pragma once
#include <cstdint>
#include <functional>
#include <string>
#include <vector>

/// What the command line asks for.
struct Options {
  bool headless = false;  ///< --headless: draw into memory, step as fast as possible
  bool silent = false;    ///< --silent
  std::string show;       ///< --show LAYOUT: one layout with its sample data
  std::string shot;       ///< --shot FILE.png: its picture after a second; then the program ends
  std::string script;     ///< --script FILE
  bool check = false;     ///< --check: look through every layout file, name the faults, and end
  std::string data;       ///< --data DIR: the player's records
  double pace =
      0;  ///< --pace N: without a window, N times as fast as the clock; for scripts that need a server
  int64_t seed = -1;               ///< --seed N: fixes chance
  int width = 1280, height = 720;  ///< --size 1280x720
  std::vector<std::string> rest;   ///< what the engine does not know: the game's own
};
/// Throws std::invalid_argument with a line for the user.
Options readOptions(int argc, char** argv);

/// Runs the program: window or memory, frames, script. `startGame` makes the first scene (not called for
/// --show or a script that begins with `start`); `endGame` is told before the scenes go. Returns the
/// process's exit status.
int runApp(const Options& options, std::function<void()> addTypes, std::function<void()> startGame,
           std::function<void()> endGame = {});
void quitApp(int status = 0);
/// While held, the game goes on when it wants to end: random touches also find the exit.
void holdApp(bool hold);
