#pragma once

/// Values that change during a match, online or offline.
struct RunningData {
  int curPlayId = 0;                   ///< whose turn it is: 0 or 1
  int winId = -1;                      ///< who has won: 0 or 1; -1: the match isn't decided
  float roundTime = 0;                 ///< seconds left
  int play1Score = 0, play2Score = 0;  ///< matches that the players have won against each other

  void Init() { *this = {}; }
  /// Returns the remaining time as a fraction of the round's time, 0 to 1.
  float RoundTimePrecent() const;
};
