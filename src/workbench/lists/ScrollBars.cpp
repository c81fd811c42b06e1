/*
 * Keeps a scroll bar and a scrolling list in step, in both directions. Movement of the list
 * without a finger reaches the bar through a signal, and changes of the bar give the list a new
 * spring target. Both directions convert between distance and fraction with the same scroll range,
 * counted from the start position that Reset stores. A separate component sizes a widget to the
 * list's content.
 */
#include "workbench/lists/ScrollBars.h"

#include <algorithm>

void UIScrollView_HighVersion::LateUpdate(float dt) {
  oldPosition_ = node().position();
  ScrollView::LateUpdate(dt);
  if (!dragging() && node().position() != oldPosition_) onMomentumMove();
}

void UIWrapContentScrollBar::Start() {
  ScrollView->onMomentumMove.connect(*this, [this] { UpdateScrollbar(); });
  ScrollBar->onChange.connect(*this, [this](float) { OnScrollBarChange(); });
  ScrollBar->onPress.connect(*this, [this](bool down) {
    if (!down) OnScrollBarChange();
  });
}

void UIWrapContentScrollBar::LateUpdate(float) {
  // ItemNum starts at -1, which no row count equals, so the first call measures the list.
  if (ItemNum == WrapContent->Count()) return;
  ItemNum = WrapContent->Count();
  Reset();
}

float UIWrapContentScrollBar::ScrollRange() const {
  const Rect content = ScrollView->contentBounds(), view = ScrollView->viewAtStart();
  return std::max(0.0f, ScrollView->vertical ? content.h - view.h : content.w - view.w);
}

void UIWrapContentScrollBar::Reset() {
  mStartLocalPos = ScrollView->node().position();
  const Rect view = ScrollView->viewAtStart();
  const float viewLength = ScrollView->vertical ? view.h : view.w;
  // A view of 480 with a range of 720 gives a visible part of 480 / 1200 = 0.4. The minimum of 1
  // prevents division by zero.
  ScrollBar->set(/*value=*/0, viewLength / std::max(viewLength + ScrollRange(), 1.0f));
}

void UIWrapContentScrollBar::UpdateScrollbar() {
  const float range = ScrollRange();
  if (range <= 0) return;
  const Vec3 moved = ScrollView->node().position() - mStartLocalPos;
  // Scrolling forward moves a vertical list toward +y but a horizontal one toward -x, hence the
  // minus sign.
  const float value = std::clamp((ScrollView->vertical ? moved.y : -moved.x) / range, 0.0f, 1.0f);
  constexpr float kFollowFraction = 0.1f;  // of the remaining distance, in each step
  ScrollBar->set(ScrollBar->value + (value - ScrollBar->value) * kFollowFraction, ScrollBar->visiblePart);
}

void UIWrapContentScrollBar::OnScrollBarChange() {
  const float distance = ScrollRange() * ScrollBar->value;
  ScrollView->springTo(mStartLocalPos +
                       (ScrollView->vertical ? Vec3(0, distance, 0) : Vec3(-distance, 0, 0)));
}

void UIScrollBounds::Start() {
  const auto* list = wrapContent->node().above<ScrollView>();
  if (!list) return;
  const Rect content = list->contentBounds();
  Widget& widget = node().getOrAdd<Widget>();
  widget.size = {content.w, content.h};
  node().setWorldPosition(list->node().toWorld(Vec3(content.center(), 0)));
}
