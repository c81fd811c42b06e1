#pragma once

class PoolCtr;

/// Plays the computer's turn as a person would: a look, the ball placed, a sweep of the cue with a
/// correction, a pause, a pull. What to shoot is the table's computer opponent's business.
class ComputerTurn {
 public:
  explicit ComputerTurn(PoolCtr& match) : match(match) {}

  void Reset() { phase = Phase::None; }
  void Start();
  void Update(float dt);

 private:
  enum class Phase { None, Think, PutBall, Aim, Shoot };
  void Think();
  void StartAim();
  void PutBall();
  void Aim(float dt);
  void Pull(float dt);

  PoolCtr& match;
  Phase phase = Phase::None;
  float time = 0;
};
