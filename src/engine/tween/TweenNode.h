#pragma once
#include <memory>
#include <vector>

#include "engine/tween/Tween.h"

/// The running thing behind a `Tween` handle: a value that moves (or only time that passes), or a sequence of
/// these. Every callback may restart, kill or destroy what it belongs to, so `run` is compared after each of
/// them.
class TweenNode : public std::enable_shared_from_this<TweenNode> {
 public:
  std::shared_ptr<bool> owner;

  // value; without a property only time passes
  Property property;
  TweenValue to, start;
  bool startKnown = false;  ///< `start` is recorded and kept for every later run
  Ease ease = Ease::QuadOut;
  Curve curve;
  double seconds = 0;

  // sequence: members of one group run together, groups follow each other
  bool isSequence = false;
  std::vector<std::vector<std::shared_ptr<TweenNode>>> groups;
  bool member = false;             ///< driven by a sequence, not by the list
  std::weak_ptr<TweenNode> whole;  ///< that sequence

  double delay = 0;
  int loops = 1;
  bool realTime = false;
  std::function<void()> completed;

  // state
  bool running = false;
  bool began = false;  ///< in this run
  uint32_t run = 0;    ///< rises with each restart and kill
  double time = 0;     ///< since the start of this loop, delay included
  int loop = 0;
  size_t group = 0;
  uint32_t lostParts = 0;   ///< parts of the property that a newer tween took in this run
  uint64_t startOrder = 0;  ///< order of start or restart of the whole; the newer wins
  int64_t startStep = 0;

  /// Returns the time left over when it has ended, a negative number while it runs.
  double advance(double dt);
  /// Puts start values back, last member first, and begins anew.
  void rewind(uint64_t birth);
  void showStart();  ///< the recorded start values, without beginning anew
  void kill();
  /// Running, and so is the sequence it belongs to.
  bool alive() const;

 private:
  void begin();
  void apply(double part);
  void complete();
  double advanceValue(double dt);
  double advanceSequence(double dt);
  /// A newer tween begins on `taken`: gives up what both move.
  void yieldTo(TweenNode& newer);
  bool endless() const { return loops < 0; }
};
