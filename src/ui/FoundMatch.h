#pragma once
#include "core/base/Notice.h"
#include "engine/base/Ref.h"

/// The one place where a match begins that the server has found, so that it begins once. A screen that shows
/// who meets whom takes it over while it is open, and starts it at the end of what it shows:
///   FoundMatch::ShownBy(*this);       // from now on
///   FoundMatch::Start();              // the players have been introduced
///   FoundMatch::NoLongerShownBy(*this);
/// With no such screen a match begins as soon as it is found: its fee has been paid. A tournament's begins
/// from the bracket alone.
class FoundMatch {
 public:
  static void ShownBy(const Alive& screen);
  static void NoLongerShownBy(const Alive& screen);
  static bool IsShown();
  /// From the search to the result. What else has come meanwhile waits for the menu.
  static bool IsInMatch();
  static inline Notice<> onShown;  ///< from now on no other way may lead to a table
  /// The server has found one.
  static void Found();
  /// Nothing when none waits, or while another online match runs.
  static void Start();
};
