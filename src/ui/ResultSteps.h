#pragma once
#include <functional>
#include <string_view>

#include "engine/base/Ref.h"

/// The steps between the end of an online match and the next match, in this order:
///   "event banner"  after a win: over the table, before the result screen
///   "rewards"       the result screen shows the winner, the coins and the experience
///   "level-up"      when `winData.isLevelUp`: the new level, and the rooms and cues that it opens
///   "credit bar"    lets the player rate the opponent; not for friends, nor after a win in a tournament
///   "rating"        asks the player to rate the game: once, after the first online win
///   "advert"        when there is no "rating"
/// The feature that owns a step adds it at start-up, and calls `onDone` when the step has finished:
///   ResultSteps::Add("level-up", [](auto onDone) { ... });
/// A step that no feature has added is skipped.
class ResultSteps {
 public:
  using Callback = std::function<void()>;

  static void Add(std::string_view name, std::function<void(Callback)> step);
  static void Remove(std::string_view name);
  /// Runs a step, then calls `onDone` once, unless `owner` has been destroyed.
  static void Run(std::string_view name, const Alive& owner, Callback onDone);
};
