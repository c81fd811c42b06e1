#include "ads/IIGAdCtr.h"

#include <algorithm>

#include "ads/FakeLoadingAdCtr.h"
#include "ads/ImmersiveAdAnalytics.h"
#include "ads/ImmersiveInterstitialPanel.h"
#include "ads/library/ImmersiveClickGuards.h"
#include "data/GameData.h"
#include "data/NetData.h"
#include "data/match/PoolData.h"
#include "engine/draw/Renderer.h"
#include "engine/draw/Solid.h"
#include "engine/scene/Layers.h"
#include "engine/tween/Tween.h"
#include "match/PlaySceneCtr.h"
#include "match/hud/PlayDragPanelCtr.h"
#include "match/hud/PlayPanelCtr.h"
#include "menu/MenuMainGroupCtr.h"
#include "menu/ResultPage.h"
#include "platform/Platform.h"
#include "ui/GameMgr.h"
#include "ui/ResultSteps.h"
#include "ui/host/UIMgr2D.h"
#include "ui/prompts/TipDlgCtr.h"

namespace {
using Fit = std::function<std::optional<AdFit>(float aspectRatio)>;

/// Adds a place for ads, on a new node below `parent`.
ImmersiveAdAnchor& AddPlace(const char* name, Node& parent, Fit fit) {
  Node& node = Node::create(name, &parent);
  auto& anchor = node.add<ImmersiveAdAnchor>();
  anchor.adName = name;
  anchor.fit = std::move(fit);
  return anchor;
}
Fit FitInto(Vec2 size) {
  return [size](float aspectRatio) { return FitAd(size, aspectRatio); };
}

/// Fits an ad into the centre of `space`, which is in design units. Returns nothing if the ad would be too
/// small to read.
std::optional<AdFit> FitSmallAd(const char* adName, Rect space, float aspectRatio) {
  constexpr float kMinSide = 90, kMaxSide = 180;
  const float side = std::min({space.w, space.h, kMaxSide});
  if (auto* analytics = scenes().first<ImmersiveAdAnalytics>())
    analytics->LogAdShowSize(adName, side / DisplayAd::kWidth, side >= kMinSide);
  if (side < kMinSide) return {};
  auto fit = FitAd(glm::min(Vec2(space.w, space.h), Vec2(kMaxSide)), aspectRatio);
  if (fit) fit->center = space.center();
  return fit;
}

/// Fits an ad between the table's outer rail and the controls at the right edge of the screen. Only wide
/// screens have enough space there.
std::optional<AdFit> BesideTable(float aspectRatio) {
  // In the view from above, z points to the right.
  constexpr Vec3 kRightRail{0, TableView::kRailHeight, 117};  // outer edge, in the scene
  constexpr float kControlsWidth = 45;
  const auto scene = PlaySceneCtr::Instance();
  if (!scene) return {};
  const float left =
      (scene->camera2D->worldToScreen(kRightRail).x - surfaceSize().x / 2) * UIRoot::unitsPerPixel();
  const float right = UIRoot::screenWidth() / 2 - kControlsWidth;
  return FitSmallAd("overlay_playgame",
                    {left, -UIRoot::kScreenHeight / 2, right - left, UIRoot::kScreenHeight}, aspectRatio);
}

/// Fits an ad into the lower left corner of the result page: below the area that shows the player, and left
/// of the button BACK, whose left edge is `backEdge`.
std::optional<AdFit> BesideResult(float backEdge, float aspectRatio) {
  // `kTop`: lower edge of the area that shows the player. `kGap`: distance to all edges.
  constexpr float kTop = -80, kGap = 8;
  const float left = -UIRoot::screenWidth() / 2 + kGap, bottom = -UIRoot::kScreenHeight / 2 + kGap;
  return FitSmallAd("overlay_gameresult", {left, bottom, backEdge - kGap - left, kTop - bottom}, aspectRatio);
}

/// Adds a low ad board on a dark railing, as around an ice rink. `side`: 1 or -1. With a board on each side,
/// a board is always beside the far end of the table, in whichever direction the player looks.
ImmersiveAdAnchor& AddBoard(PlaySceneCtr& scene, float side) {
  constexpr Vec2 kBoard(105, 16.4f);
  constexpr float kBoardBottom = -8, kRailWidth = 1.6f, kFloor = -80;
  constexpr float kX = 110, kZ = 75;  // position in the scene of the board on side 1
  const Color wood{0.16f, 0.09f, 0.06f, 1};
  Node& stand = Node::create("board", &scene.node());
  stand.setActive(false);  // until there is a match
  stand.setPosition({kX * side, kBoardBottom + kBoard.y / 2, kZ * side});
  stand.setEuler({0, 90 * side, 0});
  const auto addBeam = [&](Vec3 center, Vec3 size) {
    Node& node = Node::create("beam", &stand);
    node.setPosition(center);
    Solid& solid = node.add<Solid>();
    solid.size = size;
    solid.round = 0.4f;
    solid.color = wood;
    solid.drawOrder = 5;  // before the ad
  };
  addBeam({0, 0, kRailWidth}, {kBoard + Vec2(kRailWidth), kRailWidth});
  for (const float postPosition : {-0.42f, 0.0f, 0.42f})  // relative to the board's width
    addBeam({postPosition * kBoard.x, kFloor / 2, 2 * kRailWidth}, {2 * kRailWidth, -kFloor, kRailWidth});
  addBeam({0, kBoard.y / 2 + kRailWidth, kRailWidth},
          {kBoard.x + 4 * kRailWidth, kRailWidth, 2 * kRailWidth});
  ImmersiveAdAnchor& anchor = AddPlace("hall_board", stand, FitInto(kBoard));
  anchor.measureCamera = &scene.camera3D->camera();
  anchor.SetWanted(true);
  return anchor;
}

bool IsOnAd(Vec2 pixel) {
  const auto places = scenes().all<ImmersiveAdAnchor>();
  return std::any_of(places.begin(), places.end(),
                     [pixel](auto* place) { return place->IsShowing() && place->Display()->isHit(pixel); });
}

/// Lets the player click ads through the HUD's touch area, which covers the whole table. A tap clicks an ad
/// or aims, never both. A drag always aims, even if it begins on an ad.
void AllowClicksThroughTable(ImmersiveAdAnchor& place) {
  auto* hud = PlayPanelCtr::Instance();
  if (!hud) return;
  Node* table = hud->node().find("table");
  place.node().add<ImmersiveWorldClickGuard>().ignoreUi = {table};
  table->get<PlayDragPanelCtr>()->isOnAd = IsOnAd;
}
}  // namespace

void IIGAdCtr::Create() {
  Platform::AdsEnabled = [] { return !GameData::Instance().IsAdFree(); };
  Platform::HasAd = [this](std::string_view name) {
    if (!Platform::AdsEnabled()) return false;
    const ImmersiveAdAnchor* place = Place(name);
    return place ? place->IsAdValid() : ImmersiveAdInventory::Instance()->IsReady(name);
  };
  Platform::ShowFullScreenSmall = [this](std::function<void()> onDone) {
    const bool isShown = interstitial_ && interstitial_->Show(onDone);  // calls `onDone` when closed
    if (!isShown && onDone) onDone();
  };
  Platform::onReturned.AddListener(*this, [this] { TryShowResumeInterstitial(); });
  ResultSteps::Add("advert", [this](auto onDone) { ShowAdAfterMatch(onDone); });
}

std::vector<ImmersiveAdAnchor*> IIGAdCtr::Places() const { return scenes().all<ImmersiveAdAnchor>(); }

ImmersiveAdAnchor* IIGAdCtr::Place(std::string_view name) const {
  for (ImmersiveAdAnchor* place : Places())
    if (place->adName == name) return place;
  return nullptr;
}

void IIGAdCtr::Update(float) {
  QuilletAds::Instance()->SetAdsEnabled(Platform::AdsEnabled());
  if (!UIMgr2D::Exists() || !PlaySceneCtr::Instance()) return;
  AddPlaces();
  UpdateMatchPlaces();
}

void IIGAdCtr::AddPlaces() {
  Node& ui = UIMgr2D::Instance().node();
  if (!interstitial_)
    interstitial_ = instantiate("ads/Interstitial", &ui, /*active=*/false)->get<ImmersiveInterstitialPanel>();
  if (debug && !debugBox_) debugBox_ = instantiate("ads/Debug", &ui);
  if (!besideTable_) {
    constexpr int kUnderHud = 95;  // panel depth; the HUD has 100
    besideTable_ = &AddPlace("overlay_playgame", ui, BesideTable);
    Node& place = besideTable_->node();
    place.setLayer(layerNumber("MUI"));
    place.add<Panel>().depth = kUnderHud;
    AllowClicksThroughTable(*besideTable_);
  }
  for (size_t i = 0; i < boards_.size(); ++i)
    if (!boards_[i]) {
      boards_[i] = &AddBoard(*PlaySceneCtr::Instance(), i == 0 ? 1.0f : -1.0f);
      AllowClicksThroughTable(*boards_[i]);
    }
  if (auto* strip = scenes().first<MainGroupDragCtr>(); strip && !card_) {
    Node* card = strip->node().find("cards/3_Ads");
    constexpr Vec2 kSpaceOnCard(224, 296);
    card_ = &AddPlace("menu_card", *card, FitInto(kSpaceOnCard));
    card_->node().add<ImmersiveUiHostClickGuard>().adUiHost = card;
    card_->SetWanted(true);
  }
  if (auto* dialog = DlgPanelCtr::Instance()->getIfLoaded<ExitDlgCtr>(); dialog && !exit_) {
    Node& content = *dialog->window->node().parent();
    constexpr Vec2 kSpaceInDialog(240, 200);
    constexpr float kBelowCenter = 10;
    exit_ = &AddPlace("overlay_exit", content, FitInto(kSpaceInDialog));
    exit_->node().setY(-kBelowCenter);
    exit_->node().add<ImmersiveUiHostClickGuard>().adUiHost = &content;
  }
}

// ---- in a match

void IIGAdCtr::UpdateMatchPlaces() {
  const PlaySceneCtr& scene = *PlaySceneCtr::Instance();
  const PoolCtr& match = *scene.poolCtr;
  const PoolData& data = GameData::Instance().poolData;
  DlgPanelCtr& dialogs = *DlgPanelCtr::Instance();
  const bool isPlaying = GameMgr::Instance().IsInPlay();
  const bool isOpponentsTurn = !match.IsSelfTurn() && !match.IsGameEndState() && !match.IsReloginState();
  const bool isAllowed = data.isNetVs ? isOpponentsTurn : data.poolType != PoolType::TUTORIAL;
  besideTable_->SetWanted(isPlaying && isAllowed && scene.IsView2D() && !scene.IsCovered() &&
                          !interstitial_->IsShowing());
  for (auto& board : boards_)
    board->node().parent()->setActive(isPlaying && board->IsAdValid() && !scene.IsView2D() &&
                                      !dialogs.isVisible<LeaveDlgCtr>());
  // Without space, an ad that is loaded while the dialog is open would cover its buttons.
  if (exit_) exit_->SetWanted(dialogs.isVisible<ExitDlgCtr>() && dialogs.get<ExitDlgCtr>()->HasAdSpace());
}

// ---- after a match

void IIGAdCtr::ShowAdAfterMatch(const std::function<void()>& onDone) {
  const WinData& result = GameData::Instance().netData.winData;
  // In a tournament, only the champion sees the full-screen ad. Other winners see no ad at all, because their
  // next match follows.
  const bool isTourWithoutTitle = GameData::Instance().poolData.isTour && !result.isTourChampion;
  if (isTourWithoutTitle && result.isWin) return onDone();
  if (isTourWithoutTitle) return ShowGameResultAd(onDone);
  Platform::ShowFullScreenSmall([self = Ref<IIGAdCtr>(this), onDone] { self->ShowGameResultAd(onDone); });
}

void IIGAdCtr::ShowGameResultAd(const std::function<void()>& onDone) {
  constexpr float kViewSeconds = 3;
  auto* page = scenes().first<ResultPage>();
  if (!page || !page->active()) return;  // the player has left the result page
  const Widget& back = *page->back->get<Widget>();
  const float backEdge = page->node().toLocal(back.worldCorners()[0]).x;
  result_ = &AddPlace("overlay_gameresult", page->node(),
                      [backEdge](float aspectRatio) { return BesideResult(backEdge, aspectRatio); });
  result_->node().add<ImmersiveUiHostClickGuard>().adUiHost = &page->node();
  if (!result_->IsAdValid()) ImmersiveAdInventory::Instance()->Refresh(result_->adName);
  result_->SetWanted(true);
  if (!result_->IsShowing()) return onDone();
  after(*result_, kViewSeconds, onDone, /*realTime=*/true);
}

void IIGAdCtr::TryShowResumeInterstitial() {
  const GameMgr& game = GameMgr::Instance();
  const PoolData& match = GameData::Instance().poolData;
  if (game.IsTutorialing() || !interstitial_) return;
  // An online match would continue behind the ad.
  if (game.IsInPlay() && (match.isNetVs || match.poolType == PoolType::TUTORIAL)) return;
  const auto* result = scenes().first<ResultPage>();
  if (result && result->active()) return;
  interstitial_->Show(/*onHide=*/{});
}

void IIGAdCtr::ShowFakeLoadingAd() {
  if (!loading_)
    loading_ = instantiate("ads/FakeLoadingAd", &UIMgr2D::Instance().node(), /*active=*/false)
                   ->get<FakeLoadingAdCtr>();
  loading_->Show(/*onHide=*/{});
}
