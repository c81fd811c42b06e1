#pragma once
#include <array>
#include <vector>

#include "data/tables/events/ActivityExchangeData.h"
#include "engine/tween/Tween.h"
#include "events/festival/CoinTaskList.h"
#include "ui/Countdown.h"
#include "ui/Tabs.h"
#include "ui/panel/DlgPanel.h"

/// A card with a prize. Flowers are the festival's coins: with enough of them, the player can take the prize.
class MidsummerTaskItem : public Component {
 public:
  enum class GetRewardStatus { None, Got, CanGet, CannotGet };
  FIELDS(Component, rewardSprite, countLabel, claim, got, light, room)
  Ref<Sprite> rewardSprite;
  Ref<Label> countLabel;
  Ref<Button> claim;
  Ref<Node> got;      ///< visible when the player has the prize
  Ref<Node> light;    ///< visible while the player can take the prize
  Vec2 room{96, 88};  ///< the image is as large as fits into this size

  void Create() override;
  void Init(const ActivityExchangeData& data);
  virtual void UpdateUi();
  bool CanGetReward() const { return Status() == GetRewardStatus::CanGet; }

 protected:
  virtual GetRewardStatus Status() const;
  int TimesTaken() const;  ///< how often the player has taken the prize
  void UpdateRewardSprite();
  const ActivityExchangeData* data_ = nullptr;
};

/// A prize with a price on its card.
class MidsummerPlainTaskItem : public MidsummerTaskItem {
 public:
  FIELDS(MidsummerTaskItem, frame, price, priceLabel, claimLabel)
  Ref<Sprite> frame;
  Ref<Node> price;                    ///< visible while the player has too few flowers
  Ref<Label> priceLabel, claimLabel;  ///< both show the price; `claimLabel` is on the button `claim`
  void UpdateUi() override;
};

/// A wreath around a special prize. The more prizes of its group the player has taken, the more flowers the
/// wreath shows. When the player has taken the whole group, the special prize can be taken, too.
class MidsummerStageTaskItem : public MidsummerTaskItem {
 public:
  FIELDS(MidsummerTaskItem, flowers, plate, nameLabel, progressLabel)
  std::array<Ref<Node>, 3> flowers;  ///< three groups of flowers on the wreath
  Ref<Node> plate;                   ///< contains the labels; hidden while the player can take the prize
  Ref<Label> nameLabel, progressLabel;
  void UpdateUi() override;

 protected:
  GetRewardStatus Status() const override;

 private:
  int TakenPrizes() const;
  int PrizesInGroup() const;
  int shownFlowers_ = -1;  ///< how many of `flowers` are visible; -1: not set yet
  Tween growAnimation_;
};

/// The page of midsummer: prizes and wreaths, and a second tab with the ways to earn flowers.
class MidsummerView : public Page {
 public:
  FIELDS(Page, tabs, items, coinNumLabel, leftTime, tasks, videoBtn, pitch)
  ACTIONS(Page, OnInfo, OnMoreFestivalCoin)
  Ref<Tabs> tabs;
  Ref<Node> items;  ///< the prizes, side by side
  Ref<Label> coinNumLabel;
  Ref<Countdown> leftTime;
  Ref<CoinTaskList> tasks;
  Ref<FestivalVideoBtn> videoBtn;
  float pitch = 188;  ///< distance between two prizes

  void Create() override;
  void Refresh() override;
  void OnInfo();
  void OnMoreFestivalCoin();

 protected:
  void Init() override;

 private:
  void LocateAvailableTask();
  void RemoveCardsFrom(size_t index);  ///< removes the card at `index` and all cards after it
  std::vector<Ref<MidsummerTaskItem>> taskItems_;
};

/// Midsummer's rules.
class FestivalInfoDlgCtr : public DlgPanel {};
