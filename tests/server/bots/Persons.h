#pragma once
#include <memory>
#include <span>
#include <string>

#include "server/bots/BotPlayer.h"

class TestServer;
struct Account;

/// One of the people of the house, as they were when it opened for the first time. What they win and lose
/// from then on stands in their account.
struct Person {
  const char* name;
  int country, level;    ///< rows of Country and Exp, from 0
  int icon, frame, cue;  ///< rows of AvatarIcon, AvatarFrame, Cue
  int won8, lost8, won9, lost9;
  Temper temper;
  float talk;             ///< how often they have a word for what happens, 0 to 1
  bool isGentle = false;  ///< patient, friendly and no good: for whoever has never won a match
};

std::span<const Person> Persons();

/// Some are linked to Facebook and have a portrait there: portraits/NAME.png.
struct Portrait {
  const char *name, *facebookId;
};
inline constexpr Portrait kPortraits[] = {
    {"Maren", "500101"}, {"Jon", "500102"}, {"Luzia", "500103"}, {"Haruka", "500104"}};

/// Has never won a match online.
bool IsNewcomer(const CCPlayer& player);

/// Throws an `Order::Error` when nobody of the house has that name.
Account& PersonNamed(const TestServer& server, const std::string& name);

/// The person's account, made when they come here for the first time.
std::shared_ptr<Account> AccountOf(TestServer& server, const Person& person);
