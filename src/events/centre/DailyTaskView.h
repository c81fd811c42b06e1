#pragma once
#include <vector>

#include "events/centre/UITierItem.h"

/// A task of the day: claimed when it is done, swapped once when one doesn't like it.
class UIDailyTaskItem : public Component {
 public:
  FIELDS(Component, row, icon, sign, nameLabel, dspLabel, progress, countLabel, reward, collectBtn,
         refreshBtn)
  Ref<Sprite> row, icon;
  Ref<Label> sign;  ///< in place of the icon
  Ref<Label> nameLabel, dspLabel, countLabel;
  Ref<Slider> progress;
  Ref<UIRewardItem> reward;
  Ref<Button> collectBtn, refreshBtn;

  void Create() override;
  void Init(const EventModel::Task& task);
  int Id() const { return id_; }  ///< of its task; 0: none

  // ---- each ends what it did before
  void Put(float y);     ///< stands there, at once
  void Glide(float y);   ///< another one has made room
  void Spring(float y);  ///< a new one
  void Hide();           ///< shrinks away
  void Clear();

 private:
  int id_ = 0;
  Tween move_, size_;
};

/// Today's tasks. What is claimed or swapped shrinks away, and the others follow.
class DailyTaskView : public Component {
 public:
  FIELDS(Component, items, finishAllTasksLabel, leftTime)
  ACTIONS(Component, OnInfo)
  std::vector<Ref<UIDailyTaskItem>> items;
  Ref<Node> finishAllTasksLabel;
  Ref<Countdown> leftTime;  ///< until there are new ones
  static constexpr float kLeave = 0.35f;

  void Create() override;
  void Show();      ///< as things are, without a movement
  void UpdateUi();  ///< something has changed
  void OnInfo();
  void Update(float dt) override;

 private:
  void Place(bool moves);
  std::vector<float> slots_;  ///< y
  Tween leaving_;
  int64_t asked_ = 0;  ///< when the server was asked for new ones
};

/// How the event centre works.
class DailyTaskInfoDlgCtr : public DlgPanel {};
