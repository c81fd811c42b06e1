#pragma once
#include <vector>

#include "events/centre/UITierItem.h"

/// A daily task. The player claims its prize when it is done. Before that, the player can replace the task
/// once.
class UIDailyTaskItem : public Component {
 public:
  FIELDS(Component, row, icon, sign, nameLabel, dspLabel, progress, countLabel, reward, collectBtn,
         refreshBtn)
  Ref<Sprite> row, icon;
  Ref<Label> sign;  ///< a short text, for tasks without an icon
  Ref<Label> nameLabel, dspLabel, countLabel;
  Ref<Slider> progress;
  Ref<UIRewardItem> reward;
  Ref<Button> collectBtn, refreshBtn;

  void Create() override;
  void Init(const EventModel::Task& task);
  int Id() const { return id_; }  ///< id of the task; 0: none

  // ---- movements of the row
  void PlaceAt(float y);  ///< without animation; stops all movements
  void SlideTo(float y);
  void AppearAt(float y);
  void Disappear();
  void Clear();  ///< hides the row without animation

 private:
  int id_ = 0;
  Tween moveTween_, scaleTween_;
};

/// Today's tasks. A task that was claimed or replaced disappears, and the others move up.
class DailyTaskView : public Component {
 public:
  FIELDS(Component, items, finishAllTasksLabel, leftTime)
  ACTIONS(Component, OnInfo)
  std::vector<Ref<UIDailyTaskItem>> items;
  Ref<Node> finishAllTasksLabel;
  Ref<Countdown> leftTime;  ///< time until there are new tasks
  static constexpr float kDisappearSeconds = 0.35f;

  void Create() override;
  void Show();      ///< shows the current tasks, without animation
  void UpdateUi();  ///< shows changes, with animation
  void OnInfo();
  void Update(float dt) override;

 private:
  void ArrangeRows(bool isAnimated);
  std::vector<float> rowY_;  ///< y positions of the rows in the layout
  Tween disappearing_;
  int64_t lastRequestMs_ = 0;  ///< time of the last request for new tasks, device time
};

/// How the event centre works.
class DailyTaskInfoDlgCtr : public DlgPanel {};
