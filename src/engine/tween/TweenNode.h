#pragma once
#include <memory>
#include <vector>

#include "engine/tween/Tween.h"

/// The tween behind a `Tween` handle: a value that changes, a delay, or a sequence of these. A callback may
/// restart or kill its tween, so compare `runId` after each callback.
class TweenNode : public std::enable_shared_from_this<TweenNode> {
 public:
  std::shared_ptr<bool> owner;

  // for a value; without a property the tween is a delay
  Property property;
  TweenValue to, start;
  bool hasStart = false;  ///< `start` is known; every run starts from this value
  Ease ease = Ease::QuadOut;
  Curve curve;
  double seconds = 0;

  // for a sequence: the tweens of a group run together, the groups one after the other
  bool isSequence = false;
  std::vector<std::vector<std::shared_ptr<TweenNode>>> groups;
  bool isMember = false;              ///< belongs to a sequence, which advances it instead of `stepTweens`
  std::weak_ptr<TweenNode> sequence;  ///< the sequence that this tween belongs to

  double delay = 0;
  int loops = 1;
  bool realTime = false;
  std::function<void()> completed;

  // state
  bool running = false;
  bool hasBegun = false;  ///< the delay is over in this run
  uint32_t runId = 0;     ///< changes with each `rewind` and `kill`
  double time = 0;        ///< seconds of the delay and of the current loop; for a sequence only of the delay
  int loop = 0;           ///< loops that are complete
  size_t group = 0;       ///< index of the group that is running
  uint32_t lostAxes = 0;  ///< axes that this run no longer changes, because a newer tween does
  uint64_t startOrder = 0;  ///< number of the start or restart; members have the number of their sequence
  int64_t startStep = 0;  ///< step of the last start; the tween advances for the first time in the next step

  /// Advances the tween by `dt` seconds. When the tween ends, returns how many of these seconds it didn't
  /// need. Returns a negative number while the tween runs.
  double advance(double dt);
  /// Starts another run, and sets the start values again: in a sequence, those of the last tween first.
  /// `order` becomes the `startOrder`.
  void rewind(uint64_t order);
  void applyStart();  ///< sets the property to the known start value, without starting another run
  void kill();
  /// Returns whether the tween is running, and its sequence too if it has one.
  bool alive() const;

 private:
  void begin();
  void apply(double progress);
  void complete();
  double advanceValue(double dt);
  double advanceSequence(double dt);
  /// Called when the tween `other` begins. If both tweens change the same axis, the tween that was started
  /// first no longer changes this axis.
  void resolveConflictWith(TweenNode& other);
  bool isEndless() const { return loops < 0; }
};
