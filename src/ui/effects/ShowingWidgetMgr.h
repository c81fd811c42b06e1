#pragma once
#include <vector>

#include "engine/ui/Label.h"
#include "engine/ui/Widget.h"
#include "ui/BalanceLabel.h"

/// The small counter at the left edge that slides in, counts a granted item up, and slides out.
class UIShowingWidget : public Component {
 public:
  FIELDS(Component, itemSprite, numLabel, addNumLabel)
  Ref<Sprite> itemSprite;
  Ref<Label> numLabel, addNumLabel;

  static constexpr float TweenDuration = 0.4f, ShowingDuration = 1;

  /// `currNum` is what the player has now, the granted `num` included.
  void Show(int type, int id, int64_t num, int64_t currNum, Vec3 from, Vec3 to);

 private:
  void Count(int64_t prevNum, int64_t currNum);
};

/// What the player has been given flies home from the dialog that gave it: coins, gems and pieces into the
/// purse (`BalanceLabel`) that is in sight, other things to the menu's button that leads to them, and what
/// finds neither to a counter at the left edge. Dialogs call `OnGetReward` when they close, with the world
/// position of the item's icon.
class ShowingWidgetMgr : public Component {
 public:
  static ShowingWidgetMgr* Instance();

  /// False when nothing flies: things without a counter stay where they are.
  bool OnGetReward(int type, int id, int64_t num, Vec3 srcPos);
  /// The counter alone. It waits until a match and its result are over.
  void ShowWidget(int type, int id, int64_t num);
  void Update(float) override;

  /// How many of an item this device's player has, for kinds of things that only a feature knows (hamper and
  /// festival coins). Below 0: not its kind.
  static inline std::vector<int64_t (*)(int type, int id)> amounts;

 private:
  struct Given {
    int type, id;
    int64_t num;
  };
  size_t FreePlace() const;
  bool FlyToBalance(int type, int64_t num, Vec3 srcPos);
  Ref<BalanceLabel> BringForward(BalanceLabel& covered);
  void TakeBack();
  bool FlyToButton(int type, int id, Vec3 srcPos);
  Node& Fly(int type, int id, Vec3 from, Vec3 to);
  void ShowWidget(int type, int id, int64_t num, size_t place);
  /// From the top: what flies to a place, then the counter there.
  std::vector<Ref<Node>> places_;
  std::vector<Given> later_;
  struct StandIn {
    Ref<BalanceLabel> balance, covered;
    Sequence stay;
  };
  std::vector<StandIn> standIns_;
};
