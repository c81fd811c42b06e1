#pragma once
#include <functional>

#include "data/tables/events/ActivityContentData.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Label.h"
#include "events/activity/ActivityState.h"
#include "ui/list/RowList.h"

/// One way to earn festival coins.
class FestivalGetCoinLimitItem : public Component {
 public:
  FIELDS(Component, title, progress, count, note, done, prize, amount, icon)
  Ref<Label> title, count;
  Ref<Slider> progress;
  Ref<Label> note;  ///< in place of the progress, for what has no end
  Ref<Node> done, prize;
  Ref<Label> amount;
  Ref<Sprite> icon;
};

/// What brings festival coins, and the way there: a tap on a row leads to where it is done. Both festivals
/// have it, each with its own rows and its own coin.
class CoinTaskList : public Component {
 public:
  FIELDS(Component, activity, rows, row, coin, marksDone)
  int activity = 0;
  Ref<RowList> rows;
  std::string row;         ///< layout
  std::string coin;        ///< picture
  bool marksDone = false;  ///< ticks what is done for today; a tap there does nothing

  /// Says whether coins can be earned now, and tells the player if not.
  std::function<bool()> mayEarn;

  void Create() override;
  void Show();     ///< from the beginning
  void Refresh();  ///< something was counted
  /// The store, whose packs bring festival coins. A device without one has only the tasks, and says so.
  static void MoreCoins();

 private:
  struct Row {
    const ActivityContentData* data;
    const char* title;
    const char* note;  ///< in place of the progress: one of those that are always there
    void (*go)();
  };
  void Fill(FestivalGetCoinLimitItem& item, const Row& row) const;
  bool IsDone(const Row& row) const;
  std::vector<Row> list_;
};

/// Plays a film for festival coins; then one waits for the next.
class FestivalVideoBtn : public Component {
 public:
  FIELDS(Component, activity, watch, amount, leftTime)
  int activity = 0;
  Ref<Node> watch;
  Ref<Label> amount, leftTime;

  std::function<bool()> mayEarn;

  void Create() override;
  void Update(float dt) override;

 private:
  int64_t Left() const;  ///< ms until the next film
  int64_t asked_ = 0;    ///< when the server was asked to renew it
};
