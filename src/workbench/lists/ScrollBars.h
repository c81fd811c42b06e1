#pragma once
#include "engine/ui/ScrollView.h"
#include "ui/list/RowList.h"

/// A scroll view that also signals while it moves without a finger, as after a drag.
class UIScrollView_HighVersion : public ScrollView {
 public:
  Signal<> onMomentumMove;
  void LateUpdate(float dt) override;

 private:
  Vec3 oldPosition_{0};
};

/// Connects a scroll bar with a RowList: the bar follows the list smoothly after the player has dragged the
/// list, and moves the list when the player drags the bar.
class UIWrapContentScrollBar : public Component {
 public:
  FIELDS(Component, ScrollView, WrapContent, ScrollBar)
  Ref<UIScrollView_HighVersion> ScrollView;
  Ref<RowList> WrapContent;
  Ref<::ScrollBar> ScrollBar;

  /// Measures the list again, and takes its present position as its start. Also called when the number of
  /// rows changes.
  void Reset();
  void Start() override;
  void LateUpdate(float dt) override;

 private:
  void UpdateScrollbar();
  void OnScrollBarChange();
  float ScrollRange() const;  ///< how far the list can move
  Vec3 mStartLocalPos{0};
  int ItemNum = -1;
};

/// Gives its node a widget as large as all rows of a list.
class UIScrollBounds : public Component {
 public:
  FIELDS(Component, wrapContent)
  Ref<RowList> wrapContent;
  void Start() override;
};
