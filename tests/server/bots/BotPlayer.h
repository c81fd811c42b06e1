#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "data/match/ProtoHelper.h"
#include "pool/PoolAI9Ball.h"
#include "pool/PoolTable.h"
#include "pool/VSRule.h"
#include "proto/Messages.h"

/// The playing style of a bot.
struct Temper {
  int skill = 2;    ///< 0 to 4, like the computer opponent's difficulty
  float pace = 1;   ///< factor for all pauses: 0.6 is quick, 1.5 slow
  float spin = 0;   ///< how often the bot uses spin, 0 to 1
  float doubt = 0;  ///< how often the bot aims at another ball first, 0 to 1
};

/// Plays a match for a bot, like a game on the other end of a connection. It simulates the shots of both
/// players on a table of its own, and reports the results. It moves the cue like a human: it looks, places
/// the ball in hand, aims past the target, corrects the aim, pulls and shoots.
///
///   386 whose turn -> aims (3) and shoots (84), or waits for the opponent's shot (2384)
///   balls at rest -> 87 -> 387 the table for the next round -> 86 -> 386 ...
class BotPlayer : public pool::RuleListener, public pool::PoolAIHost, public pool::PoolContext {
 public:
  /// What the bot needs from outside.
  struct World {
    std::function<void(int code, const google::protobuf::Message&)> say;
    std::function<void(double seconds, std::function<void()>)> after;
    std::function<int64_t()> now;  ///< ms
  };
  /// Moments that the bot may comment on in the chat.
  enum class Moment { OwnPots, OwnMiss, OwnFoul, TheirPots, TheirMiss, TheirFoul };

  BotPlayer(World world, const CCPlayer& self, const CCPlayer& opponent, int mode, const Temper& temper,
            uint64_t seed);

  void Begin(const CCSyncData& table);   ///< a new match begins
  void Return(const CCSyncData& table);  ///< call after a lost connection, to continue the match
  /// Handles the server's messages about the match, and ignores all others.
  void Hear(int code, const google::protobuf::Message& message);

  int Shots() const { return shots_; }            ///< shots of the bot in this match
  int BallsLeft() const { return BallsLeft(0); }  ///< until the bot can win
  int TheirBallsLeft() const { return BallsLeft(1); }

  std::function<void(Moment)> onMoment = [](Moment) {};
  bool dawdles = false;  ///< does nothing in the next turn, until the time is over

 private:
  struct Step {
    double seconds;  ///< the pause before this step
    std::function<void()> act;
  };

  // ---- the rounds
  void Rack(const CCSyncData& table);
  void Take(const CCSyncData& table);
  void Prepare();
  void BeginTurn(int64_t end);
  void Watch(const CCShootStatus& shot);
  void Strike(const CCShootStatus& shot);
  void TimeOver();
  void Report();
  void Send(const CCRoundResultStatus& result);
  void Hear(const CCPVPResponse& event);

  // ---- the bot's turn
  void Think();
  void ThinkOfBreak();
  void CarryBall();
  void Aim();
  void ChooseSpin();
  void Pull();
  void Shoot();
  int BallsLeft(int player) const;
  bool MustCall() const;
  float AngleToAnyBall();

  // ---- what the opponent sees
  void Turn(float angle, bool fine);
  void Show(
      int type, const std::function<void(CCGameData&)>& fill = [](auto&) {});

  // ---- time: all planned calls are cancelled when the turn ends
  void After(double seconds, std::function<void()> act);
  void Then(double seconds, std::function<void()> act) { plan_.push_back({seconds, std::move(act)}); }
  void Play(size_t step);

  float Chance() { return chance_.value(); }

  // ---- RuleListener, PoolAIHost, PoolContext
  void SwitchPlayer() override { State().SwitchPlayer(); }
  int GetAITargetPocketId() const override { return -1; }
  bool IsAIFreeBall() const override { return isPlacing_; }
  bool isTargetPocketPicking() const override { return MustCall(); }
  void AI_PushOut() override;
  void AI_GiveUp() override;
  bool IsNet() const override { return true; }

  pool::RoundState& State() { return table_.roundstate; }
  const pool::RoundState& State() const { return table_.roundstate; }

  World world_;
  Temper temper_;
  std::string id_, opponentId_;
  int cue_ = 0;
  float strongest_ = 0;  ///< highest cue ball speed with this cue: mm/s
  bool isNineBall_ = false;
  bool in3D_ = false;  ///< the current view, which both players share

  std::unique_ptr<pool::VSRule> rule_;
  pool::PoolTable table_;
  std::unique_ptr<pool::PoolAIBase> mind_;
  pool::PoolRandom chance_;

  bool isPlacing_ = false;  ///< the bot has the ball in hand
  bool isStruck_ = false;   ///< this round's shot was played, or its time is over
  float aim_ = 0;           ///< current direction of the cue: degrees
  struct {
    float angle = 0, strength = 0, x = 0, y = 0;
  } goal_;           ///< the shot that the bot has chosen
  float spin_ = 0;   ///< as in the arguments of PoolTable::click
  float look_ = 30;  ///< pitch of the camera in the 3D view: degrees
  int shots_ = 0;

  int64_t end_ = 0;  ///< end of the round: ms, server time
  std::vector<Step> plan_;
  double hurry_ = 1;
  std::shared_ptr<int> turn_ = std::make_shared<int>(0);
};
