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
struct PlayingStyle {
  int skill = 2;       ///< 0 to 4, like the computer opponent's difficulty
  float slowness = 1;  ///< factor for all pauses: 0.6 is quick, 1.5 slow
  float spin = 0;      ///< how often the bot uses spin, 0 to 1
  float doubt = 0;     ///< how often the bot aims at another ball first, 0 to 1
};

/// Plays a match for a bot, like a game on the other end of a connection. It simulates the shots of both
/// players on a table of its own, and reports the results. It moves the cue like a human: it looks, places
/// the ball in hand, aims past the target, corrects the aim, pulls and shoots. match.proto describes the
/// messages of a turn.
class BotPlayer : public pool::RuleListener, public pool::PoolAIHost, public pool::PoolContext {
 public:
  /// What the bot needs from outside.
  struct Environment {
    std::function<void(int code, const google::protobuf::Message&)> send;
    std::function<void(double seconds, std::function<void()>)> after;
    std::function<int64_t()> now;  ///< ms
  };
  /// What the bot may comment on in the chat.
  enum class Moment { BotPots, BotMisses, BotFouls, OpponentPots, OpponentMisses, OpponentFouls };

  BotPlayer(Environment environment, const CCPlayer& self, const CCPlayer& opponent, int mode,
            const PlayingStyle& style, uint64_t seed);

  void Begin(const CCSyncData& table);   ///< call for a new match
  void Resume(const CCSyncData& table);  ///< call after a lost connection, to continue the match
  /// Handles the server's messages about the match, and ignores all others.
  void Handle(int code, const google::protobuf::Message& message);

  int Shots() const { return shots_; }  ///< shots of the bot in this match
  /// Returns how many balls the bot must still pot to win, including the last ball: the 8 or the 9.
  int BallsLeft() const { return BallsLeft(/*player=*/0); }
  int OpponentBallsLeft() const { return BallsLeft(/*player=*/1); }

  std::function<void(Moment)> onMoment = [](Moment) {};
  bool skipsNextTurn = false;  ///< does nothing in the next turn, until the time is over

 private:
  struct Step {
    double seconds;  ///< the pause before this step
    std::function<void()> call;
  };

  // ---- the rounds
  void SetUpRack(const CCSyncData& table);
  void ApplyTable(const CCSyncData& table);
  void Prepare();
  void BeginTurn(int64_t end);
  void OnOpponentShot(const CCShootStatus& shot);
  void SimulateShot(const CCShootStatus& shot);
  void OnTimeOver();
  void ReportResult();
  void Send(const CCRoundResultStatus& result);
  void Handle(const CCPVPResponse& event);

  // ---- the bot's turn
  void PlanShot();
  void PlanBreak();
  void PlanBallInHand();
  void PlanAim();
  void PlanSpin();
  void PlanPull();
  void Shoot();
  int BallsLeft(int player) const;  ///< 0: the bot, 1: the opponent
  bool MustCallPocket() const;
  float AngleToAnyBall();

  // ---- what the opponent sees
  void TurnCue(float angle, bool isFine = false);  ///< `isFine`: slowly, like with the fine-aim wheel
  void SendMovement(
      int type, const std::function<void(CCGameData&)>& fill = [](auto&) {});

  // ---- time: all planned calls are cancelled when the turn ends
  void After(double seconds, std::function<void()> call);
  void AddStep(double seconds, std::function<void()> call) { plan_.push_back({seconds, std::move(call)}); }
  void RunPlan(size_t step);

  float RandomFraction() { return randomNumbers_.value(); }

  // ---- RuleListener, PoolAIHost, PoolContext
  void SwitchPlayer() override { State().SwitchPlayer(); }
  int GetAITargetPocketId() const override { return -1; }
  bool IsAIFreeBall() const override { return isPlacing_; }
  bool isTargetPocketPicking() const override { return MustCallPocket(); }
  void AI_PushOut() override;
  void AI_GiveUp() override;
  bool IsNet() const override { return true; }

  pool::RoundState& State() { return table_.roundstate; }
  const pool::RoundState& State() const { return table_.roundstate; }

  Environment environment_;
  PlayingStyle style_;
  std::string id_, opponentId_;
  int cueId_ = 0;
  float maxSpeed_ = 0;  ///< highest cue ball speed with this cue: mm/s
  bool isNineBall_ = false;
  bool in3D_ = false;  ///< the current view, which both players share

  std::unique_ptr<pool::VSRule> rule_;
  pool::PoolTable table_;
  std::unique_ptr<pool::PoolAIBase> ai_;
  pool::PoolRandom randomNumbers_;

  bool isPlacing_ = false;      ///< the bot has the ball in hand
  bool isRoundPlayed_ = false;  ///< this round's shot was played, or its time is over
  float cueAngle_ = 0;          ///< current direction of the cue: degrees
  /// The shot that the bot has chosen.
  struct {
    float angle = 0, strength = 0;  ///< degrees, mm/s
    float x = 0, y = 0;             ///< where to place the ball in hand: mm
  } plannedShot_;
  float spin_ = 0;          ///< `py` of PoolTable::click: above 0 back spin, below 0 top spin
  float cameraPitch_ = 30;  ///< pitch of the camera in the 3D view: degrees
  int shots_ = 0;

  int64_t turnEndTime_ = 0;  ///< ms, server time
  std::vector<Step> plan_;
  double pauseFactor_ = 1;  ///< below 1 if the turn would end before the last step
  /// Changes when the turn ends. Planned calls check it, and also that this object still exists.
  std::shared_ptr<int> turnNumber_ = std::make_shared<int>(0);
};
