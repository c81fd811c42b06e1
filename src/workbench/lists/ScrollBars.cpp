#include "workbench/lists/ScrollBars.h"

#include <algorithm>

void UIScrollView_HighVersion::LateUpdate(float dt) {
  was_ = node().position();
  ScrollView::LateUpdate(dt);
  if (!dragging() && node().position() != was_) onMomentumMove();
}

void UIWrapContentScrollBar::Start() {
  ScrollView->onMomentumMove.connect(*this, [this] { UpdateScrollbar(); });
  ScrollBar->onChange.connect(*this, [this](float) { OnScrollBarChange(); });
  ScrollBar->onPress.connect(*this, [this](bool down) {
    if (!down) OnScrollBarChange();
  });
}

void UIWrapContentScrollBar::LateUpdate(float) {
  if (ItemNum == WrapContent->Count()) return;
  ItemNum = WrapContent->Count();
  Reset();
}

float UIWrapContentScrollBar::Way() const {
  const Rect all = ScrollView->contentBounds(), seen = ScrollView->viewAtStart();
  return std::max(0.0f, ScrollView->vertical ? all.h - seen.h : all.w - seen.w);
}

void UIWrapContentScrollBar::Reset() {
  mStartLocalPos = ScrollView->node().position();
  const Rect seen = ScrollView->viewAtStart();
  const float view = ScrollView->vertical ? seen.h : seen.w;
  ScrollBar->set(0, view / std::max(view + Way(), 1.0f));
}

void UIWrapContentScrollBar::UpdateScrollbar() {
  const float way = Way();
  if (way <= 0) return;
  const Vec3 moved = ScrollView->node().position() - mStartLocalPos;
  const float at = std::clamp((ScrollView->vertical ? moved.y : -moved.x) / way, 0.0f, 1.0f);
  ScrollBar->set(ScrollBar->value + (at - ScrollBar->value) * 0.1f, ScrollBar->visiblePart);
}

void UIWrapContentScrollBar::OnScrollBarChange() {
  const float way = Way() * ScrollBar->value;
  ScrollView->springTo(mStartLocalPos + (ScrollView->vertical ? Vec3(0, way, 0) : Vec3(-way, 0, 0)));
}

void UIScrollBounds::Start() {
  const auto* list = wrapContent->node().above<ScrollView>();
  if (!list) return;
  const Rect all = list->contentBounds();
  Widget& widget = node().getOrAdd<Widget>();
  widget.size = {all.w, all.h};
  node().setWorldPosition(list->node().toWorld(Vec3(all.center(), 0)));
}
