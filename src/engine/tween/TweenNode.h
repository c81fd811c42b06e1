#pragma once
#include <memory>
#include <vector>

#include "engine/tween/Tween.h"

/// The running thing behind a `Tween` handle: a value that moves, a wait, a call, or a sequence of these.
class TweenNode : public std::enable_shared_from_this<TweenNode> {
 public:
  enum class Kind { Value, Wait, Call, Sequence };
  Kind kind = Kind::Value;
  std::shared_ptr<bool> owner;

  // value
  Property property;
  TweenValue to, start;
  bool startKnown = false, startGiven = false;
  Ease ease = Ease::QuadOut;
  Curve curve;
  float seconds = 0;
  std::function<void()> updated;

  // sequence: members of one group run together, groups follow each other
  std::vector<std::vector<std::shared_ptr<TweenNode>>> groups;
  std::weak_ptr<TweenNode> whole;  ///< the sequence that drives this one

  float delay = 0;
  int loops = 1;
  bool realTime = false;
  std::function<void()> completed;

  // state
  bool member = false;         ///< driven by a sequence, not by the list
  bool running = false, paused = false, finished = false;
  float time = 0;              ///< since the start of this loop, delay included
  int loop = 0;
  size_t group = 0;
  bool began = false;          ///< the value has been taken over
  uint32_t lostParts = 0;      ///< parts of the property that a newer tween took in this run
  uint64_t born = 0;           ///< order of start or restart; the newer wins

  /// Advances; returns the time left over, or a negative number while it still runs.
  float advance(float dt);
  /// Puts start values back, last member first, and begins anew.
  void rewind(uint64_t birth);
  float length() const;
  /// Still has a hold on its property.
  bool alive() const;
  void setBirth(uint64_t birth);

 private:
  void begin();
  void apply(float t);
  void complete();
  float advanceValue(float dt);
  float advanceSequence(float dt);
};
