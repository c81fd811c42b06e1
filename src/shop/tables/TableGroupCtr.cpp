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
// Distances in design units: from the middle to the next table, from there to each further table.
constexpr float kPitch = 322, kBeyond = 200;
constexpr float kSmall = 0.62f;
constexpr float kTurn = 133.4f;  // a longer drag changes the table: design units, 200 pixels at 720 lines
constexpr Color kDark{0.416f, 0.439f, 0.627f, 1};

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
  priceIcon->setSprite(SpriteName::Money(table->m_priceType));
  price->setText(StrUtil::GetNumWithComma(table->m_price));
  useWord->setText(IsInUse(tableId) ? "In use" : "Use");
  use->setClickable(!IsInUse(tableId));
}

void TableItem::Stand(float away) {
  const float far = std::abs(away), near = std::min(far, 1.0f);
  const float x = kPitch * near + kBeyond * std::max(far - 1, 0.0f);
  node().setPosition({away < 0 ? -x : x, 16 * near, 0});
  node().setScale(1 - (1 - kSmall) * near);
  const auto dim = [near](float dark) { return 1 - (1 - dark) * near; };
  picture->color = title->color = {dim(kDark.r), dim(kDark.g), dim(kDark.b), 1};
  const bool chosen = far < 0.3f;
  const bool owned = GameData::Instance().assetData.IsOwnTable(id_);
  buy->node().setActive(chosen && !owned);
  gift->setActive(chosen && !owned);
  use->node().setActive(chosen && owned);
}

void TableItem::OnBuy() const {
  const TableData* table = TableData::GetTableDataById(id_);
  if (!table) return;
  if (DealMgr::Instance().CheckCanBuy(table->m_priceType, table->m_price))
    return DealMgr::Instance().BuyTable(id_);
  Flurry::LogStoreOpened(Flurry::CHARGESOURCE_TABLE);
}

// ---- the carousel

void TableGroupCtr::Refresh() {
  for (size_t i = 0; i < cards.size(); ++i) {
    const TableData* table = TableData::Datas().At(int(i));
    cards[i]->UpdateUI(table ? table->m_id : -1);
  }
  if (selectId_ > Last()) place_ = float(selectId_ = Last());  // the data table has become shorter
  Stand(place_);
  UpdateUI_Page();
}

int TableGroupCtr::Last() const { return std::clamp(TableData::Datas().size(), 1, int(cards.size())) - 1; }

void TableGroupCtr::UpdateUI_Page() {
  for (int i = 0; i < int(dots.size()); ++i) {
    dots[size_t(i)]->node().setActive(i <= Last());
    dots[size_t(i)]->setSprite(i == selectId_ ? SpriteName::PAGE_UP : SpriteName::PAGE_DOWN);
    dots[size_t(i)]->size = Vec2(i == selectId_ ? 20 : 16);
  }
}

void TableGroupCtr::Stand(float place) {
  place_ = place;
  for (size_t i = 0; i < cards.size(); ++i) cards[i]->Stand(float(i) - place);
}

void TableGroupCtr::Drag(float units) {
  if (way_ == 0) {
    moving_.kill();
    shining_.kill();
    shining_ = tween(*this, alpha(*light), 0.0f, 0.1f);
  }
  way_ += units;
  Stand(std::clamp(place_ - units / kPitch, -0.3f, float(Last()) + 0.3f));
}

void TableGroupCtr::DragOver() {
  if (way_ == 0) return;
  if (std::abs(way_) > kTurn) selectId_ = std::clamp(selectId_ + (way_ < 0 ? 1 : -1), 0, Last());
  way_ = 0;
  UpdateUI_Page();
  moving_ = tween(*this, place_, float(selectId_), 0.3f, [this](float place) { Stand(place); });
  moving_.then([this] {
    shining_.kill();
    shining_ = tween(*this, alpha(*light), 1.0f, 0.25f);
  });
}

void TableGroupCtr::ChangeUsingTable(int tableId) {
  if (!TableData::GetTableDataById(tableId)) return;
  GameData::Instance().playerData.table_id = tableId;
  PlayerData::onTableChanged.Invoke();
  NetMgr::Instance().ChangeTable(tableId);
  if (UIMgr2D::Exists()) UIMgr2D::Instance().UpdateUI_Out();
}

void TableScrollCtr::OnPress(bool down) {
  if (!down) tables->DragOver();
}
bool TableScrollCtr::OnDrag(Vec2 pixels) {
  tables->Drag(Touch::inUnitsOf(node(), pixels).x);
  return true;
}
