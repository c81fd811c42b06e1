#pragma once
#include <vector>

#include "core/values/Var.h"
#include "data/tables/events/ActivityExchangeData.h"
#include "events/activity/ActivityState.h"

/// The player's coins, letters and prizes in the winter festival, read from `ActivityState`.
struct FestivalModel {
  static constexpr int kActivity = Var::CUR_FESTIVAL_ACTIVITY_ID;
  static constexpr int kGreatPrize = 92;  ///< id of the prize for CHRISTMAS
  static ActivityState& State() { return ActivityState::Of(kActivity); }

  static int64_t CoinNum() { return State().Has(Var::FESTIVAL_ITEM_TYPE_COIN); }
  static int64_t LetterNum(int letter);
  static int64_t OpenLetterBoxCost();  ///< below 0: unknown
  static int BuyingPrice(int letter);  ///< festival coins for a letter; 0: not for sale
  static int SellingPrice(int letter);

  /// The ids of a word's letters, in their order.
  using Word = std::vector<int>;
  static Word WordOf(const ActivityExchangeData& prize);
  /// Returns for each letter of the word whether the player has it. A letter that occurs twice is needed
  /// twice. `without`: letters that don't count, because the player has only just got them.
  static std::vector<bool> Has(const Word& word, const Word& without = {});
  static Word MissingLetters(const ActivityExchangeData& prize, const Word& without = {});

  /// Letters from a box that is still opening. The player has them already, but no screen shows them yet.
  static inline Word sealed;
  static void RevealLetters();

  /// Returns all prizes: first the great prize, then those with a limit, then those without.
  static std::vector<const ActivityExchangeData*> Prizes();
  static bool IsTaken(const ActivityExchangeData& prize);  ///< the player has reached the prize's limit
  static bool CanTake(const ActivityExchangeData& prize) {
    return !IsTaken(prize) && MissingLetters(prize).empty();
  }
};
