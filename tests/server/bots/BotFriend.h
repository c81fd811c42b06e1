#pragma once
#include <map>
#include <optional>
#include <string>

#include "proto/Messages.h"
#include "proto/poolproto.h"

struct Account;
class Bot;
class TestServer;

/// How a bot behaves as a friend: it answers chat messages, accepts most challenges, sends gifts back, and
/// sometimes challenges a player. It uses the same requests as a game.
class BotFriend {
 public:
  BotFriend(TestServer& server, Bot& self) : server_(server), self_(self) {}

  void Arrive();  ///< call after the login: requests mail and friend requests
  void Hear(int code, const google::protobuf::Message& message);
  void Mingle();                                ///< sends gifts and challenges to friends; call now and then
  void Part();                                  ///< says goodbye to recent chat partners
  void HasPlayed(const std::string& opponent);  ///< may send a chat message about the match to a friend

  /// No bot challenges the player before this time, unless a command says so.
  static void LeaveInPeace(Account& player, int64_t until);

  // ---- also used by commands
  void Ask(const std::string& id);
  void Give(const std::string& id);
  void Write(const std::string& id, const std::string& line);
  void Challenge(const std::string& id, int mode);
  void Answers(bool yes) { answer_ = yes; }           ///< to all challenges from now on
  void Thinks(double seconds) { thinks_ = seconds; }  ///< pause before each answer from now on

 private:
  enum Occasion { Greeting, SmallTalk, BeforeMatch, AfterMatch, Busy, GoodNight, kOccasions };

  void OnLine(const std::string& from, const std::string& line);
  void OnKnock(const std::string& from, int mode);
  void OnAnswer(const std::string& from, int mode, int result);
  void OnMail(const CCMailItem& mail);
  void OnRequests(const CCGetFriendAddRequestsResponse& list);
  void Decide(const std::string& friendId, int mode, bool yes);
  void Mention(const std::string& to, Occasion occasion);
  std::string Words(Occasion occasion);

  TestServer& server_;
  Bot& self_;
  std::optional<bool> answer_;
  std::optional<double> thinks_;
  std::string lastSaid_;
  std::map<std::string, int64_t> talkedAt_;  ///< time of the last chat message, by friend
};
