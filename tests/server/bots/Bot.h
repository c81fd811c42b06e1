#pragma once
#include <memory>
#include <optional>
#include <string>

#include "match/chat/AiChatGenerator.h"
#include "server/bots/BotFriend.h"
#include "server/bots/Persons.h"
#include "server/house/TestServer.h"

/// One of the house's people. They are logged in like any player, only without a line: what a game would send
/// they say to `TestServer::Receive`, and what a game would get comes to `Send`. So they need no rules of
/// their own anywhere, and every feature can teach them something by the same requests.
class Bot : public Client {
 public:
  Bot(TestServer& server, const Person& who, std::shared_ptr<Account> account);

  void Come();            ///< logs in; goes on with a match that is still on
  void Go();              ///< the line is gone, or the day is over
  void Search(int mode);  ///< for a while
  void StopSearch();
  void DropEverything();  ///< somebody asks for them by name; a player's match is not left, though

  bool IsHere() const { return account != nullptr; }
  bool IsFree() const { return IsHere() && doing_ == Doing::Nothing; }
  bool IsPlaying() const { return doing_ == Doing::Playing; }
  const Person& Who() const { return who_; }
  const Account& Self() const { return *self_; }
  const std::string& Id() const { return self_->Id(); }

  BotFriend& AsFriend() { return friend_; }
  /// Has agreed to a friend's challenge: nobody else may ask until it begins, or comes to nothing.
  void Expect(bool match);
  /// Told to be here, and free for whoever told it; or to stay away. Comes and goes as ever until then.
  void Stay(bool here);
  bool IsCommanded() const { return isCommanded_; }

  // ---- what they do by themselves now and then, and at once when told
  void Talk(int phrase);
  void LeaveMatch();
  void Dawdle();              ///< lets the time of the next turn run out
  void Lose(double seconds);  ///< the line
  void Want(bool rematch, bool asksFirst = false) { wantsMore_ = rematch, asksFirst_ = asksFirst; }

  /// What a game would send.
  void SendToServer(int code, const google::protobuf::Message& message);
  template <class M>
  void SendToServer(const M& message) {
    SendToServer(CodeOf<M>, message);
  }
  /// A thought for later; forgotten when the person has gone by then.
  void After(double seconds, std::function<void()> act);

  // ---- Client
  void Send(int code, const google::protobuf::Message& message) override;
  void Close() override { Go(); }

 private:
  /// Leaving: sits there after the match
  enum class Doing { Nothing, Expecting, Searching, Playing, Leaving };
  using Moment = BotPlayer::Moment;
  using ChatType = AiChatGenerator::ChatType;

  void Sit(const CCPlayer& opponent, int mode);
  /// The same, of the match that is on or just over; forgotten when there is another one by then.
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
  std::shared_ptr<Account> self_;  ///< also while away
  Doing doing_ = Doing::Nothing;
  int mode_ = 0;
  int searches_ = 0;  ///< so far: each lasts its own time
  int matches_ = 0;   ///< the same
  std::string opponent_;
  int lastSaid_ = -1;  ///< to this opponent
  std::unique_ptr<BotPlayer> player_;
  std::optional<bool> wantsMore_;  ///< once they have made up their mind
  std::optional<bool> asksFirst_;
  bool hasDecided_ = false;
  int visit_ = 0;
  bool isCommanded_ = false;
  BotFriend friend_;
};
