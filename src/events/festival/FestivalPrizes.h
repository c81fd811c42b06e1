#pragma once
#include <vector>

#include "data/tables/events/ActivityExchangeData.h"
#include "events/festival/LetterItem.h"
#include "ui/Countdown.h"
#include "ui/panel/DlgPanel.h"

/// A prize, the word whose letters the player gives for it, and a button to take the prize or to get the
/// missing letters. The great prize has a different card.
class FestivalPrizeItem : public Component {
 public:
  FIELDS(Component, card, prizeSprite, titleLabel, numLabel, letters, getLetterBtn, lackLabel, getPrizeBtn,
         received, room)
  Maybe<Sprite> card;  ///< green if the player can take the prize
  Maybe<Sprite> prizeSprite;
  Maybe<Label> titleLabel, numLabel;
  Ref<LetterWord> letters;
  Ref<Button> getLetterBtn, getPrizeBtn;
  Ref<Label> lackLabel;  ///< how many letters are missing
  Ref<Node> received;    ///< visible when the player has taken the prize as often as possible
  Vec2 room{88, 78};     ///< the image is as large as fits into this size

  void Create() override;
  void Init(const ActivityExchangeData& data);

 private:
  void OnGetPrize();
  void OnGetLetter();
  const ActivityExchangeData* data_ = nullptr;
};

/// The page with all prizes for letters.
class FestivalGetPrizeDlgCtr : public Page {
 public:
  FIELDS(Page, coinNumLabel, moreCoin, leftTime, nbCueItem, items, spare, pitch)
  Ref<Label> coinNumLabel;
  Ref<Button> moreCoin;
  Ref<Countdown> leftTime;
  Ref<FestivalPrizeItem> nbCueItem;  ///< the great prize
  Ref<Node> items;                   ///< the other prizes, side by side
  Ref<Node> spare;                   ///< the last card: the player's letters, which can be sold
  float pitch = 196;                 ///< distance between two cards

  void Create() override;
  void Refresh() override;

 protected:
  void Init() override;

 private:
  std::vector<Ref<FestivalPrizeItem>> prizeItems_;
  std::vector<Ref<LetterItem>> spareItems_;
};
