#pragma once
#include <string>
#include <vector>

/// Adds the script command `server LINE`, which sends an order to the test server and waits until it has been
/// carried out. The option "--server-pipes IN,OUT" contains two open file descriptors: one to read answers
/// from, one to write orders to. Also adds `settle`, `chosen` and `home`.
void addServerScript(const std::vector<std::string>& options);
/// Pauses the test server for `ms`, because a busy machine has delayed the game for that long. Returns false
/// if there is no server from "--server-pipes IN,OUT,waits", or if the delay is so long that the game itself
/// must have hung.
bool PauseServer(int ms);
