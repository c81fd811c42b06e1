#include "ui/drag/SimpleScrollDragPanel.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <utility>

#include "engine/base/Loop.h"
#include "engine/draw/Renderer.h"
#include "engine/input/Touch.h"
#include "engine/ui/Widget.h"

Vec2 SimpleScrollDragPanel::ToDesign(Vec2 pixels) const {
  return pixels * (480 / surfaceSize().y) / node().scale().x;
}

void SimpleScrollDragPanel::Init() {
  if (m_IsInited || !ResetItemsPosition()) return;
  m_IsInited = true;
  Loc(m_CenterId, false);
  ResetItems();
}

bool SimpleScrollDragPanel::ResetItemsPosition() {
  m_Items.clear();
  if (!containerTf) return false;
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

  const int n = ItemNum();
  const float s = float(itemSize);
  m_CenterId = n / 2;
  const int shown = itemSize ? width / itemSize : 0, half = shown / 2;
  if (IsItemRestrictInCenter) {
    m_Min = -s * float(n - 1 - m_CenterId);
    m_Max = s * float(m_CenterId);
  } else {
    m_Min = -s * float(n - half - m_CenterId);
    m_Max = -s * float(half - m_CenterId - (IsItemCenterInCenter ? 1 : 0));
  }
  for (int i = 0; i < n; ++i) m_Items[size_t(i)]->node().setX(SlotOf(i));
  return true;
}

float SimpleScrollDragPanel::SlotOf(int id) const {
  return (float(id - m_CenterId) + (IsItemCenterInCenter ? 0.0f : 0.5f)) * float(itemSize);
}

void SimpleScrollDragPanel::RestoreItemSlotPosition(ScrollItem& item) {
  const auto at = std::find(m_Items.begin(), m_Items.end(), &item);
  if (at != m_Items.end()) item.node().setX(SlotOf(int(at - m_Items.begin())));
}

void SimpleScrollDragPanel::ResetItems() {
  for (auto& item : std::vector(m_Items))
    if (item) item->_Reset();
}

Vec3 SimpleScrollDragPanel::PlaceFor(int id) const {
  const float at =
      std::clamp(-float(id - m_CenterId) * float(itemSize), std::min(m_Min, m_Max), std::max(m_Min, m_Max));
  Vec3 place = containerTf->position();
  if (horizontal) place.x = at;
  if (vertical) place.y = at;
  return place;
}

void SimpleScrollDragPanel::Loc(int id, bool isAnimation, float strength) {
  if (!containerTf) return;
  if (isAnimation) {
    SpringCtr::Begin(*containerTf, PlaceFor(id), strength).SetFinished([this] { OnFinishedLoc(); });
  } else {
    if (auto* spring = containerTf->get<SpringCtr>()) spring->setEnabled(false);
    containerTf->setPosition(PlaceFor(id));
  }
  m_CurSelectedId = id;
}

void SimpleScrollDragPanel::Loc() {
  if (!containerTf || !itemSize) return;
  const Vec3 at = containerTf->position();
  const float along = std::clamp(horizontal ? at.x : at.y, std::min(m_Min, m_Max), std::max(m_Min, m_Max));
  constexpr float kSnap = 13;
  Loc(GoodId(m_CenterId + int(std::round(-along / float(itemSize)))), true, kSnap);
}

void SimpleScrollDragPanel::Set2LocNear(int id, int dst) {
  if (id == m_CurSelectedId || !containerTf) return;
  containerTf->setPosition(PlaceFor(id < m_CurSelectedId ? id + dst : id - dst));
}

void SimpleScrollDragPanel::MoveBy(Vec2 delta) {
  if (!containerTf) return;
  Vec3 at = containerTf->position();
  if (horizontal) at.x += delta.x;
  if (vertical) at.y += delta.y;
  containerTf->setPosition(at);
}

void SimpleScrollDragPanel::_TouchDown() {
  auto* spring = containerTf ? containerTf->get<SpringCtr>() : nullptr;
  const bool flung = std::exchange(m_IsFlung, false);
  if (!spring || !spring->enabled()) return;
  // If the strip is about to stop and the pressed card stays under the finger, the press can click the card.
  // Otherwise the press only stops the strip.
  const Vec2 ahead(spring->Ahead());
  const Widget* then = touch().widgetAt(touch().point() - ahead / ToDesign(Vec2(1)));
  const bool arrives = glm::length(ahead) < float(itemSize) / 5 && then && touch().isPressed(then->node());
  if (flung && !arrives) touch().turnIntoDrag();
  spring->setEnabled(false);
}
void SimpleScrollDragPanel::_TouchUp() {
  if (!M_Fling()) Loc();
}
void SimpleScrollDragPanel::_Drag(Vec2 delta) {
  m_IsFlung = true;
  MoveBy(ToDesign(delta));
}
void SimpleScrollDragPanel::_Fling() { MoveBy(ToDesign(M_FlingVec()) * clockNow().realDt); }

ScrollItem* SimpleScrollDragPanel::FindItemIncludingInactive(std::string_view name) const {
  if (!containerTf || name.empty()) return nullptr;
  for (ScrollItem* item : containerTf->allBelow<ScrollItem>())
    if (item->node().name() == name) return item;
  return nullptr;
}

void SimpleScrollDragPanel::ItemsChanged() {
  const int selected = m_CurSelectedId;
  m_IsInited = false;
  Init();
  Loc(GoodId(selected), false);
}

bool SimpleScrollDragPanel::RemoveItem(std::string_view name) {
  const auto at = std::find_if(m_Items.begin(), m_Items.end(),
                               [&](auto& item) { return item && item->node().name() == name; });
  if (at == m_Items.end()) return false;
  if (const auto hidden = m_HiddenItemNames.find(name); hidden != m_HiddenItemNames.end())
    m_HiddenItemNames.erase(hidden);
  (*at)->node().destroy();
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
  if (!changed && m_IsInited) return true;
  const int selected = m_CurSelectedId;
  m_IsInited = false;
  Init();
  Loc(GoodId(selected), false);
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
int SimpleScrollDragPanel::GoodId(int id) const { return std::clamp(id, 0, std::max(0, ItemNum() - 1)); }
Vec2 SimpleScrollDragPanel::GetOffset() const {
  return containerTf ? Vec2(-containerTf->position().x, -containerTf->position().y) : Vec2(0);
}
