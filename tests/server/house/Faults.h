#pragma once
#include <string>
#include <vector>

class House;
class GameServer;

/// Makes the house misbehave, to see what the game does about it:
///   refuse        says no to every login          close     hangs up instead of answering
///   silent        never answers a login           rubbish   answers with noise
///   huge          announces a frame of 2 GB       cut A B   A seconds after the first login gone for B
/// False for anything else.
bool Misbehave(House& house, GameServer& line, const std::vector<std::string>& words);
