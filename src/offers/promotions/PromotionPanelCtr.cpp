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
constexpr Vec3 kAbove{0, 500, 0}, kGone{0, 1000, 0};
}  // namespace

void PromotStrip::_TouchDown() {
  SimpleScrollDragPanel::_TouchDown();
  from_ = GetOffset().x;
}

void PromotStrip::_TouchUp() {
  constexpr float kPull = 60;
  const float way = GetOffset().x - from_;
  Loc(GoodId(M_CurSelectedId() + (way > kPull) - (way < -kPull)), true);
}

PromotionPanelCtr* PromotionPanelCtr::Instance() {
  DlgPanelCtr* dialogs = DlgPanelCtr::Instance();
  return dialogs ? dialogs->get<PromotionPanelCtr>() : nullptr;
}

void PromotionPanelCtr::Create() {
  DlgPanel::Create();
  SpaceOut();
  touch().onResize.connect(*this, [this] {
    SpaceOut();
    strip->ItemsChanged();
  });
  leftButton->onClick.connect(*this, [this] { Turn(-1); });
  rightButton->onClick.connect(*this, [this] { Turn(1); });
  Timer::Start(
      *this, 1, [this] { UpdateLeftTimes(); }, true);
}

/// Makes each item at least as wide as the screen, so that only one poster is visible.
void PromotionPanelCtr::SpaceOut() {
  strip->itemSize = std::max(strip->itemSize, int(std::ceil(UIRoot::screenWidth())));
}

// ---- getting the offers

void PromotionPanelCtr::Request() {
  constexpr float kAgain = 3;
  checkInTutorialTimer_.Stop();
  if (inited_ || !Payment::Current()) return;
  if (!GameMgr::Instance().IsTutorialing()) return NetMgr::Instance().GetPromotionReqeust();
  checkInTutorialTimer_ = Timer::Start(*this, kAgain, [this] { Request(); });
}

void PromotionPanelCtr::OnResponse(const CCPromotionResponse& answer) {
  if (inited_ || answer.result() != Var::RESULT_OK) return;
  inited_ = true;
  packages_.clear();
  for (const CCPromotionItem& item : answer.items()) {
    // The server sells only the first variant that isn't over. So the panel must show that variant's poster.
    const auto live = std::find_if(item.sub_items().begin(), item.sub_items().end(), [](const auto& variant) {
      return variant.left_time() > 0 && variant.objects_size() > 0;
    });
    if (live == item.sub_items().end()) continue;
    const std::string name = PromotionArtData::GetDlgName(item.id(), live->sub_id());
    if (name.empty()) {
      Debuger::LogWarning(kTag, "no poster for promotion {}, {}", item.id(), live->sub_id());
      continue;
    }
    PromotionOffer offer{
        .Id = item.id(),
        .SubId = live->sub_id(),
        .end = TimeUtil::CurrentTimeMills() + live->left_time() * 1000,
        .picture = "PromotBtnAtlas:" + PromotionArtData::GetBtnName(item.id(), live->sub_id())};
    for (const auto& thing : live->objects())
      offer.promotions.push_back({thing.object_id(), thing.bill_price()});
    packages_.push_back({PromotDlgFileInfo({name, live->md5(), live->resource_url()}), std::move(offer)});
  }
  DownloadPromotDlg();
}

/// Downloads the posters one after the other, and skips those that fail.
void PromotionPanelCtr::DownloadPromotDlg() {
  if (packages_.empty()) return ChipPromotMgr::Init();
  AssetUpdateManager::Instance().DownloadFile(
      packages_.front().file, [self = Ref(this), md5 = packages_.front().file.MD5](const auto& failures) {
        // After a change of the account, the list is empty or begins with another poster.
        if (!self || self->packages_.empty() || self->packages_.front().file.MD5 != md5) return;
        const Package package = std::move(self->packages_.front());
        self->packages_.pop_front();
        if (failures.empty()) tryCall(kTag, [&] { self->LoadPromotionDlg(package); });
        self->DownloadPromotDlg();
      });
}

void PromotionPanelCtr::LoadPromotionDlg(const Package& package) {
  if (package.offer.TimeLeft() == 0) return;
  const auto layout = ReadBundleLayout(package.file.DecompressPath(), package.file.Name);
  if (!layout) return;
  if (layout->atlas) atlases().add(layout->atlas);
  Node* made = instantiateText(layout->json, &node(), false);
  if (PromotionDlgCtr* poster = Register(made, package.offer)) return poster->Bring(layout->atlas);
  Debuger::LogWarning(kTag, "{} is no poster", package.file.Name);
  if (made) made->destroy();
  if (layout->atlas) atlases().remove(layout->atlas->name());
}

void PromotionPanelCtr::AddChipPromotionDlg(PromotionOffer offer) {
  Register(instantiate("Brenn/ChipPromotDlg", &node(), false), std::move(offer));
}

PromotionDlgCtr* PromotionPanelCtr::Register(Node* made, PromotionOffer offer) {
  PromotionDlgCtr* poster = made ? made->get<PromotionDlgCtr>() : nullptr;
  if (!poster) return nullptr;
  poster->Init(std::move(offer));
  made->setName("offer" + std::to_string(++hung_));
  made->add<ScrollItem>().id = hung_;
  made->setParent(strip->containerTf.get());
  made->setActive(true);
  promotionDlgCtrs_.push_back(poster);
  strip->ItemsChanged();
  if (M_IsVisible()) ShowOnly(nullptr);
  if (auto* button = PromotBtn::Instance()) button->Add();
  UpdateLink();
  return poster;
}

// ---- the list

bool PromotionPanelCtr::ContainsChipPromotionDlg() const {
  return std::any_of(promotionDlgCtrs_.begin(), promotionDlgCtrs_.end(), [](const auto& poster) {
    return poster->Offer().itemType == Var::ITEM_TYPE_CHIP_PROMOTION;
  });
}

void PromotionPanelCtr::UpdateLeftTimes() {
  for (const auto& poster : std::vector(promotionDlgCtrs_)) {
    if (poster->Offer().TimeLeft() == 0)
      RemovePromtCtr(*poster);
    else if (M_IsVisible())
      poster->UpdateTimeLeft();
  }
}

void PromotionPanelCtr::ResponseBuying(const CCBuyItemResponse& answer) {
  for (const auto& poster : std::vector(promotionDlgCtrs_))
    if (poster->Sells(answer.product_id())) return RemovePromtCtr(*poster);
}

/// The strip stays at the visible poster. If that poster is removed, the next takes its place.
void PromotionPanelCtr::RemovePromtCtr(PromotionDlgCtr& poster) {
  const auto at = std::find(promotionDlgCtrs_.begin(), promotionDlgCtrs_.end(), &poster);
  const int index = int(at - promotionDlgCtrs_.begin()), shown = strip->M_CurSelectedId();
  const bool alone = !strip->enabled();
  promotionDlgCtrs_.erase(at);
  poster.BeforeDestroy();
  Node& place = poster.node();
  // While another poster is shown alone, the strip doesn't contain this poster.
  if (!strip->RemoveItem(place.name())) place.destroy();
  if (auto* button = PromotBtn::Instance()) button->Remove(index);
  UpdateLink();
  if (!M_IsVisible()) return;
  if (!HasPromot() || (alone && strip->ItemNum() == 0)) return OnClose();
  const int next = index < shown ? shown - 1 : shown;
  strip->Loc(next < strip->ItemNum() ? next : 0, false);
  if (!alone) ShowOnly(nullptr);
}

void PromotionPanelCtr::ClearAll() {
  inited_ = false;
  packages_.clear();
  ShowOnly(nullptr);
  for (const auto& poster : std::exchange(promotionDlgCtrs_, {})) strip->RemoveItem(poster->node().name());
  if (auto* button = PromotBtn::Instance()) button->ClearAll();
  UpdateLink();
  if (M_IsVisible()) OnClose();
}

void PromotionPanelCtr::UpdateLink() {
  if (HasPromot() == MenuLink::Has("offers")) return;
  if (HasPromot())
    MenuLink::Register("offers", [] { DlgPanelCtr::Open<PromotionPanelCtr>(0.3f); });
  else
    MenuLink::Remove("offers");
  if (UIMgr2D::Exists()) UIMgr2D::Instance().UpdateUI_Menu();
}

// ---- showing the posters

void PromotionPanelCtr::ShowIn(float duration) {
  if (!HasPromot()) return;
  SlideIn(duration);
  ShowOnly(nullptr);
  const auto* button = PromotBtn::Instance();
  strip->Loc(strip->GoodId(button ? button->CurrPromotIdx() : 0), false);
}

void PromotionPanelCtr::ShowOnlyChipPromot() {
  for (const auto& poster : promotionDlgCtrs_) {
    if (poster->Offer().itemType != Var::ITEM_TYPE_CHIP_PROMOTION) continue;
    SlideIn(0.3f);
    return ShowOnly(poster.get());
  }
}

void PromotionPanelCtr::ShowOnly(const PromotionDlgCtr* alone) {
  for (const auto& poster : promotionDlgCtrs_)
    strip->SetItemActive(poster->node().name(), !alone || alone == poster.get());
  const bool many = strip->ItemNum() > 1;
  SetItemVisible(&leftButton->node(), many);
  SetItemVisible(&rightButton->node(), many);
  strip->setEnabled(many);
}

void PromotionPanelCtr::SlideIn(float duration) {
  UpdateLeftTimes();
  PlayShow([&] {
    return sequence(*this)
        .append(tween(*this, localPosition(Content()), Vec3(0), duration).from(kAbove))
        .join(tween(*this, alpha(*veil), veil->alpha(), duration).from(0.0f))
        .then([this] { ShowOver(); });
  });
  Content().setPosition(kAbove);
  ToStack();
  Appear();
}

void PromotionPanelCtr::HideOut(float duration) {
  PlayHide([&] {
    return sequence(*this)
        .append(tween(*this, localPosition(Content()), kGone, duration).from(Vec3(0)))
        .join(tween(*this, alpha(*veil), 0.0f, duration).from(veil->alpha()))
        .then([this] { HideOver(); });
  });
}

void PromotionPanelCtr::Turn(int way) {
  const int count = strip->ItemNum();
  if (count > 1) strip->Loc((strip->M_CurSelectedId() + way + count) % count, true);
}
