#pragma once

class Match;

/// The call for a pocket before a shot at the deciding ball: whether one is due, and which it is.
class PocketCall {
 public:
  explicit PocketCall(Match& match) : match(match) {}

  void Reset();                   ///< a new rack, or the turn is over: the call itself holds for the shot
  void HandleTargetPocketPick();  ///< a turn begins

  void PickTargetPocket(int id);  ///< here, by the player or by the computer opponent
  void MarkTargetPocket(int id);  ///< by the other player, who is told nothing of it

  /// The shooter still has to call a pocket; a player at this device is told so.
  bool IsTargetPocketPicking() const { return targetPocketPicking; }
  bool NeedShowTargetPocketTip() const { return needShowTargetPocketTip; }
  int Called() const;  ///< for the shooter's next shot; -1: none

 private:
  int& TargetPocket() const;

  Match& match;
  bool targetPocketPicking = false, needShowTargetPocketTip = false;
};
