#pragma once

#include "TableSetup.h"
#include "pool/PoolAI8Ball.h"
#include "pool/PoolAI9Ball.h"

/// Lets two computer opponents play whole matches against each other, and does for them what the game's match
/// does.
template <class Rule, class AI>
class ComputerMatch : public pool::PoolAIHost {
 public:
  ComputerMatch(uint64_t seed, int level0, int level1, int ruleFlags = pool::PoolRule::STANDARD)
      : match_(seed), ai_{{table, *this}, {table, *this}} {
    const int levels[] = {level0, level1};
    for (int i = 0; i < 2; i++) {
      ai_[i].SetAILv(/*isNetVs=*/true, /*playerLv=*/0, pool::PoolRule::MAX_STRENGTH, levels[i]);
      ai_[i].random = pool::PoolRandom(seed * 2 + i);
    }
    state.rule = ruleFlags;
    state.currentPlayer = static_cast<int>(seed % 2);
  }

  bool IsOver() const { return state.state == pool::PoolRule::STATE_END; }

  void PlaceBalls(const std::vector<pool::BallPlace>& balls) { match_.KeepOnly(balls); }

  /// Lets the current player choose a shot without playing it.
  void Think() {
    IsAIFreeBall() ? ai().thinkFreeball(/*isTargetPocketPicked=*/false)
                   : ai().think(/*isTargetPocketPicked=*/false);
  }

  /// Plays one turn. Returns false if the computer puts the cue ball in a forbidden position, if the table
  /// can't simulate the shot, or if the rule doesn't report exactly one end of the turn.
  bool PlayTurn() {
    const int endsBefore = listener.switches + listener.continues;
    const bool isPlacing = IsAIFreeBall();
    ai().EnterThink();
    const auto next = ai().HandleThink();
    if (next != pool::PoolAIBase::Next::None) {  // None: it hands the turn back after a push-out
      if (isPlacing) {
        const float x = ai().getTarX(), y = ai().getTarY();
        if (!match_.rule.canPut(table.balls, 0, x, y)) return false;
        table.balls[0].SetPosition(x, y);
        if (!match_.rule.checkFreeballArea(state, table.balls[0])) return false;
      }
      state.callPocket_HoleId = ai().GetTargetPocketId();
      if (!table.clickAndGetResult(ai().getStrength(), /*px=*/0, /*py=*/0, ai().getAngle())) return false;
    }
    shots++;
    return listener.switches + listener.continues + IsOver() == endsBefore + 1;
  }

  int GetAITargetPocketId() const override { return -1; }
  bool IsAIFreeBall() const override {
    return state.isFreeBall || state.campstate == pool::PoolRule::CAMP_STATE_BREAKOFF;
  }
  bool isTargetPocketPicking() const override { return false; }
  void AI_PushOut() override {
    match_.rule.onPushOut(state);
    pushOuts++;
  }
  void AI_GiveUp() override {
    match_.rule.giveUpStrick(state, table.balls);
    giveUps++;
  }

  int shots = 0, pushOuts = 0, giveUps = 0;  // `shots` also counts turns that were handed back

 private:
  AI& ai() { return ai_[state.currentPlayer]; }

  Match<Rule> match_;

 public:
  pool::PoolTable& table = match_.table;
  pool::RoundState& state = table.roundstate;
  TurnListener& listener = match_.listener;

 private:
  AI ai_[2];
};

using EightBallMatch = ComputerMatch<pool::EightBallVsRule, pool::PoolAI8Ball>;
using NineBallMatch = ComputerMatch<pool::NineBallVsRule, pool::PoolAI9Ball>;
