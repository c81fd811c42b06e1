#pragma once
#include <string>
#include <vector>

#include "server/GameServer.h"

/// Makes the server misbehave, to see what the game does about it:
///   refuse        says no to every login          close     hangs up instead of answering
///   silent        never answers a login           rubbish   answers with noise
///   huge          announces a frame of 2 GB       cut A B   after A seconds gone for B seconds
/// False for anything else.
bool Misbehave(GameServer& server, const std::vector<std::string>& words);
