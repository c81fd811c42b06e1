#pragma once

/// Values that change during a match, online or offline.
struct RunningData {
  int curPlayId = 0;    ///< 0 or 1
  int winId = -1;       ///< -1: nobody yet
  float roundTime = 0;  ///< seconds left
  int play1Score = 0, play2Score = 0;

  void Init() { *this = {}; }
  /// The time left as a fraction of the whole round, 0 to 1.
  float RoundTimePrecent() const;
};
