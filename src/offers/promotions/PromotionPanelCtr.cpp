/*
 * Gets the offers from the server, downloads their posters one after the other and shows them in a
 * strip that turns sideways. `OnResponse` fills `packages_`, `DownloadPromotDlg` empties it, and
 * both downloaded posters and the coin offer enter through `AddPoster`. `promotionDlgCtrs_` lists
 * all posters, while the strip may hold just one of them, so indexes into the two can differ.
 * Changes of the list are passed on to `PromotBtn` and to the menu link.
 */
#include "offers/promotions/PromotionPanelCtr.h"

#include <algorithm>
#include <cmath>

#include "core/log/Debuger.h"
#include "core/time/TimeUtil.h"
#include "data/downloads/AssetUpdateManager.h"
#include "data/downloads/BundleLayout.h"
#include "data/tables/offers/PromotionArtData.h"
#include "engine/draw/Atlas.h"
#include "engine/input/Touch.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/UiTweens.h"
#include "net/NetMgr.h"
#include "offers/promotions/ChipPromotMgr.h"
#include "offers/promotions/PromotBtn.h"
#include "platform/Payment.h"
#include "proto/offers.h"
#include "proto/shop.h"
#include "ui/GameMgr.h"
#include "ui/MenuLink.h"
#include "ui/host/DlgPanelCtr.h"
#include "ui/host/UIMgr2D.h"

namespace {
constexpr auto kTag = "PromotionPanelCtr";
constexpr Vec3 kStartPosition{0, 500, 0}, kEndPosition{0, 1000, 0};  // both above the screen
}  // namespace

void PromotStrip::_TouchDown() {
  SimpleScrollDragPanel::_TouchDown();
  startOffset_ = GetOffset().x;
}

void PromotStrip::_TouchUp() {
  constexpr float kMinDrag = 60;  // a longer drag turns to the next poster
  const float drag = GetOffset().x - startOffset_;
  // A drag of 80 gives 1 and one of -80 gives -1. A drag of 40 gives 0, so the strip slides back
  // to the poster where it was.
  const int step = drag > kMinDrag ? 1 : drag < -kMinDrag ? -1 : 0;
  Loc(GoodId(M_CurSelectedId() + step), /*isAnimation=*/true);
}

PromotionPanelCtr* PromotionPanelCtr::Instance() {
  DlgPanelCtr* dialogs = DlgPanelCtr::Instance();
  return dialogs ? dialogs->get<PromotionPanelCtr>() : nullptr;
}

void PromotionPanelCtr::Create() {
  DlgPanel::Create();
  WidenPosters();
  touch().onResize.connect(*this, [this] {
    WidenPosters();
    // The posters were placed with the old item size, so they have to be arranged again.
    strip->ArrangeItems();
  });
  leftButton->onClick.connect(*this, [this] { TurnBy(-1); });
  rightButton->onClick.connect(*this, [this] { TurnBy(1); });
  Timer::Start(
      *this, 1, [this] { UpdateLeftTimes(); }, /*loop=*/true);
}

/// Makes each item at least as wide as the screen, so that only one poster is visible.
void PromotionPanelCtr::WidenPosters() {
  // The size only grows. At a screen width of 1365.3, an item size of 1280 becomes 1366, and it
  // stays 1366 if the screen gets narrower again.
  strip->itemSize = std::max(strip->itemSize, int(std::ceil(UIRoot::screenWidth())));
}

// ---- getting the offers

void PromotionPanelCtr::Request() {
  constexpr float kRetrySeconds = 3;
  // A call may come while a retry is still waiting. Without the stop, two series of retries would
  // run side by side.
  checkInTutorialTimer_.Stop();
  if (isReceived_ || !Payment::Current()) return;
  if (!GameMgr::Instance().IsTutorialing()) return NetMgr::Instance().GetPromotionReqeust();
  // During the tutorial no request is sent; this method runs again after three seconds.
  checkInTutorialTimer_ = Timer::Start(*this, kRetrySeconds, [this] { Request(); });
}

void PromotionPanelCtr::OnResponse(const CCPromotionResponse& answer) {
  // A second answer would add the same offers twice. A failed answer leaves `isReceived_` false,
  // so that `Request` can ask again.
  if (isReceived_ || answer.result() != Var::RESULT_OK) return;
  isReceived_ = true;
  packages_.clear();
  for (const CCPromotionItem& item : answer.items()) {
    // Of an offer's variants, the server sells only the first whose time isn't over. So show that variant.
    const auto current = std::find_if(
        item.sub_items().begin(), item.sub_items().end(),
        [](const auto& variant) { return variant.left_time() > 0 && variant.objects_size() > 0; });
    if (current == item.sub_items().end()) continue;
    const std::string name = PromotionArtData::GetDlgName(item.id(), current->sub_id());
    if (name.empty()) {
      Debuger::LogWarning(kTag, "there is no poster for promotion {}, variant {}", item.id(),
                          current->sub_id());
      continue;
    }
    // The end is fixed now, so the time that the downloads take counts as well: 120 seconds left
    // give now + 120,000 ms.
    PromotionOffer offer{
        .Id = item.id(),
        .SubId = current->sub_id(),
        .end = TimeUtil::CurrentTimeMills() + current->left_time() * 1000,
        .buttonImage = "PromotBtnAtlas:" + PromotionArtData::GetBtnName(item.id(), current->sub_id())};
    for (const auto& product : current->objects())
      offer.promotions.push_back({product.object_id(), product.bill_price()});
    packages_.push_back(
        {PromotDlgFileInfo({name, current->md5(), current->resource_url()}), std::move(offer)});
  }
  DownloadPromotDlg();
}

/// Downloads the posters one after the other, and skips those that fail.
void PromotionPanelCtr::DownloadPromotDlg() {
  // The chain of downloads ends here, also when the answer had no offers or the downloads failed.
  // So the coin offer doesn't depend on the other posters.
  if (packages_.empty()) return ChipPromotMgr::Init();  // adds the coin offer that is stored in the record
  AssetUpdateManager::Instance().DownloadFile(
      packages_.front().file, [self = Ref(this), md5 = packages_.front().file.MD5](const auto& failures) {
        // After a change of the account, the list is empty or begins with another poster.
        if (!self || self->packages_.empty() || self->packages_.front().file.MD5 != md5) return;
        const Package package = std::move(self->packages_.front());
        // The package leaves the list before its poster is loaded. Whether loading works or not,
        // the next call goes on with the following package.
        self->packages_.pop_front();
        if (failures.empty()) tryCall(kTag, [&] { self->LoadPromotionDlg(package); });
        self->DownloadPromotDlg();
      });
}

void PromotionPanelCtr::LoadPromotionDlg(const Package& package) {
  // The offer may have ended during the downloads.
  if (package.offer.TimeLeft() == 0) return;
  const auto layout = ReadBundleLayout(package.file.DecompressPath(), package.file.Name);
  if (!layout) return;
  if (layout->atlas) atlases().add(layout->atlas);
  // The node is created inactive, so that it can't be seen before `AddPoster` has filled it and
  // moved it into the strip.
  Node* posterNode = instantiateText(layout->json, &node(), /*active=*/false);
  // With `KeepAtlas` the poster takes over the atlas and removes it in `Destroy`. Without a
  // poster, the lines below must remove the node and the atlas.
  if (PromotionDlgCtr* poster = AddPoster(posterNode, package.offer)) return poster->KeepAtlas(layout->atlas);
  Debuger::LogWarning(kTag, "the layout {} has no PromotionDlgCtr", package.file.Name);
  if (posterNode) posterNode->destroy();
  if (layout->atlas) atlases().remove(layout->atlas->name());
}

void PromotionPanelCtr::AddChipPromotionDlg(PromotionOffer offer) {
  AddPoster(instantiate("Brenn/ChipPromotDlg", &node(), /*active=*/false), std::move(offer));
}

PromotionDlgCtr* PromotionPanelCtr::AddPoster(Node* posterNode, PromotionOffer offer) {
  PromotionDlgCtr* poster = posterNode ? posterNode->get<PromotionDlgCtr>() : nullptr;
  if (!poster) return nullptr;
  poster->Init(std::move(offer));
  // The strip finds posters by name, so each name must be unique. The counter isn't reset when
  // posters are removed, and no earlier name returns.
  posterNode->setName("offer" + std::to_string(++lastPosterId_));
  posterNode->add<ScrollItem>().id = lastPosterId_;
  posterNode->setParent(strip->containerTf.get());
  // Activated only after `Init`, because a poster's `Enable` may read the offer, as
  // `ChipPromotDlgCtr` does.
  posterNode->setActive(true);
  promotionDlgCtrs_.push_back(poster);
  strip->ArrangeItems();
  // A second poster makes the strip turnable, so an open panel needs its arrows updated.
  if (M_IsVisible()) ShowAll();
  // The poster must already be in the list, because the button reads its image and time from there
  // at once.
  if (auto* button = PromotBtn::Instance()) button->OnOfferAdded();
  UpdateMenuLink();
  return poster;
}

// ---- the list

bool PromotionPanelCtr::ContainsChipPromotionDlg() const {
  return std::any_of(promotionDlgCtrs_.begin(), promotionDlgCtrs_.end(), [](const auto& poster) {
    return poster->Offer().itemType == Var::ITEM_TYPE_CHIP_PROMOTION;
  });
}

void PromotionPanelCtr::UpdateLeftTimes() {
  // `RemovePromtCtr` erases from the list, so the loop runs over a copy. Offers that have ended
  // are removed even if the panel isn't visible.
  for (const auto& poster : std::vector(promotionDlgCtrs_)) {
    if (poster->Offer().TimeLeft() == 0)
      RemovePromtCtr(*poster);
    else if (M_IsVisible())
      poster->UpdateTimeLeft();
  }
}

void PromotionPanelCtr::ResponseBuying(const CCBuyItemResponse& answer) {
  ChipPromotMgr::OnBought(answer.product_id());  // after a restart, its poster may not exist yet
  // A purchase removes one poster: the first that sells the product.
  for (const auto& poster : std::vector(promotionDlgCtrs_))
    if (poster->Sells(answer.product_id())) return RemovePromtCtr(*poster);
}

/// The strip stays at the visible poster. If that poster is removed, the next poster becomes visible.
void PromotionPanelCtr::RemovePromtCtr(PromotionDlgCtr& poster) {
  // The poster must be in the list. Its index and the strip's current position are read before the
  // removal, because both are needed afterwards.
  const auto removed = std::find(promotionDlgCtrs_.begin(), promotionDlgCtrs_.end(), &poster);
  const int index = int(removed - promotionDlgCtrs_.begin()), shown = strip->M_CurSelectedId();
  const bool isSinglePoster = !strip->enabled();  // `ShowOnly` disables it for a single poster
  // Erased before the button is told, because `OnOfferRemoved` counts the offers that remain.
  promotionDlgCtrs_.erase(removed);
  poster.BeforeDestroy();
  Node& posterNode = poster.node();
  // While only another poster is visible, the strip doesn't contain this poster.
  if (!strip->RemoveItem(posterNode.name())) posterNode.destroy();
  if (auto* button = PromotBtn::Instance()) button->OnOfferRemoved(index);
  UpdateMenuLink();
  if (!M_IsVisible()) return;
  // If a single poster was shown and the strip is now empty, that poster is the removed one. The
  // panel then closes even if the list holds other offers.
  if (!HasPromot() || (isSinglePoster && strip->ItemNum() == 0)) return OnClose();
  // With posters 0 to 3 and poster 2 visible, removing 0 moves the visible one to 1. Removing 2
  // keeps the index, which now belongs to the former 3. If 3 was visible and is removed, index 3
  // no longer exists and the strip goes to 0.
  const int next = index < shown ? shown - 1 : shown;
  strip->Loc(next < strip->ItemNum() ? next : 0, /*isAnimation=*/false);
  // Updates the arrows for the new count. After `ShowOnly` with a single poster, this call would
  // bring the other posters into the strip.
  if (!isSinglePoster) ShowAll();
}

void PromotionPanelCtr::ClearAll() {
  isReceived_ = false;
  // A download may still be running. Its callback finds the list empty, or another poster at the
  // front, and stops.
  packages_.clear();
  ShowAll();  // puts all posters into the strip, because `RemoveItem` finds only posters in the strip
  // `BeforeDestroy` isn't called here, so a coin offer stays in the player's record. The list is
  // emptied before the button and the menu link are updated.
  for (const auto& poster : std::exchange(promotionDlgCtrs_, {})) strip->RemoveItem(poster->node().name());
  if (auto* button = PromotBtn::Instance()) button->ClearAll();
  UpdateMenuLink();
  if (M_IsVisible()) OnClose();
}

void PromotionPanelCtr::UpdateMenuLink() {
  // Goes on only when the first offer has arrived or the last has gone, so the menu isn't rebuilt
  // for each poster.
  if (HasPromot() == MenuLink::IsRegistered("offers")) return;
  if (HasPromot())
    MenuLink::Register("offers", [] { DlgPanelCtr::Open<PromotionPanelCtr>(0.3f); });
  else
    MenuLink::Remove("offers");
  if (UIMgr2D::Exists()) UIMgr2D::Instance().UpdateUI_Menu();
}

// ---- showing the posters

void PromotionPanelCtr::ShowIn(float duration) {
  UpdateLeftTimes();  // an offer may have ended a moment ago
  if (!HasPromot()) return;
  SlideIn(duration);
  ShowAll();
  const auto* button = PromotBtn::Instance();
  // Opens at the offer that the menu's button is showing. `ShowAll` has to come first, because the
  // button's index counts all posters and the strip may still hold a single one.
  strip->Loc(strip->GoodId(button ? button->CurrPromotIdx() : 0), /*isAnimation=*/false);
}

void PromotionPanelCtr::ShowOnlyChipPromot() {
  // If the coin offer has just ended, this removes its poster; the loop then finds none and the
  // panel stays closed.
  UpdateLeftTimes();
  for (const auto& poster : promotionDlgCtrs_) {
    if (poster->Offer().itemType != Var::ITEM_TYPE_CHIP_PROMOTION) continue;
    SlideIn(0.3f);
    return ShowOnly(poster.get());
  }
}

// If `single` is null, all posters go into the strip. With fewer than two, the arrows are hidden
// and the strip is disabled, which `RemovePromtCtr` reads later to recognize a single poster.
void PromotionPanelCtr::ShowOnly(const PromotionDlgCtr* single) {
  for (const auto& poster : promotionDlgCtrs_)
    strip->SetItemActive(poster->node().name(), !single || single == poster.get());
  const bool isTurnable = strip->ItemNum() > 1;
  SetItemVisible(&leftButton->node(), isTurnable);
  SetItemVisible(&rightButton->node(), isTurnable);
  strip->setEnabled(isTurnable);
}

void PromotionPanelCtr::SlideIn(float duration) {
  PlayShow([&] {
    return sequence(*this)
        .append(tween(*this, localPosition(Content()), Vec3(0), duration).from(kStartPosition))
        .join(tween(*this, alpha(*veil), veil->alpha(), duration).from(0.0f))
        .then([this] { ShowOver(); });
  });
  // `HideOut` moves the content to `kEndPosition`, so it is put back at the start before `Appear`.
  Content().setPosition(kStartPosition);
  PushToStack();
  Appear();
}

void PromotionPanelCtr::HideOut(float duration) {
  PlayHide([&] {
    return sequence(*this)
        .append(tween(*this, localPosition(Content()), kEndPosition, duration).from(Vec3(0)))
        .join(tween(*this, alpha(*veil), 0.0f, duration).from(veil->alpha()))
        .then([this] { HideOver(); });
  });
}

void PromotionPanelCtr::TurnBy(int posters) {
  const int count = strip->ItemNum();
  if (count < 2) return;
  // Adding `count` keeps the sum from being negative, since `%` would keep the sign. With four
  // posters, one step back from 0 gives (0 - 1 + 4) % 4 = 3, and one step forward from 3 gives 8 %
  // 4 = 0.
  const int next = (strip->M_CurSelectedId() + posters + count) % count;  // the first follows the last
  strip->Loc(next, /*isAnimation=*/true);
}
