#pragma once
#include <vector>

#include "core/values/Var.h"
#include "data/tables/events/ActivityExchangeData.h"
#include "events/activity/ActivityState.h"

/// The player's coins, letters and prizes in the winter festival, read from `ActivityState`.
struct FestivalModel {
  static constexpr int kActivity = Var::CUR_FESTIVAL_ACTIVITY_ID;
  static constexpr int kGreatPrize = 92;  ///< id of the prize for the letters of the word CHRISTMAS
  static ActivityState& State() { return ActivityState::Of(kActivity); }

  static int64_t CoinNum() { return State().AmountOf(Var::FESTIVAL_ITEM_TYPE_COIN); }
  static int64_t LetterNum(int letter);
  static int64_t OpenLetterBoxCost();   ///< festival coins; below 0: unknown
  static int BuyingPrice(int letter);   ///< festival coins that a letter costs; 0: not for sale
  static int SellingPrice(int letter);  ///< festival coins for a letter that the player sells

  using Word = std::vector<int>;  ///< ids of the letters, in the order of the word
  static Word WordOf(const ActivityExchangeData& prize);
  /// Returns for each letter of the word whether the player has it. A letter that occurs twice is needed
  /// twice. `excluded`: letters of the player that are ignored, for example to see what was missing before
  /// the player got them.
  static std::vector<bool> HasLetters(const Word& word, const Word& excluded = {});
  static Word MissingLetters(const ActivityExchangeData& prize, const Word& excluded = {});

  /// Letters from a box that is still opening. The server has added them already, but `LetterNum` doesn't
  /// count them, so that no screen shows them before the box is open.
  static inline Word hiddenLetters;
  static void RevealLetters();

  /// Returns all prizes: first the great prize, then prizes that the player can take a limited number of
  /// times, then prizes without a limit.
  static std::vector<const ActivityExchangeData*> Prizes();
  /// Returns whether the player has taken the prize as often as its limit allows.
  static bool IsTaken(const ActivityExchangeData& prize);
  static bool CanTake(const ActivityExchangeData& prize) {
    return !IsTaken(prize) && MissingLetters(prize).empty();
  }
};
