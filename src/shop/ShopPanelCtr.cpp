/*
 * Shows the shop as a start page of department cards and one view for each of cues, tables and
 * boxes, with a single one active at a time. The department functions all go through
 * ShowDepartment, which stores the current one in department_, and Init calls that pointer to fill
 * the panel. Offers are the exception: their card leads to another panel through MenuLink. The
 * cards read their numbers from the player's assets and the data tables.
 */
#include "shop/ShopPanelCtr.h"

#include <fmt/format.h>

#include <algorithm>

#include "analytics/Flurry.h"
#include "core/sound/SoundManager.h"
#include "data/GameData.h"
#include "data/records/AssetData.h"
#include "data/tables/items/BoxData.h"
#include "data/tables/items/CueData.h"
#include "data/tables/items/TableData.h"
#include "engine/input/Touch.h"
#include "offers/promotions/PromotionPanelCtr.h"
#include "platform/Platform.h"
#include "ui/GameMgr.h"
#include "ui/MenuLink.h"
#include "ui/host/DlgPanelCtr.h"

namespace {
/// Sets the short text at the bottom of a department's card.
void SetInfo(const Button& card, const std::string& text) {
  // The card must have a child "rule" with a Label.
  card.node().find("rule")->get<Label>()->setText(text);
}
}  // namespace

// ---- departments

void ShopGroupCategoryCtr::UpdateUI() {
  const AssetData& assets = GameData::Instance().assetData;
  const auto showOwned = [](const Button& card, size_t owned, size_t all) {
    SetInfo(card, fmt::format("{} of {} yours", owned, all));
    // Owning 5 of 20 sets the bar to 0.25. An empty table gives 0 instead of a division by zero.
    card.node().find("bar")->get<Slider>()->setValue(all > 0 ? float(owned) / float(all) : 0);
  };
  showOwned(*cues, assets.cues.size(), size_t(CueData::Datas().size()));
  showOwned(*tables, assets.tables.size(), size_t(TableData::Datas().size()));
  int closedBoxes = 0;
  for (const BoxData& box : BoxData::Datas()) closedBoxes += assets.GetBoxNum(box.m_Id);
  SetInfo(*boxes, closedBoxes > 0 ? fmt::format("{} to open", closedBoxes) : "A cue piece in each");
  boxes->node().find("badge")->setActive(closedBoxes > 0);
  boxes->node().find("badge/caption")->get<Label>()->setText(std::to_string(closedBoxes));
  UpdateUI_Offers();
}

// Renews only the offer's countdown, once a second. The owned counts and the box badge change only
// through UpdateUI.
void ShopGroupCategoryCtr::Update(float dt) {
  if ((secondsSinceUpdate_ += dt) < 1) return;
  secondsSinceUpdate_ = 0;
  UpdateUI_Offers();
}

/// Shows the remaining time of the offer that ends first.
void ShopGroupCategoryCtr::UpdateUI_Offers() {
  // Stays null if the promotion panel doesn't exist or has no posters. Of two offers with the same
  // end, the earlier poster wins.
  const PromotionOffer* first = nullptr;
  if (const auto* panel = PromotionPanelCtr::Instance())
    for (const auto& poster : panel->Posters())
      if (!first || poster->Offer().end < first->end) first = &poster->Offer();
  SetInfo(*offers, first ? "Ends in " + first->TimeText() : "None right now");
}

// ---- the shop

void ShopPanelCtr::Open(bool showCue) {
  if (GameMgr::CanNextPanelShow()) DlgPanelCtr::Open<ShopPanelCtr>(0.5f, showCue);
}
void ShopPanelCtr::ShowPack() {
  if (GameMgr::CanNextPanelShow()) DlgPanelCtr::Open<ShopPanelCtr>(0.5f);
}

void ShopPanelCtr::Create() {
  SlideScreen::Create();
  categories->cues->onClick.connect(*this, [this] { OnCue(); });
  categories->tables->onClick.connect(*this, [this] { OnTable(); });
  categories->boxes->onClick.connect(*this, [this] { OnItem(); });
  categories->offers->onClick.connect(*this, [] {
    if (!MenuLink::IsRegistered("offers")) return Platform::ToastShort("No promotion available.");
    MenuLink::Open("offers");
    constexpr int kFromShop = 1;
    Flurry::FlurryLogEvent(Flurry::LTO_SHOW, kFromShop);
  });
}

// The department must be set before the panel is shown, because Init opens whatever department_
// points to.
void ShopPanelCtr::ShowIn(float duration, bool showCue) {
  department_ = showCue ? &ShopPanelCtr::OnCue : &ShopPanelCtr::OnCategory;
  ShowIn(duration);
}

void ShopPanelCtr::Init() {
  (this->*department_)();
  SoundManager::Instance().PlaySound2D(SoundManager::pop_up_ID);
}

void ShopPanelCtr::OnClose() {
  // Exists() comes first, so that Instance() is only called when there is a GameMgr.
  const bool inMatch = GameMgr::Exists() && GameMgr::Instance().IsInPlay();
  // During a match, closing leaves the shop from any department. Otherwise the first close in
  // Cues, for example, returns to the cards, and the second one closes the shop.
  if (inMatch || categories->node().activeSelf()) return SlideScreen::OnClose();
  OnCategory();
  // The next click on the close button closes the shop, so the second half of a double click must not count.
  touch().ignoreOutdatedClicks(node());
}

void ShopPanelCtr::ShowDepartment(Department department, const Component& view, const char* name) {
  // Remembered so that a later Init opens this department again, unless ShowIn has chosen another.
  department_ = department;
  for (const Component* other :
       {static_cast<Component*>(categories.get()), static_cast<Component*>(cues.get()),
        static_cast<Component*>(tables.get()), static_cast<Component*>(boxes.get())})
    if (other != &view) other->node().setActive(false);
  ShowAsInLayout(view.node());
  title->setText(name);
}

void ShopPanelCtr::OnCategory() {
  ShowDepartment(&ShopPanelCtr::OnCategory, *categories, "Shop");
  categories->UpdateUI();
}
void ShopPanelCtr::OnCue() {
  ShowDepartment(&ShopPanelCtr::OnCue, *cues, "Cues");
  cues->Show();
}
void ShopPanelCtr::OnTable() {
  ShowDepartment(&ShopPanelCtr::OnTable, *tables, "Tables");
  tables->Show();
}
void ShopPanelCtr::OnItem() {
  ShowDepartment(&ShopPanelCtr::OnItem, *boxes, "Boxes");
  boxes->UpdateUI();
}

// Updates only what is visible. A hidden view can wait, because its department function calls Show
// or UpdateUI when the player opens it.
void ShopPanelCtr::Refresh() {
  if (categories->node().activeSelf()) categories->UpdateUI();
  if (cues->node().activeSelf()) cues->Refresh();
  if (tables->node().activeSelf()) tables->Refresh();
  if (boxes->node().activeSelf()) boxes->UpdateUI();
}
