#pragma once
#include <functional>
#include <string_view>

#include "engine/base/Ref.h"

/// What a player goes through between the end of an online match and the next one, in this order:
///   "event banner"  after a win, over the table, before the menu
///   "rewards"       once the winner has got the coins
///   "level-up"      when `winData.isLevelUp`; with the rooms and cues that it opens
///   "credit bar"    when the opponent is no friend yet: what does the player think of them?
///   "rating"        once, after the first win
///   "advert"        every other time
/// The feature that owns a step hangs it in at start-up, and calls `goOn` when it has finished:
///   ResultSteps::Add("level-up", [](auto goOn) { ... });
/// A step that nobody has added is over at once.
class ResultSteps {
 public:
  using GoOn = std::function<void()>;

  static void Add(std::string_view name, std::function<void(GoOn)> step);
  static void Remove(std::string_view name);
  /// `goOn` comes once, and no more when its owner has gone.
  static void Run(std::string_view name, const Alive& owner, GoOn goOn);
};
