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

/// How somebody plays.
struct Temper {
  int skill = 2;    ///< 0 to 4, as the computer opponent's difficulty
  float pace = 1;   ///< of all they do: 0.6 is quick, 1.5 slow
  float spin = 0;   ///< how often they don't strike the middle, 0 to 1
  float doubt = 0;  ///< how often they look at another ball first, 0 to 1
};

/// One player at a table, as a game would be at the other end of the line. It has a table of its own, on
/// which it plays every shot of both sides and reports what came out; and it moves like a hand: it looks,
/// carries the ball, hunts for the line, corrects itself, pulls, and lets go.
///
///   386 whose turn -> looks, aims (3), shoots (84), or waits for the other's shot (2384)
///   balls at rest -> 87 -> 387 the table that holds from now on -> 86 -> 386 ...
class BotPlayer : public pool::RuleListener, public pool::PoolAIHost, public pool::PoolContext {
 public:
  /// What the player needs of the world.
  struct World {
    std::function<void(int code, const google::protobuf::Message&)> say;
    std::function<void(double seconds, std::function<void()>)> after;
    std::function<int64_t()> now;  ///< ms
  };
  /// What there may be a word about.
  enum class Moment { OwnPots, OwnMiss, OwnFoul, TheirPots, TheirMiss, TheirFoul };

  BotPlayer(World world, const CCPlayer& self, const CCPlayer& opponent, int mode, const Temper& temper,
            uint64_t seed);

  void Begin(const CCSyncData& table);   ///< the balls are racked
  void Return(const CCSyncData& table);  ///< after a lost line, in the middle of the match
  /// What the house says about the match. Everything else passes by.
  void Hear(int code, const google::protobuf::Message& message);

  int Shots() const { return shots_; }            ///< that the player has struck in this match
  int BallsLeft() const { return BallsLeft(0); }  ///< until the match could be won
  int TheirBallsLeft() const { return BallsLeft(1); }

  std::function<void(Moment)> onMoment = [](Moment) {};
  bool dawdles = false;  ///< lets the time of the next turn run out

 private:
  struct Step {
    double seconds;  ///< after the step before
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

  // ---- the own turn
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

  // ---- what the other side sees
  void Turn(float angle, bool fine);
  void Show(
      int type, const std::function<void(CCGameData&)>& fill = [](auto&) {});

  // ---- time: all that is planned ends with the turn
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
  float strongest_ = 0;  ///< mm/s, with this cue
  bool isNineBall_ = false;
  bool in3D_ = false;  ///< the view that both share

  std::unique_ptr<pool::VSRule> rule_;
  pool::PoolTable table_;
  std::unique_ptr<pool::PoolAIBase> mind_;
  pool::PoolRandom chance_;

  bool isPlacing_ = false;  ///< the ball in hand
  bool isStruck_ = false;   ///< the round's shot has been seen
  float aim_ = 0;           ///< degrees: where the cue points
  struct {
    float angle = 0, strength = 0, x = 0, y = 0;
  } goal_;           ///< what the thinking has come to
  float spin_ = 0;   ///< as PoolTable::click takes it
  float look_ = 30;  ///< degrees: how steep they look down in the 3D view
  int shots_ = 0;

  int64_t end_ = 0;  ///< of the round, ms
  std::vector<Step> plan_;
  double hurry_ = 1;
  std::shared_ptr<int> turn_ = std::make_shared<int>(0);
};
