#pragma once

class Match;

/// Plays the computer's turn with the movements of a person. The cue points at one ball and then at another,
/// the ball in hand is placed, and the cue turns fast and then corrects its aim. After two practice strokes,
/// the cue is pulled and shoots. Match::Computer() chooses the shot.
class ComputerTurn {
 public:
  explicit ComputerTurn(Match& match) : match(match) {}

  void Reset() { phase = Phase::None; }
  void Start();
  void Update(float dt);

 private:
  enum class Phase { None, Think, PutBall, Aim, Shoot };
  void ChooseLooks();
  void Look();  ///< turns the cue from one of the `looks` to the next, in phase Think
  void Think();
  void StartAim();
  void PutBall();
  void Aim(float dt);
  void Practise();
  void Pull(float dt);

  Match& match;
  Phase phase = Phase::None;
  float time = 0;
  float looks[3] = {};  // degrees: the cue's angle at the start of the turn, then those of two balls
};
