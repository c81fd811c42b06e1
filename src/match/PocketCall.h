#pragma once

class Match;

/// The called pocket. In some rooms, a player has to call a pocket before the shot at the last ball: the 8,
/// or the 9 in 9-ball.
class PocketCall {
 public:
  explicit PocketCall(Match& match) : match(match) {}

  void Reset();      ///< hides the marks
  void EndChoice();  ///< call when the aim ends; the mark of a called pocket stays visible during the shot
  /// Call when a turn begins. If the shooter has to call a pocket, marks all pockets.
  void HandleTargetPocketPick();

  void PickTargetPocket(int id);  ///< the player or the computer calls a pocket at this device
  void MarkTargetPocket(int id);  ///< the online opponent has called a pocket

  /// Returns whether the shooter still has to call a pocket.
  bool IsTargetPocketPicking() const { return targetPocketPicking; }
  /// Returns whether a person at this device still has to call a pocket.
  bool NeedShowTargetPocketTip() const { return needShowTargetPocketTip; }
  int CalledPocket() const;  ///< the pocket that the shooter has called; -1: none

 private:
  int& TargetPocket() const;

  Match& match;
  bool targetPocketPicking = false, needShowTargetPocketTip = false;
};
