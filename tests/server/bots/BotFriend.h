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
  BotFriend(TestServer& server, Bot& bot) : server_(server), bot_(bot) {}

  void OnLogin();  ///< requests the mails and the friend requests
  void Handle(int code, const google::protobuf::Message& message);
  void ContactFriends();  ///< with gifts and challenges; call now and then
  void SayGoodbye();      ///< to recent chat partners
  /// May send the opponent a chat message about the match, if the bot and the opponent are friends.
  void OnMatchOver(const std::string& opponent);

  /// No bot challenges the player before this time (ms, server time), unless a command says so.
  static void PreventChallenges(Account& player, int64_t until);

  // ---- also used by commands
  void SendFriendRequest(const std::string& id);
  void SendGift(const std::string& id);
  void SendChat(const std::string& id, const std::string& line);
  void Challenge(const std::string& id, int mode);
  void SetAnswer(bool yes) { answer_ = yes; }                      ///< to all challenges from now on
  void SetAnswerPause(double seconds) { answerPause_ = seconds; }  ///< before each answer from now on

 private:
  enum Occasion { Greeting, SmallTalk, BeforeMatch, AfterMatch, Busy, GoodNight, kOccasions };

  void OnChat(const std::string& from, const std::string& line);
  void OnChallenge(const std::string& from, int mode);
  void OnAnswer(const std::string& from, int mode, int result);
  void OnMail(const CCMailItem& mail);
  void OnRequests(const CCGetFriendAddRequestsResponse& list);
  void AnswerChallenge(const std::string& friendId, int mode, bool yes);
  void SendChatLater(const std::string& to, Occasion occasion);
  std::string ChooseLine(Occasion occasion);

  TestServer& server_;
  Bot& bot_;
  std::optional<bool> answer_;         ///< to each challenge; empty: the bot decides
  std::optional<double> answerPause_;  ///< s; empty: random
  std::string lastLine_;               ///< the last result of `ChooseLine`, which isn't chosen twice in a row
  std::map<std::string, int64_t> lastChats_;  ///< time of the last chat message, by friend
};
