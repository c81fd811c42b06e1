#pragma once
#include <vector>

#include "data/tables/events/ActivityExchangeData.h"
#include "events/festival/LetterItem.h"
#include "ui/Countdown.h"
#include "ui/panel/DlgPanel.h"

/// A prize, the word that pays for it, and the way to it. The great one has a card of its own.
class FestivalPrizeItem : public Component {
 public:
  FIELDS(Component, card, prizeSprite, titleLabel, numLabel, letters, getLetterBtn, lackLabel, getPrizeBtn,
         received, room)
  Maybe<Sprite> card;  ///< green when it can be had
  Maybe<Sprite> prizeSprite;
  Maybe<Label> titleLabel, numLabel;
  Ref<LetterWord> letters;
  Ref<Button> getLetterBtn, getPrizeBtn;
  Ref<Label> lackLabel;
  Ref<Node> received;
  Vec2 room{88, 78};  ///< the picture fills it

  void Create() override;
  void Init(const ActivityExchangeData& data);

 private:
  void OnGetPrize();
  void OnGetLetter();
  const ActivityExchangeData* data_ = nullptr;
};

/// What letters buy.
class FestivalGetPrizeDlgCtr : public Page {
 public:
  FIELDS(Page, coinNumLabel, moreCoin, leftTime, nbCueItem, items, spare, pitch)
  Ref<Label> coinNumLabel;
  Ref<Button> moreCoin;
  Ref<Countdown> leftTime;
  Ref<FestivalPrizeItem> nbCueItem;
  Ref<Node> items;  ///< the other prizes, side by side
  Ref<Node> spare;  ///< the last card: letters that can be sold
  float pitch = 196;

  void Create() override;
  void Refresh() override;

 protected:
  void Init() override;

 private:
  std::vector<Ref<FestivalPrizeItem>> prizeItems_;
  std::vector<Ref<LetterItem>> spareItems_;
};
