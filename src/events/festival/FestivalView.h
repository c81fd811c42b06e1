#pragma once
#include <array>
#include <vector>

#include "events/festival/CoinTaskList.h"
#include "events/festival/LetterItem.h"
#include "ui/Countdown.h"
#include "ui/Tabs.h"
#include "ui/panel/DlgPanel.h"

/// The page of the winter festival: the letters of the alphabet that the player collects, the box that
/// contains new letters, and ways to earn coins.
class FestivalView : public Page {
 public:
  FIELDS(Page, letters, lamps, peeking, coinNumLabel, gingerbreadLabel, costLabel, leftTime, tasks, videoBtn,
         prizes, prizesNum)
  ACTIONS(Page, OnInfo, OnMoreFestivalCoin, OnOpenBox, OnViewPrize, OnOpenHamper)

  std::array<Ref<LetterItem>, 10> letters;
  std::vector<Ref<Sprite>> lamps;
  std::array<Ref<Node>, 3> peeking;  ///< letters that stick out of the letter box
  /// The player's festival coins, the player's gingerbread (which opens the festival's hamper), and how many
  /// festival coins it costs to open the letter box.
  Ref<Label> coinNumLabel, gingerbreadLabel, costLabel;
  Ref<Countdown> leftTime;
  Ref<CoinTaskList> tasks;
  Ref<FestivalVideoBtn> videoBtn;
  Ref<Node> prizes;      ///< a badge, visible while the player can take a prize
  Ref<Label> prizesNum;  ///< how many prizes the player can take

  void Create() override;
  void Update(float dt) override;
  void Refresh() override;

  void OnInfo();
  void OnMoreFestivalCoin();
  void OnOpenBox();
  void OnViewPrize();
  void OnOpenHamper();

 protected:
  void Init() override;

 private:
  void OnClickLetter(const LetterItem& letter);
  float time_ = 0;                   ///< seconds, for the movements of letters and lamps
  std::array<float, 3> peekingY_{};  ///< heights of the `peeking` letters in the layout
};

/// The festival's rules: a page about the letters, and a page about the coins.
class DDFestivalInfoDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, tabs)
  Ref<Tabs> tabs;

 protected:
  void Init() override { tabs->Open(); }
};
