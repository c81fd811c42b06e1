#pragma once
#include "core/base/Notice.h"
#include "engine/base/Ref.h"

/// Starts the online matches that the server has found, each of them once. A screen that introduces the
/// players can take over; the match then starts when the screen calls `Start`:
///   FoundMatch::SetScreen(*this);    // the screen has opened
///   FoundMatch::Start();             // the players have been introduced
///   FoundMatch::ClearScreen(*this);  // or the screen has closed before that
/// Without such a screen, a match starts as soon as it is found, because its fee has been paid. The matches
/// of a tournament start only from the bracket.
class FoundMatch {
 public:
  static void SetScreen(const Alive& screen);
  static void ClearScreen(const Alive& screen);
  static bool HasScreen();
  /// Returns whether a match runs, or a screen shows its search, its players, its result or the tournament's
  /// bracket. Reward counters and some dialogs wait until the player is back in the menu.
  static bool IsInMatch();
  /// `SetScreen` was called. The player is busy from now on, so challenges between friends end.
  static inline Notice<> onScreenSet;
  /// Call when the server has found a match.
  static void OnMatchFound();
  /// Starts the match that was found. Does nothing if there is none, or while another online match runs.
  static void Start();
};
