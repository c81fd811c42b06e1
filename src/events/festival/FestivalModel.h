#pragma once
#include <vector>

#include "core/values/Var.h"
#include "data/tables/events/ActivityExchangeData.h"
#include "events/activity/ActivityState.h"

/// What the player has at the winter festival, and what can be made of it. All of it comes from
/// `ActivityState`.
struct FestivalModel {
  static constexpr int kActivity = Var::CUR_FESTIVAL_ACTIVITY_ID;
  static constexpr int kGreatPrize = 92;  ///< the row of CHRISTMAS
  static ActivityState& State() { return ActivityState::Of(kActivity); }

  static int64_t CoinNum() { return State().Has(Var::FESTIVAL_ITEM_TYPE_COIN); }
  static int64_t LetterNum(int letter);
  static int64_t OpenLetterBoxCost();  ///< below 0 until it is known
  static int BuyingPrice(int letter);  ///< festival coins for one; 0: not for sale
  static int SellingPrice(int letter);

  /// Letters by their ids, as a word reads.
  using Word = std::vector<int>;
  static Word WordOf(const ActivityExchangeData& prize);
  /// For each letter of the word whether it is there: one that is needed twice has to be there twice.
  /// `without`: as it was before these letters came.
  static std::vector<bool> Has(const Word& word, const Word& without = {});
  static Word MissingLetters(const ActivityExchangeData& prize, const Word& without = {});

  /// Letters that are the player's already, but still lie in the box that opens: until then nobody shows
  /// them.
  static inline Word sealed;
  static void RevealLetters();

  /// All prizes: the great one, those that can be had a few times, then those without end.
  static std::vector<const ActivityExchangeData*> Prizes();
  static bool IsTaken(const ActivityExchangeData& prize);  ///< as often as it can be
  static bool CanTake(const ActivityExchangeData& prize) {
    return !IsTaken(prize) && MissingLetters(prize).empty();
  }
};
