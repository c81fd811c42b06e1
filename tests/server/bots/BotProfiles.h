#pragma once
#include <memory>
#include <span>
#include <string>

#include "server/bots/BotPlayer.h"

class TestServer;
struct Account;

/// The profile of a bot when its account is created. Later results are stored in the account.
struct BotProfile {
  const char* name;
  int country, level;            ///< rows of Country and Exp, from 0
  int icon, frame, cue;          ///< rows of AvatarIcon, AvatarFrame, Cue
  int won8, lost8, won9, lost9;  ///< numbers of matches in 8-ball and 9-ball
  PlayingStyle style;
  float chattiness;       ///< how often the bot chats about the match, 0 to 1
  bool isGentle = false;  ///< weak, patient and friendly: for players who have never won a match
};

std::span<const BotProfile> BotProfiles();

/// Some bots are linked to Facebook, with a portrait: portraits/NAME.png.
struct Portrait {
  const char *name, *facebookId;
};
inline constexpr Portrait kPortraits[] = {
    {"Maren", "500101"}, {"Jon", "500102"}, {"Luzia", "500103"}, {"Haruka", "500104"}};

/// Returns the bot with this name, or throws `Command::Error`.
Account& FindBot(const TestServer& server, const std::string& name);

/// Returns the bot's account, and creates it the first time.
std::shared_ptr<Account> BotAccount(TestServer& server, const BotProfile& profile);
