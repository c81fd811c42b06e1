#pragma once

#include <vector>

#include "pool/PoolAIHost.h"
#include "pool/PoolRandom.h"
#include "pool/PoolTable.h"
#include "pool/ShotFinder.h"

namespace pool {

/// The computer opponent. It takes the best kind of shot that is possible: a pot, a pot after a rail, a
/// direct contact, a contact after a rail, a shot at a ball behind others, or a random shot. For the first
/// four kinds, it adds an error to the aim that depends on its difficulty. If it has to break again after an
/// illegal break, and can pot a ball instead, this pot has no error.
///
/// This class only chooses the shot; the match plays it like a player's shot.
///
/// For each turn of the opponent, call EnterThink() and HandleThink(), then read the chosen shot.
class PoolAIBase {
 public:
  /// What the match does next in the opponent's turn.
  enum class Next {
    None,        // nothing: the opponent has handed the turn back
    PickPocket,  // show the called pocket, then place or aim
    PutBall,     // place the cue ball at (getTarX, getTarY), then aim
    Aim,
  };

  /// Plays on `table` by the table's rule. `table` and `host` must outlive this object.
  PoolAIBase(PoolTable& table, PoolAIHost& host) : table_(table), host_(host) {}
  virtual ~PoolAIBase() = default;

  /// Call for each match. Sets the difficulty from the player's level or, in an online match, to the server's
  /// aiLv. maxStrength: the hardest stroke with the opponent's cue, mm/s.
  void SetAILv(bool isNetVs, int playerLv, float maxStrength, int aiLv);

  void EnterThink() { pushout = giveUp = false; }
  Next HandleThink();

  /// The chosen shot.
  float getAngle() const { return angle; }  // degrees
  float getStrength() const { return strength < maxStrength ? strength : maxStrength; }
  float getTarX() const { return tarx; }  // where to place a ball in hand
  float getTarY() const { return tary; }
  int GetTargetPocketId() const { return targetPocketId; }

  /// The searches that HandleThink uses. With isTargetPocketPicked, they only accept pots into
  /// targetPocketId.
  void think(bool isTargetPocketPicked);
  void thinkFreeball(bool isTargetPocketPicked);

  PoolRandom random;   // set a seed to repeat the opponent's shots
  int difficulty = 2;  // 0 to 4; 4 makes no errors
  int targetPocketId = -1;

  /// Only for the match, while it shows how the opponent aims and pulls the cue.
  float aimAngle = 0, aiStrength = 0;
  float pitch = 0, targetPitch = 0;  // of the camera: degrees
  int targetHoleId = -1;             // unused

 protected:
  /// Called when no pot is possible. May set `pushout` or `giveUp`.
  virtual void CheckPushOut(const RoundState& state) {}

  bool pushout = false;  // the opponent pushes out with this shot
  bool giveUp = false;   // the opponent hands the turn back, see Next::None

 private:
  // The kinds of shots. A higher level is better. kContact: directly or after a rail; kBlockedContact: a shot
  // straight at a ball, although something is in the way.
  enum { kRandomShot = -1, kBlockedContact, kContact, kPotAfterRail, kPot };
  struct Choice {
    int level = kRandomShot;
    int pocket = -1;  // -1: the shot isn't a pot
    ShotFinder::Shot shot;
  };

  void SetChosenShot(const Choice& choice);
  Choice FindShot(ShotFinder& finder, bool isTargetPocketPicked, int maxlevel);
  Choice AddError(Choice choice);
  std::vector<int> LegalTargets() const;
  bool MayPlace(float x, float y) const;
  bool PlaceForPot(ShotFinder& finder, bool isTargetPocketPicked);

  PoolTable& table_;
  PoolAIHost& host_;
  float maxStrength = PoolRule::MAX_STRENGTH;
  float angle = 0, strength = 0;
  float tarx = 0, tary = 0;
};

}  // namespace pool
