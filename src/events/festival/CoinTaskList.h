#pragma once
#include <functional>

#include "data/tables/events/ActivityContentData.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Label.h"
#include "events/activity/ActivityState.h"
#include "ui/list/RowList.h"

/// A row of the list: a way to earn festival coins.
class FestivalGetCoinLimitItem : public Component {
 public:
  FIELDS(Component, title, progress, count, note, done, prize, amount, icon)
  Ref<Label> title, count;
  Ref<Slider> progress;
  Ref<Label> note;  ///< shown instead of the progress, for ways to earn coins that have no limit
  Ref<Node> done;   ///< shown instead of `prize` when the task is done for today
  Ref<Node> prize;  ///< contains `amount` and `icon`
  Ref<Label> amount;
  Ref<Sprite> icon;
};

/// Lists the ways to earn festival coins. A tap on a row opens the screen where the player can do that. Both
/// festivals use this list, each with its layout for the rows and its image of a coin.
class CoinTaskList : public Component {
 public:
  FIELDS(Component, activity, rows, row, coin, marksDone)
  int activity = 0;
  Ref<RowList> rows;
  std::string row;         ///< layout of a row
  std::string coin;        ///< image of a festival coin
  bool marksDone = false;  ///< ticks the tasks that are done for today; a tap on them does nothing

  /// Returns whether the player can earn coins now. If not, it shows a message. If this function
  /// isn't set, the player always can.
  std::function<bool()> canEarnCoins;

  void Create() override;
  void Show();
  void Refresh();  ///< updates the progress of the tasks
  /// Opens the coin store, whose packs also contain festival coins. On a device without a store, a message
  /// recommends the festival's tasks.
  static void OpenCoinStore();

 private:
  struct Row {
    const ActivityContentData* data;
    const char* title;
    const char* note;      ///< shown instead of the progress; null: the progress is shown
    void (*openScreen)();  ///< null: a tap does nothing
  };
  void Fill(FestivalGetCoinLimitItem& item, const Row& row) const;
  bool IsDone(const Row& row) const;
  std::vector<Row> rowData_;
};

/// Opens the dialog with the video ads, which also give festival coins. After the last video ad of a series,
/// the player must wait.
class FestivalVideoBtn : public Component {
 public:
  FIELDS(Component, activity, watch, amount, leftTime)
  int activity = 0;
  Ref<Node> watch;  ///< visible while the player can watch a video ad
  Ref<Label> amount, leftTime;

  std::function<bool()> canEarnCoins;  ///< as in `CoinTaskList`

  void Create() override;
  void Update(float dt) override;

 private:
  int64_t MsUntilNextVideo() const;
  int64_t lastRequestMs_ = 0;  ///< time of the last request to renew the task, device time
};
