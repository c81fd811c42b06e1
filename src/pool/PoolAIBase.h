#pragma once

#include <vector>

#include "pool/PoolAIHost.h"
#include "pool/PoolRandom.h"
#include "pool/PoolTable.h"
#include "pool/ShotFinder.h"

namespace pool {

/// The computer opponent. It looks for the best kind of shot that the table offers: a pot, a pot off a rail,
/// a plain contact, a kick off a rail, any contact, and at last a shot at random. Then it spoils the aim by
/// as much as its difficulty asks. It only chooses; the match plays the shot through the same stroke as a
/// player's.
///
/// For each turn of the opponent call EnterThink(), HandleThink(), and read the choice.
class PoolAIBase {
 public:
  /// How the opponent's turn goes on after its thought.
  enum class Next {
    None,        // it has handed the turn back
    PickPocket,  // show the called pocket, then place or aim
    PutBall,     // place the cue ball at (getTarX, getTarY), then aim
    Aim,
  };

  /// Plays on that table by the table's rule. Both must outlive it.
  PoolAIBase(PoolTable& table, PoolAIHost& host) : table_(table), host_(host) {}
  virtual ~PoolAIBase() = default;

  /// For each match: as good as the player's level asks for or, in a networked match, as the server says in
  /// aiLv. maxStrength is the limit of the opponent's cue.
  void SetAILv(bool isNetVs, int playerLv, float maxStrength, int aiLv);

  void EnterThink() { pushout = giveUp = false; }
  Next HandleThink();

  /// The choice.
  float getAngle() const { return angle; }  // degrees
  float getStrength() const { return strength < maxStrength ? strength : maxStrength; }
  float getTarX() const { return tarx; }  // where to place a ball in hand
  float getTarY() const { return tary; }
  int GetTargetPocketId() const { return targetPocketId; }

  /// The searches behind HandleThink. With isTargetPocketPicked only pots into targetPocketId count.
  void think(bool isTargetPocketPicked);
  void thinkFreeball(bool isTargetPocketPicked);

  PoolRandom random;   // give it a seed to repeat the opponent's errors
  int difficulty = 2;  // 0 to 4; 4 makes no errors
  int targetPocketId = -1;

  /// For the match, which shows how the opponent turns the cue and draws it back.
  float aimAngle = 0, aiStrength = 0, pitch = 0, targetPitch = 0;
  int targetHoleId = -1;

 protected:
  /// Called when there is no pot: a chance to push out or to hand the turn back.
  virtual void CheckPushOut(const RoundState& state) {}

  bool pushout = false;
  bool giveUp = false;

 private:
  struct Choice {
    // 3 pot, 2 pot off a rail, 1 contact, 0 contact through whatever is in the way, -1 at random
    int level = -1;
    int pocket = -1;
    ShotFinder::Shot shot;
  };

  void Choose(const Choice& choice);
  Choice FindShot(ShotFinder& finder, bool isTargetPocketPicked, int maxlevel);
  Choice AddError(Choice choice);
  std::vector<int> Targets() const;
  bool MayPlace(float x, float y) const;
  bool PlaceForPot(ShotFinder& finder, bool isTargetPocketPicked);

  PoolTable& table_;
  PoolAIHost& host_;
  float maxStrength = PoolRule::MAX_STRENGTH;
  float angle = 0, strength = 0;
  float tarx = 0, tary = 0;
};

}  // namespace pool
