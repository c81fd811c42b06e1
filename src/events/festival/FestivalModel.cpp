/*
 * Works out letter counts, prices and the state of prizes from `ActivityState` and the tables at
 * each call, without caching. `WordOf` turns a prize's cost into letters, `HasLetters` checks them
 * against the player's stock, and `MissingLetters` keeps the gaps. All stock is read through
 * `LetterNum`, so letters in `hiddenLetters` count nowhere here until `RevealLetters` runs.
 */
#include "events/festival/FestivalModel.h"

#include <algorithm>
#include <map>

#include "data/tables/events/ActivityGoodsPriceData.h"

int64_t FestivalModel::LetterNum(int letter) {
  return State().AmountOf(Var::FESTIVAL_ITEM_TYPE_ALPHABET, letter) -
         std::count(hiddenLetters.begin(), hiddenLetters.end(), letter);
}
void FestivalModel::RevealLetters() {
  // Cleared before the listeners run, or they would still read the reduced counts.
  hiddenLetters.clear();
  State().onChanged.Invoke();
}

int64_t FestivalModel::OpenLetterBoxCost() {
  const auto* price = State().PriceOf(Var::ACT_TN_OPEN_LETTERBOX_0_5);
  return price ? price->num : -1;
}

int FestivalModel::BuyingPrice(int letter) {
  const auto* row =
      ActivityGoodsPriceData::GetDataByRewardItem(Var::FESTIVAL_ITEM_TYPE_ALPHABET, letter, kActivity);
  return row && row->CostItem && row->CostItem->Type == Var::FESTIVAL_ITEM_TYPE_COIN ? row->CostItem->Num : 0;
}
int FestivalModel::SellingPrice(int letter) {
  const auto* row =
      ActivityGoodsPriceData::GetDataByCostItem(Var::FESTIVAL_ITEM_TYPE_ALPHABET, letter, kActivity);
  return row && row->GoodsItem ? row->GoodsItem->Num : 0;
}

FestivalModel::Word FestivalModel::WordOf(const ActivityExchangeData& prize) {
  Word word;
  // A cost of 2 adds the same id twice. The lower bound of 0 matters because a negative number
  // would become a huge `size_t`.
  for (const auto& cost : prize.CostItems)
    if (cost && cost->Type == Var::FESTIVAL_ITEM_TYPE_ALPHABET)
      word.insert(word.end(), size_t(std::max(cost->Num, 0)), cost->Id);
  return word;
}

std::vector<bool> FestivalModel::HasLetters(const Word& word, const Word& excluded) {
  std::map<int, int64_t> unused;
  for (const int letter : word) unused[letter] = LetterNum(letter);
  for (const int letter : excluded) --unused[letter];
  std::vector<bool> has;
  // Each place in the word uses up one letter, from the left. For the word {1, 2, 1} and one
  // letter of each, the result is true, true, false.
  for (const int letter : word) has.push_back(unused[letter]-- > 0);
  return has;
}

FestivalModel::Word FestivalModel::MissingLetters(const ActivityExchangeData& prize, const Word& excluded) {
  const Word word = WordOf(prize);
  const auto has = HasLetters(word, excluded);
  Word missing;
  for (size_t i = 0; i < word.size(); ++i)
    if (!has[i]) missing.push_back(word[i]);
  return missing;
}

std::vector<const ActivityExchangeData*> FestivalModel::Prizes() {
  std::vector<const ActivityExchangeData*> prizes;
  for (const auto& row : ActivityExchangeData::Datas())
    if (row.m_ActivityId == kActivity && row.ExchangeItems.size() == 1 && row.ExchangeItems[0])
      prizes.push_back(&row);
  const auto rank = [](const auto* prize) {
    return prize->m_Id == kGreatPrize ? 0 : prize->m_TopLimit >= 0 ? 1 : 2;
  };
  // The sort must be stable to keep the table's order among prizes of equal rank.
  std::stable_sort(prizes.begin(), prizes.end(),
                   [rank](auto* left, auto* right) { return rank(left) < rank(right); });
  return prizes;
}

bool FestivalModel::IsTaken(const ActivityExchangeData& prize) {
  return prize.m_TopLimit >= 0 && State().TimesExchanged(prize.m_Id) >= prize.m_TopLimit;
}
