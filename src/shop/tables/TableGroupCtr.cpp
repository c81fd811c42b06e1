/*
 * Runs the row of tables in the shop. `TableScrollCtr` turns touches into calls of `Drag` and
 * `DragOver`. During a drag, only `middle_` follows the finger; `selectId_` changes on release,
 * and an animation then moves `middle_` to it. Each change of `middle_` by a drag or the animation
 * goes through `ShowAround`, where the cards derive their place, size, color and buttons from
 * their distance to the middle.
 */
#include "shop/tables/TableGroupCtr.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "analytics/Flurry.h"
#include "core/util/StrUtil.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/AssetData.h"
#include "data/records/PlayerData.h"
#include "data/tables/items/TableData.h"
#include "engine/input/Touch.h"
#include "net/DealMgr.h"
#include "net/NetMgr.h"
#include "ui/SpriteName.h"
#include "ui/host/UIMgr2D.h"

namespace {
constexpr float kPitch = 322;         // design units from the table in the middle to the next table
constexpr float kFarPitch = 200;      // design units between tables that are further away
constexpr float kMaxOverdrag = 0.3f;  // how far the row can be dragged beyond its ends, in tables
constexpr float kMinDrag = 133.4f;    // design units; a longer drag changes the table
// The tables that aren't in the middle are smaller and darker.
constexpr float kSmallScale = 0.62f;
constexpr Color kDarkColor{0.416f, 0.439f, 0.627f, 1};

bool IsInUse(int id) { return GameData::Instance().playerData.table_id == id; }
}  // namespace

// ---- a table

void TableItem::Create() {
  buy->onClick.connect(*this, [this] { OnBuy(); });
  use->onClick.connect(*this, [this] { TableGroupCtr::ChangeUsingTable(id_); });
}

void TableItem::UpdateUI(int tableId) {
  id_ = tableId;
  const TableData* table = TableData::GetTableDataById(tableId);
  node().setActive(table != nullptr);
  if (!table) return;
  picture->setSprite(fmt::format("tables:Table_icon{}", table->m_IconId));
  title->setSprite(fmt::format("tables:Table_name{}", table->m_IconId));
  const bool owned = GameData::Instance().assetData.IsOwnTable(*table);
  gift->setActive(!owned);
  giftNum->setText("+" + StrUtil::GetNumWithComma(Var::BUY_TABLE_GIFT_COIN));
  buy->node().setActive(!owned);
  use->node().setActive(owned);
  priceIcon->setSprite(SpriteName::CurrencyIcon(table->m_priceType));
  price->setText(StrUtil::GetNumWithComma(table->m_price));
  useWord->setText(IsInUse(tableId) ? "In use" : "Use");
  use->setClickable(!IsInUse(tableId));
}

void TableItem::PlaceAt(float distance) {
  const float tablesAway = std::abs(distance);
  const float aside = std::min(tablesAway, 1.0f);  // 0: in the middle, 1: the next table or beyond
  // The first step is wider than the others: a distance of 1 gives 322, and -2 gives -(322 + 200)
  // = -522.
  const float x = kPitch * aside + kFarPitch * std::max(tablesAway - 1, 0.0f);
  node().setPosition({distance < 0 ? -x : x, 16 * aside, 0});
  // Size, height and color change evenly over the first step. Halfway, at 0.5, the scale is 0.81.
  // Beyond the next table, they stay the same.
  node().setScale(std::lerp(1.0f, kSmallScale, aside));
  const auto dim = [aside](float dark) { return std::lerp(1.0f, dark, aside); };
  picture->color = title->color = {dim(kDarkColor.r), dim(kDarkColor.g), dim(kDarkColor.b), 1};
  // Neighbors are one table apart, so at most one card at a time shows its buttons.
  const bool isInMiddle = tablesAway < 0.3f;
  const bool owned = GameData::Instance().assetData.IsOwnTable(id_);
  buy->node().setActive(isInMiddle && !owned);
  gift->setActive(isInMiddle && !owned);
  use->node().setActive(isInMiddle && owned);
}

void TableItem::OnBuy() const {
  const TableData* table = TableData::GetTableDataById(id_);
  if (!table) return;
  if (DealMgr::Instance().CheckCanBuy(table->m_priceType, table->m_price))
    return DealMgr::Instance().BuyTable(id_);
  Flurry::LogStoreOpened(Flurry::CHARGESOURCE_TABLE);  // `CheckCanBuy` has opened the store
}

// ---- the carousel

void TableGroupCtr::Refresh() {
  for (size_t i = 0; i < cards.size(); ++i) {
    const TableData* table = TableData::Datas().At(int(i));
    cards[i]->UpdateUI(table ? table->m_id : -1);
  }
  if (selectId_ > LastIndex()) {  // the data table has become shorter
    selectId_ = LastIndex();
    // `middle_` must follow at once, or the row would be placed around a card that is now hidden.
    middle_ = float(selectId_);
  }
  // Must come after `UpdateUI`, which shows a button on each card with a table; `PlaceAt` hides
  // those away from the middle.
  ShowAround(middle_);
  UpdateUI_Page();
}

int TableGroupCtr::LastIndex() const {
  // With seven rows and five cards, the result is 4. An empty data table gives 0, so the index is
  // never negative and the upper limits in `Drag` and `DragOver` stay valid.
  return std::clamp(TableData::Datas().size(), 1, int(cards.size())) - 1;
}

void TableGroupCtr::UpdateUI_Page() {
  for (int i = 0; i < int(dots.size()); ++i) {
    dots[size_t(i)]->node().setActive(i <= LastIndex());
    dots[size_t(i)]->setSprite(i == selectId_ ? SpriteName::PAGE_UP : SpriteName::PAGE_DOWN);
    dots[size_t(i)]->size = Vec2(i == selectId_ ? 20 : 16);
  }
}

void TableGroupCtr::ShowAround(float middle) {
  middle_ = middle;
  for (size_t i = 0; i < cards.size(); ++i) cards[i]->PlaceAt(float(i) - middle);
}

void TableGroupCtr::Drag(float units) {
  // A length of 0 marks the start of a drag. A move that still runs has to stop here, because it
  // would go on setting `middle_` against the finger.
  if (dragLength_ == 0) {
    moveAnimation_.kill();
    lightAnimation_.kill();
    lightAnimation_ = tween(*this, alpha(*light), 0.0f, 0.1f);
  }
  dragLength_ += units;
  // Dragging to the left brings up the next table: -161 units raise `middle_` by 0.5. With five
  // tables, it stays between -0.3 and 4.3.
  ShowAround(std::clamp(middle_ - units / kPitch, -kMaxOverdrag, float(LastIndex()) + kMaxOverdrag));
}

void TableGroupCtr::DragOver() {
  // `Disable` and a touch without movement also lead here.
  if (dragLength_ == 0) return;
  // One drag changes the selection by one table at most, however long it is. After a shorter drag,
  // the row returns to the table it came from.
  if (std::abs(dragLength_) > kMinDrag)
    selectId_ = std::clamp(selectId_ + (dragLength_ < 0 ? 1 : -1), 0, LastIndex());
  dragLength_ = 0;
  UpdateUI_Page();
  moveAnimation_ =
      tween(*this, middle_, float(selectId_), 0.3f, [this](float middle) { ShowAround(middle); });
  // The lamp stays dark until the row has arrived.
  moveAnimation_.then([this] {
    lightAnimation_.kill();
    lightAnimation_ = tween(*this, alpha(*light), 1.0f, 0.25f);
  });
}

void TableGroupCtr::ChangeUsingTable(int tableId) {
  if (!TableData::GetTableDataById(tableId)) return;
  // The choice counts locally at once; the server is told afterwards, and its answer isn't awaited
  // here.
  GameData::Instance().playerData.table_id = tableId;
  PlayerData::onTableChanged.Invoke();
  NetMgr::Instance().ChangeTable(tableId);
  if (UIMgr2D::Exists()) UIMgr2D::Instance().UpdateUI_Out();  // refreshes all open screens
}

void TableScrollCtr::OnPress(bool down) {
  if (!down) tables->DragOver();
}
bool TableScrollCtr::OnDrag(Vec2 pixels) {
  // `Drag` divides by `kPitch`, so it needs design units and not pixels.
  tables->Drag(Touch::inUnitsOf(node(), pixels).x);
  return true;
}
