#pragma once

class Match;

/// Plays the computer's turn as a person would: a look at one ball and another, the ball placed, a sweep of
/// the cue with a correction, two practice strokes, a pull. What to shoot is the table's computer opponent's
/// business.
class ComputerTurn {
 public:
  explicit ComputerTurn(Match& match) : match(match) {}

  void Reset() { phase = Phase::None; }
  void Start();
  void Update(float dt);

 private:
  enum class Phase { None, Think, PutBall, Aim, Shoot };
  void ChooseLooks();
  void Look();  ///< while it thinks
  void Think();
  void StartAim();
  void PutBall();
  void Aim(float dt);
  void Practise();
  void Pull(float dt);

  Match& match;
  Phase phase = Phase::None;
  float time = 0;
  float looks[3] = {};  // angles: where the cue pointed, and the balls that it goes over
};
