#pragma once
#include <string>
#include <vector>

/// Adds the script command `server LINE`, which sends a command to the test server and waits until it is
/// done. The option "--server-pipes IN,OUT" contains two open file descriptors: one to read answers from, one
/// to write commands to. Also adds the commands `settle`, `chosen` and `home`, see SettleScript.h.
void addServerScript(const std::vector<std::string>& options);
/// Stops the test server's clock for `ms`, because a busy machine has delayed the game for that long. Returns
/// false if the server can't do that (only the option "--server-pipes IN,OUT,waits" allows it), or if the
/// delay is so long that the game itself must have hung.
bool PauseServer(int ms);
