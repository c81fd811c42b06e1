#pragma once

class Match;

/// The balls that each player still has to play, as sets with a bit for each ball: they are lit on the table
/// and stand in the slots beside the players' names.
class BallsLeft {
 public:
  explicit BallsLeft(Match& match) : match(match) {}

  unsigned Of(int player) const;
  unsigned ToPlay() const;  ///< what the shooter may hit first: at 9-ball the lowest, unless it is a push-out
  void ShowBallLight();     ///< under these, when not all will do
  void UpdateBallSlot();    ///< of both players

 private:
  Match& match;
};
