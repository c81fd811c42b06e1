#pragma once
#include <array>
#include <vector>

#include "data/tables/events/ActivityExchangeData.h"
#include "dialogs/rewards/RewardStageDlg.h"
#include "events/festival/LetterItem.h"

/// Lets the player buy letters for festival coins, up to 99 of each.
class FestivalGetLetterDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, letters, coinNumLabel, costLabel, wordLabel, hint, buy, moreCoin)
  std::array<Ref<LetterChangeableItem>, 10> letters;
  Ref<Label> coinNumLabel, costLabel;
  Ref<Label> wordLabel;  ///< text of the button `buy`, such as "GET 2"
  Ref<Label> hint;
  Ref<Button> buy, moreCoin;

  void Create() override;
  /// `chosen`: letters that are selected when the dialog opens. `onBuySuccess` is called after the first
  /// purchase, unless the dialog closes before the server's answer.
  void ShowIn(const std::vector<int>& chosen, std::function<void()> onBuySuccess = {});
  void HideOver() override;

 private:
  void DeselectNewLetters();
  void CalcCost();
  void OnBuyLetter();
  void HandlePurchase(const std::vector<RewardItem1>& rewards);
  std::string Hint(const std::vector<int>& chosen) const;
  int64_t currCost_ = 0;
  std::array<int64_t, 10> ownedCounts_{};  ///< how many of each letter the player had at the last update
  std::function<void()> onBuySuccess_;
};

/// Shows a prize whose word is not complete, and the two ways to get the missing letters: open a letter box,
/// or buy them.
class FestivalGetMissingLetterDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, title, coinNumLabel, word, gap, mark, prize, amount, boxCost, missingCost, missingText,
         missingLetter, openBox, buyMissing, moreCoin)
  Ref<Label> title, coinNumLabel;
  Ref<LetterWord> word;
  Ref<Node> gap, mark;  ///< a glow and a question mark at the first missing letter
  Ref<Sprite> prize;
  Ref<Label> amount, boxCost, missingCost, missingText;
  Ref<LetterItem> missingLetter;
  Ref<Button> openBox, buyMissing, moreCoin;

  void Create() override;
  void ShowIn(const ActivityExchangeData& prize);
  void Refresh() override;

 private:
  void OnBuyMissing();
  const ActivityExchangeData* data_ = nullptr;
};

/// Lets the player exchange spare letters for festival coins.
class FestivalSellLetterDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, spare, letterItem, coinLabel, keep, max, exchange)
  std::array<Ref<LetterItem>, 2> spare;  ///< two images of the letter; the first only if two or more are sold
  Ref<LetterChangeableItem> letterItem;
  Ref<Label> coinLabel;
  Ref<Label> keep;  ///< how many of this letter the player keeps
  Ref<Button> max;  ///< chooses all
  Ref<Button> exchange;

  void Create() override;
  void ShowIn(int letter);

 private:
  void CalcCoin();
  void OnExchange();
  int letter_ = 0;
  int64_t ownedCount_ = 0;  ///< how many of this letter the player had when the dialog opened
};

/// Shows the letters from a letter box, and the word that they complete.
class FestivalGotLettersDlgCtr : public RewardStageDlg {
 public:
  FIELDS(RewardStageDlg, letters, complete, word, prize, amount, again, cost, take)
  static constexpr size_t kMaxLetters = 3;
  std::array<Ref<LetterItem>, kMaxLetters> letters;  ///< left, right, middle
  Ref<Node> complete;                                ///< contains the completed word and its prize
  Ref<LetterWord> word;
  Ref<Sprite> prize;
  Ref<Label> amount;
  Ref<Button> again;  ///< opens another letter box, for `cost` festival coins
  Ref<Label> cost;
  Ref<Label> take;  ///< text of the button that opens the page with the prizes

  void Create() override;
  void ShowIn(const std::vector<int>& got);
  void OnDone() override;  ///< opens the page with the prizes

 private:
  std::array<Vec3, kMaxLetters> positions_{}, scales_{};  ///< of `letters`, in the layout
  Tween growAnimation_;
};
