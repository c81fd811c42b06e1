#pragma once

class Match;

/// Finds out which balls each player still has to play. Lights them on the table, and shows them in the slots
/// beside the players' names.
class BallsLeft {
 public:
  explicit BallsLeft(Match& match) : match(match) {}

  /// Returns the balls that a player still has to play, as a set: bit 1 for ball 1, and so on.
  unsigned OfPlayer(int player) const;
  /// Lights the balls that the shooter has to play. Lights none during a push-out, and until the
  /// players have solids and stripes.
  void ShowBallLight();
  void UpdateBallSlot();  ///< fills the slots of both players

 private:
  Match& match;
};
