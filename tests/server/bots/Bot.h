#pragma once
#include <memory>
#include <optional>
#include <string>

#include "match/chat/AiChatGenerator.h"
#include "server/bots/BotFriend.h"
#include "server/bots/BotProfiles.h"
#include "server/core/TestServer.h"

/// A bot: a player without a game. It is logged in like any player, but without a network connection: it
/// sends the requests of a game to `TestServer::Receive`, and the answers arrive in `Send`. So no feature
/// needs special rules for bots.
class Bot : public Client {
 public:
  Bot(TestServer& server, const BotProfile& profile, std::shared_ptr<Account> account);

  void LogIn();           ///< also continues a match that is still running
  void LogOut();          ///< also called when the connection is lost
  void Search(int mode);  ///< searches for an opponent, for 10 s
  void StopSearch();
  /// Makes the bot free for a command: logs it in, and ends its search or its match against another bot. A
  /// match against a player continues.
  void BecomeFree();

  bool IsOnline() const { return account != nullptr; }
  bool IsFree() const { return IsOnline() && activity_ == Activity::Nothing; }
  bool IsPlaying() const { return activity_ == Activity::Playing; }
  const BotProfile& Profile() const { return profile_; }
  const Account& GetAccount() const { return *account_; }
  const std::string& Id() const { return account_->Id(); }

  BotFriend& Friend() { return friend_; }
  /// `true`: the bot has sent or accepted a challenge, and isn't free until the match begins, or for a
  /// minute. `false`: the challenge was refused.
  void SetMatchExpected(bool isExpected);
  /// `true`: logs in and stays free for the player. `false`: logs out and stays offline. Without this
  /// command, the bot comes and goes by itself.
  void SetOnline(bool isOnline);
  bool IsCommanded() const { return isCommanded_; }

  // ---- what a bot does by itself now and then, and at once when a command says so
  void SendPhrase(int phrase);
  void LeaveMatch();
  void SkipNextTurn();  ///< lets the time of the bot's next turn run out
  void LoseConnection(double seconds);
  /// Decides about the rematch after this match. `requestsFirst`: the bot requests it at once, instead of
  /// waiting for the opponent's request.
  void SetRematch(bool wantsRematch, bool requestsFirst = false) {
    wantsRematch_ = wantsRematch;
    requestsRematchFirst_ = requestsFirst;
  }

  /// Sends a message to the server, as a game would.
  void SendToServer(int code, const google::protobuf::Message& message);
  template <class M>
  void SendToServer(const M& message) {
    SendToServer(CodeOf<M>, message);
  }
  /// Runs the call later, unless the bot has logged in or out by then.
  void After(double seconds, std::function<void()> call);

  // ---- Client
  void Send(int code, const google::protobuf::Message& message) override;
  void Close() override { LogOut(); }

 private:
  /// Expecting: the bot has sent or accepted a challenge. Leaving: the match is over, but the bot is still
  /// at the table.
  enum class Activity { Nothing, Expecting, Searching, Playing, Leaving };
  using Moment = BotPlayer::Moment;
  using ChatType = AiChatGenerator::ChatType;

  void EnterMatch(const CCPlayer& opponent, int mode);
  /// Like After, but also cancelled when another match has begun.
  void AfterInMatch(double seconds, std::function<void()> call);
  void MaybeMisbehave();  ///< rarely plans a lost connection or a skipped turn for this match
  void OnLogin(const CCLoginResponse& answer);
  void OnMatch(const CCNewMatchResponse& answer);
  void OnMatchOver(const CCWinResponse& answer);
  void OnMoment(Moment moment);
  void OnPhrase(int phrase);
  void OnRematchRequest();
  void DecideRematch();
  void LeaveTable();
  bool WantsRematch();
  void SendPhraseLater(ChatType type, double minSeconds);
  bool HappensWithChance(float chance) { return float(server_.Random(10000)) < chance * 10000; }

  TestServer& server_;
  const BotProfile& profile_;
  std::shared_ptr<Account> account_;  ///< the bot's account; `Client::account` is null while it is offline
  Activity activity_ = Activity::Nothing;
  int mode_ = 0;          ///< mode of the last search or match
  int searchNumber_ = 0;  ///< counts the searches; a timer checks that its search is still running
  int matchNumber_ = 0;   ///< counts the matches; calls planned by `AfterInMatch` check it
  std::string opponentId_;
  int lastPhrase_ = -1;                ///< the last chat phrase to this opponent
  std::unique_ptr<BotPlayer> player_;  ///< plays the match; null: the bot is at no table
  /// Whether the bot wants a rematch; empty: not decided yet. The decision is also valid for further
  /// rematches against this opponent.
  std::optional<bool> wantsRematch_;
  std::optional<bool> requestsRematchFirst_;  ///< set by a command; empty: the bot decides
  bool hasDecidedRematch_ = false;            ///< the bot has already acted on its decision after this match
  int sessionNumber_ = 0;     ///< counts logins and logouts; calls planned by `After` check it
  bool isCommanded_ = false;  ///< a command controls when this bot is online
  BotFriend friend_;
};
