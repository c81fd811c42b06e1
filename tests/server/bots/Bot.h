#pragma once
#include <memory>
#include <optional>
#include <string>

#include "match/chat/AiChatGenerator.h"
#include "server/bots/BotFriend.h"
#include "server/bots/Persons.h"
#include "server/house/TestServer.h"

/// A bot: a player without a game. It is logged in like any player, but without a network connection: it
/// sends the requests of a game to `TestServer::Receive`, and the answers arrive in `Send`. So no feature
/// needs special rules for bots.
class Bot : public Client {
 public:
  Bot(TestServer& server, const Person& who, std::shared_ptr<Account> account);

  void Come();            ///< logs in, and continues a match that is still running
  void Go();              ///< logs out, or loses the connection
  void Search(int mode);  ///< searches for an opponent, for 10 s
  void StopSearch();
  /// Becomes free, because a command has requested this bot. It doesn't leave a match against a player,
  /// though.
  void DropEverything();

  bool IsHere() const { return account != nullptr; }
  bool IsFree() const { return IsHere() && doing_ == Doing::Nothing; }
  bool IsPlaying() const { return doing_ == Doing::Playing; }
  const Person& Who() const { return who_; }
  const Account& Self() const { return *self_; }
  const std::string& Id() const { return self_->Id(); }

  BotFriend& AsFriend() { return friend_; }
  /// `true`: the bot has agreed to a friend's challenge, and is not free until the match begins, or for a
  /// minute. `false`: there will be no match.
  void Expect(bool match);
  /// `true`: logs in and stays free for the player. `false`: logs out and stays offline. Without this
  /// command, the bot comes and goes by itself.
  void Stay(bool here);
  bool IsCommanded() const { return isCommanded_; }

  // ---- what a bot does by itself now and then, and at once when a command says so
  void Talk(int phrase);
  void LeaveMatch();
  void Dawdle();              ///< does nothing in its next turn, until the time is over
  void Lose(double seconds);  ///< loses the connection
  void Want(bool rematch, bool asksFirst = false) { wantsMore_ = rematch, asksFirst_ = asksFirst; }

  /// Sends a message to the server, as a game would.
  void SendToServer(int code, const google::protobuf::Message& message);
  template <class M>
  void SendToServer(const M& message) {
    SendToServer(CodeOf<M>, message);
  }
  /// Runs the call later, unless the bot has logged out by then.
  void After(double seconds, std::function<void()> act);

  // ---- Client
  void Send(int code, const google::protobuf::Message& message) override;
  void Close() override { Go(); }

 private:
  /// Leaving: the match is over, but the bot is still at the table.
  enum class Doing { Nothing, Expecting, Searching, Playing, Leaving };
  using Moment = BotPlayer::Moment;
  using ChatType = AiChatGenerator::ChatType;

  void Sit(const CCPlayer& opponent, int mode);
  /// Like After, but also cancelled when another match has begun.
  void AfterHere(double seconds, std::function<void()> act);
  void MaybeMisbehave();
  void OnLogin(const CCLoginResponse& answer);
  void OnMatch(const CCNewMatchResponse& answer);
  void OnOver(const CCWinResponse& answer);
  void OnMoment(Moment moment);
  void OnHeard(int phrase);
  void OnWish();
  void Decide();
  void LeaveTable();
  bool WantsMore();
  void Mention(ChatType type, double soonest);
  bool Maybe(float part) { return float(server_.Random(10000)) < part * 10000; }

  TestServer& server_;
  const Person& who_;
  std::shared_ptr<Account> self_;  ///< also while the bot is offline
  Doing doing_ = Doing::Nothing;
  int mode_ = 0;
  int searches_ = 0;  ///< number of searches; a timer checks that its search is still running
  int matches_ = 0;   ///< number of matches, for the same purpose
  std::string opponent_;
  int lastSaid_ = -1;  ///< the last chat phrase to this opponent
  std::unique_ptr<BotPlayer> player_;
  std::optional<bool> wantsMore_;  ///< whether the bot wants a rematch; empty: not decided yet
  std::optional<bool> asksFirst_;
  bool hasDecided_ = false;
  int visit_ = 0;
  bool isCommanded_ = false;
  BotFriend friend_;
};
