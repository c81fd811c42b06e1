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
  void ChooseLookAngles();
  void LookAround();  ///< turns the cue from one of the `lookAngles` to the next, in phase Think
  void Think();
  void StartAim();
  void PutBall();
  void Aim(float dt);
  void MovePracticeStrokes();  ///< makes two short strokes that don't touch the ball
  void Pull(float dt);

  Match& match;
  Phase phase = Phase::None;
  float timeLeft = 0;        // s, in the phases Think and Aim
  float lookAngles[3] = {};  // degrees: the cue's angle at the start of the turn, then those of two balls
};
