#pragma once
#include <map>
#include <optional>
#include <string>

#include "proto/Messages.h"
#include "proto/poolproto.h"

struct Account;
class Bot;
class TestServer;

/// What one of the house's people is like as a friend: takes part in small talk, says yes to most games,
/// gives presents back, and now and then knocks. All by the requests that a game sends.
class BotFriend {
 public:
  BotFriend(TestServer& server, Bot& self) : server_(server), self_(self) {}

  void Arrive();  ///< logged in: is there mail, and does anybody want to be friends?
  void Hear(int code, const google::protobuf::Message& message);
  void Mingle();                                ///< what a free moment is good for
  void Part();                                  ///< a word to whoever one has just talked to
  void HasPlayed(const std::string& opponent);  ///< a word about it, when they know each other

  /// Nobody knocks at a player's door of their own accord before that moment.
  static void LeaveInPeace(Account& player, int64_t until);

  // ---- also when told
  void Ask(const std::string& id);
  void Give(const std::string& id);
  void Write(const std::string& id, const std::string& line);
  void Challenge(const std::string& id, int mode);
  void Answers(bool yes) { answer_ = yes; }           ///< to every challenge from now on
  void Thinks(double seconds) { thinks_ = seconds; }  ///< before each answer from now on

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
  std::map<std::string, int64_t> talkedAt_;  ///< by friend
};
