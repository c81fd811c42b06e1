#pragma once

class Match;

/// The balls that each player still has to play, as sets with a bit for each ball: they are lit on the table
/// and stand in the slots beside the players' names.
class BallsLeft {
 public:
  explicit BallsLeft(Match& match) : match(match) {}

  unsigned Of(int player) const;
  void ShowBallLight();   ///< under what the shooter may play
  void UpdateBallSlot();  ///< of both players

 private:
  Match& match;
};
