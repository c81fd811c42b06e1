#pragma once

class Match;

/// Finds out which balls each player still has to play. Lights them on the table, and shows them in the slots
/// beside the players' names.
class BallsLeft {
 public:
  explicit BallsLeft(Match& match) : match(match) {}

  /// Returns the balls that a player still has to play, as a set: bit 1 for ball 1, and so on.
  unsigned OfPlayer(int player) const;
  /// Lights the balls that the shooter may hit first. In 9-ball, this is only the lowest ball, and none
  /// during a push-out. In 8-ball, none is lit until the players have solids and stripes.
  void ShowBallLight();
  void UpdateBallSlot();  ///< fills the slots of both players

 private:
  Match& match;
};
