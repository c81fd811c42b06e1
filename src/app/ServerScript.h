#pragma once
#include <string>
#include <vector>

/// The script command `server LINE`: an order for the house that this game plays on, done when the house has
/// done it. "--house IN,OUT" among the options names the open files to read its answers from and to write to.
void addServerScript(const std::vector<std::string>& options);
/// The game has lost so many ms: "--house IN,OUT,waits" names a house that then stands still as long. False
/// when there is none, or the game hung so long that it isn't the machine's fault.
bool PauseServer(int ms);
