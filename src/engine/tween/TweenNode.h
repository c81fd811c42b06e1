#pragma once
#include <memory>
#include <vector>

#include "engine/tween/Tween.h"

/// The tween behind a `Tween` handle: a value that changes, a delay, or a sequence of these. A callback may
/// restart or kill its tween, or destroy the owner, so compare `run` after each callback.
class TweenNode : public std::enable_shared_from_this<TweenNode> {
 public:
  std::shared_ptr<bool> owner;

  // for a value; without a property the tween is a delay
  Property property;
  TweenValue to, start;
  bool startKnown = false;  ///< `start` is set; each later run starts from it again
  Ease ease = Ease::QuadOut;
  Curve curve;
  double seconds = 0;

  // for a sequence: the members of a group run together, the groups one after the other
  bool isSequence = false;
  std::vector<std::vector<std::shared_ptr<TweenNode>>> groups;
  bool member = false;             ///< a sequence advances this tween, not `stepTweens`
  std::weak_ptr<TweenNode> whole;  ///< the sequence of a member

  double delay = 0;
  int loops = 1;
  bool realTime = false;
  std::function<void()> completed;

  // state
  bool running = false;
  bool began = false;  ///< the delay of this run is over
  uint32_t run = 0;    ///< changes with each restart and kill
  double time = 0;     ///< seconds since this loop started, including the delay
  int loop = 0;
  size_t group = 0;
  uint32_t lostParts = 0;   ///< axes that this run no longer changes, because a newer tween does
  uint64_t startOrder = 0;  ///< number of the start or restart; members have the number of their sequence
  int64_t startStep = 0;

  /// Returns the rest of `dt` when the tween has ended, and a negative number while it runs.
  double advance(double dt);
  /// Starts another run, and sets the start values again, those of the last member first. `birth` becomes the
  /// `startOrder`.
  void rewind(uint64_t birth);
  void showStart();  ///< sets the known start values, without starting another run
  void kill();
  /// Returns whether the tween is running, and its sequence too if it has one.
  bool alive() const;

 private:
  void begin();
  void apply(double part);
  void complete();
  double advanceValue(double dt);
  double advanceSequence(double dt);
  /// Called when the tween `newer` begins. Of the two, the one that was started first gives up the axes that
  /// both change.
  void yieldTo(TweenNode& newer);
  bool endless() const { return loops < 0; }
};
