/*
 * Lays out the items below `containerTf` in a row and scrolls by moving the container alone. Item
 * `m_CenterId` is the origin: its offset is 0, and each higher id needs an offset one `itemSize`
 * lower. `Init` collects and places the items; methods that change the strip clear `m_IsInited` to
 * run it again. A drag or fling moves the container without limits, then `Loc` picks the nearest
 * item and a SpringCtr pulls the strip there.
 */
#include "ui/drag/SimpleScrollDragPanel.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <utility>

#include "engine/base/Loop.h"
#include "engine/draw/Renderer.h"
#include "engine/input/Touch.h"
#include "engine/ui/Widget.h"

Vec2 SimpleScrollDragPanel::ToDesignUnits(Vec2 pixels) const {
  constexpr float kScreenHeight = 480;  // design units
  // On a surface 960 pixels high and with a node scale of 0.5, 10 pixels become 10 * 0.5 / 0.5 =
  // 10 units.
  return pixels * (kScreenHeight / surfaceSize().y) / node().scale().x;
}

void SimpleScrollDragPanel::Init() {
  // Without items, `m_IsInited` stays false, so a later call tries again.
  if (m_IsInited || !ResetItemsPosition()) return;
  m_IsInited = true;
  Loc(m_CenterId, /*isAnimation=*/false);
  ResetItems();
}

bool SimpleScrollDragPanel::ResetItemsPosition() {
  m_Items.clear();
  if (!containerTf) return false;
  // An enabled spring would pull the container away from 0 again.
  if (auto* spring = containerTf->get<SpringCtr>()) spring->setEnabled(false);
  containerTf->setPosition({0, 0, 0});
  std::vector<ScrollItem*> found;
  containerTf->allBelow(found);
  std::erase_if(found, [&](auto* item) { return m_HiddenItemNames.contains(item->node().name()); });
  if (found.empty()) return false;
  std::sort(found.begin(), found.end(), [](auto* a, auto* b) {
    return a->id != b->id ? a->id < b->id : a->node().name() < b->node().name();
  });
  m_Items.assign(found.begin(), found.end());

  const int count = ItemNum();
  const float size = float(itemSize);
  m_CenterId = count / 2;
  if (IsItemRestrictInCenter) {
    // With 5 items of size 250, `m_CenterId` is 2 and the limits are -500 and 500, the offsets of
    // items 4 and 0.
    m_Min = -size * float(count - 1 - m_CenterId);
    m_Max = size * float(m_CenterId);
  } else {  // the strip stops when its first or last item is near the edge of the visible part
    const int visibleCount = itemSize ? width / itemSize : 0, half = visibleCount / 2;
    // With 10 items of size 250 and width 800, `half` is 1 and `m_CenterId` is 5, so `m_Min` is
    // -1000.
    m_Min = -size * float(count - half - m_CenterId);
    m_Max = -size * float(half - m_CenterId - (IsItemCenterInCenter ? 1 : 0));
  }
  for (int i = 0; i < count; ++i) m_Items[size_t(i)]->node().setX(ItemX(i));
  return true;
}

float SimpleScrollDragPanel::ItemX(int id) const {
  return (float(id - m_CenterId) + (IsItemCenterInCenter ? 0.0f : 0.5f)) * float(itemSize);
}

void SimpleScrollDragPanel::RestoreItemSlotPosition(ScrollItem& item) {
  const auto at = std::find(m_Items.begin(), m_Items.end(), &item);
  if (at != m_Items.end()) item.node().setX(ItemX(int(at - m_Items.begin())));
}

void SimpleScrollDragPanel::ResetItems() {
  for (auto& item : std::vector(m_Items))  // a copy, so that `_Reset` may add or remove items
    if (item) item->_Reset();
}

float SimpleScrollDragPanel::ClampOffset(float offset) const {
  // With few items the limits can be swapped, but `std::clamp` needs them in order. One item of
  // size 250 in a width of 1000 gives `m_Min` 250 and `m_Max` -250.
  return std::clamp(offset, std::min(m_Min, m_Max), std::max(m_Min, m_Max));
}

Vec3 SimpleScrollDragPanel::StripPositionFor(int id) const {
  const float offset = ClampOffset(-float(id - m_CenterId) * float(itemSize));
  Vec3 position = containerTf->position();
  if (horizontal) position.x = offset;
  if (vertical) position.y = offset;
  return position;
}

// The id counts as selected at once, even while the strip still moves. It is stored unclamped, so
// callers that aren't sure of it pass it through `GoodId`. `OnFinishedLoc` runs only after an
// animated move.
void SimpleScrollDragPanel::Loc(int id, bool isAnimation, float strength) {
  if (!containerTf) return;
  if (isAnimation) {
    SpringCtr::Begin(*containerTf, StripPositionFor(id), strength).SetFinished([this] { OnFinishedLoc(); });
  } else {
    if (auto* spring = containerTf->get<SpringCtr>()) spring->setEnabled(false);
    containerTf->setPosition(StripPositionFor(id));
  }
  m_CurSelectedId = id;
}

void SimpleScrollDragPanel::Loc() {
  if (!containerTf || !itemSize) return;
  const Vec3 position = containerTf->position();
  const float offset = ClampOffset(horizontal ? position.x : position.y);
  // With `m_CenterId` 2 and size 250, an offset of -300 gives 2 + round(1.2) = 3.
  const int nearestId = m_CenterId + int(std::round(-offset / float(itemSize)));
  constexpr float kSnapStrength = 13;
  Loc(GoodId(nearestId), /*isAnimation=*/true, kSnapStrength);
}

void SimpleScrollDragPanel::Set2LocNear(int id, int dst) {
  // `Loc(id)` makes `id` the selected one, so a call after it would end here.
  if (id == m_CurSelectedId || !containerTf) return;
  // With item 5 selected, `id` 2 and `dst` 1, the strip jumps to item 3.
  containerTf->setPosition(StripPositionFor(id < m_CurSelectedId ? id + dst : id - dst));
}

void SimpleScrollDragPanel::MoveBy(Vec2 delta) {
  if (!containerTf) return;
  Vec3 position = containerTf->position();
  if (horizontal) position.x += delta.x;
  if (vertical) position.y += delta.y;
  containerTf->setPosition(position);
}

void SimpleScrollDragPanel::_TouchDown() {
  auto* spring = containerTf ? containerTf->get<SpringCtr>() : nullptr;
  // Reset before the early return, so that the flag describes one press only.
  const bool wasDragged = std::exchange(m_WasDragged, false);
  if (!spring || !spring->enabled()) return;
  // While the strip still moves after a drag, a press can click an item only if the strip is about to stop
  // and the item stays under the finger. Otherwise the press only stops the strip.
  const Vec2 remaining(spring->RemainingOffset());  // design units
  const bool isAboutToStop = glm::length(remaining) < float(itemSize) / 5;
  // `ToDesignUnits(Vec2(1))` is the size of one pixel in design units, so dividing by it converts
  // back to pixels.
  const Vec2 remainingPixels = remaining / ToDesignUnits(Vec2(1));
  // The item that would be under the finger when the strip stops: it is still `remainingPixels` away.
  const Widget* finallyPressed = touch().widgetAt(touch().point() - remainingPixels);
  const bool canClick = isAboutToStop && finallyPressed && touch().isPressed(finallyPressed->node());
  if (wasDragged && !canClick) touch().turnIntoDrag();
  // The interrupted move never reports `OnFinishedLoc`, because the next `Begin` drops its
  // callback.
  spring->setEnabled(false);
}
void SimpleScrollDragPanel::_TouchUp() {
  // After a fling, `_FlingEnd` does the snapping instead.
  if (!M_Fling()) Loc();
}
void SimpleScrollDragPanel::_Drag(Vec2 delta) {
  m_WasDragged = true;
  MoveBy(ToDesignUnits(delta));
}
void SimpleScrollDragPanel::_Fling() { MoveBy(ToDesignUnits(M_FlingVec()) * clockNow().realDt); }

// Searches the container, because `m_Items` lacks the hidden items.
ScrollItem* SimpleScrollDragPanel::FindItemIncludingInactive(std::string_view name) const {
  if (!containerTf || name.empty()) return nullptr;
  for (ScrollItem* item : containerTf->allBelow<ScrollItem>())
    if (item->node().name() == name) return item;
  return nullptr;
}

void SimpleScrollDragPanel::ArrangeItems() {
  // Saved first, because `Init` selects the middle item.
  const int selected = m_CurSelectedId;
  m_IsInited = false;
  Init();
  Loc(GoodId(selected), /*isAnimation=*/false);
}

bool SimpleScrollDragPanel::RemoveItem(std::string_view name) {
  const auto at = std::find_if(m_Items.begin(), m_Items.end(),
                               [&](auto& item) { return item && item->node().name() == name; });
  if (at == m_Items.end()) return false;
  if (const auto hidden = m_HiddenItemNames.find(name); hidden != m_HiddenItemNames.end())
    m_HiddenItemNames.erase(hidden);
  (*at)->node().destroy();
  // Unlike `ArrangeItems`, this doesn't restore the selection: if items remain, `Init` selects the
  // middle one.
  m_IsInited = false;
  Init();
  return true;
}

bool SimpleScrollDragPanel::SetItemActive(std::string_view name, bool active) {
  ScrollItem* item = FindItemIncludingInactive(name);
  if (!item) return false;
  const bool changed =
      active ? m_HiddenItemNames.erase(std::string(name)) > 0 : m_HiddenItemNames.emplace(name).second;
  item->node().setActive(active);
  // The strip already has the right items, so a new layout would only interrupt its movement.
  if (!changed && m_IsInited) return true;
  const int selected = m_CurSelectedId;
  m_IsInited = false;
  Init();
  Loc(GoodId(selected), /*isAnimation=*/false);
  return true;
}

ScrollItem* SimpleScrollDragPanel::GetScrollItem(int loc) const {
  return loc >= 0 && loc < ItemNum() ? m_Items[size_t(loc)].get() : nullptr;
}
int SimpleScrollDragPanel::PositionOf(int itemId) const {
  for (int i = 0; i < ItemNum(); ++i)
    if (m_Items[size_t(i)] && m_Items[size_t(i)]->id == itemId) return i;
  return -1;
}
// An empty strip gives 0, which is not a valid position, so `GetScrollItem` returns null for it.
int SimpleScrollDragPanel::GoodId(int id) const { return std::clamp(id, 0, std::max(0, ItemNum() - 1)); }
Vec2 SimpleScrollDragPanel::GetOffset() const {
  return containerTf ? Vec2(-containerTf->position().x, -containerTf->position().y) : Vec2(0);
}
