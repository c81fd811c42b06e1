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

/// Adds a place for adverts, on a new node below `parent`.
ImmersiveAdAnchor& AddPlace(const char* name, Node& parent, Fit fit) {
  Node& node = Node::create(name, &parent);
  auto& anchor = node.add<ImmersiveAdAnchor>();
  anchor.adName = name;
  anchor.fit = std::move(fit);
  return anchor;
}
Fit Into(Vec2 size) {
  return [size](float aspectRatio) { return FitAd(size, aspectRatio); };
}

/// Fits an advert into the centre of this rectangle, in design units. Returns nothing if the advert would be
/// too small to read.
std::optional<AdFit> Poster(const char* place, Rect room, float aspectRatio) {
  constexpr float kLeast = 90, kMost = 180;
  const float side = std::min({room.w, room.h, kMost});
  if (auto* analytics = scenes().first<ImmersiveAdAnalytics>())
    analytics->LogAdShowSize(place, side / DisplayAd::kWidth, side >= kLeast);
  if (side < kLeast) return {};
  auto fit = FitAd(glm::min(Vec2(room.w, room.h), Vec2(kMost)), aspectRatio);
  if (fit) fit->at = room.center();
  return fit;
}

/// Returns the position between the table's outer rail and the bar at the right edge of the screen. Only wide
/// screens have room there.
std::optional<AdFit> BesideTable(float aspectRatio) {
  constexpr Vec3 kRail{0, TableView::kRailHeight, 117};
  constexpr float kBar = 45;
  const auto scene = PlaySceneCtr::Instance();
  if (!scene) return {};
  const float rail =
      (scene->camera2D->worldToScreen(kRail).x - surfaceSize().x / 2) * UIRoot::unitsPerPixel();
  return Poster("overlay_playgame", {rail, -240, UIRoot::screenWidth() / 2 - kBar - rail, 480}, aspectRatio);
}

/// Returns the position at the lower left of the result page: below the player's side, and left of BACK.
std::optional<AdFit> BesideResult(float backEdge, float aspectRatio) {
  constexpr float kSide = -80, kGap = 8;
  const float left = -UIRoot::screenWidth() / 2 + kGap, bottom = -240 + kGap;
  return Poster("overlay_gameresult", {left, bottom, backEdge - kGap - left, kSide - bottom}, aspectRatio);
}

/// Adds a low advert board on a dark railing, as around an ice rink. With one board on each `side`, a board
/// is always beside the far end of the table, whichever way the player looks.
ImmersiveAdAnchor& HangBoard(PlaySceneCtr& scene, float side) {
  constexpr Vec2 kBoard(105, 16.4f);
  constexpr float kLowerEdge = -8, kRail = 1.6f, kFloor = -80;
  const Color wood{0.16f, 0.09f, 0.06f, 1};
  Node& stand = Node::create("board", &scene.node());
  stand.setActive(false);  // until there is a match
  stand.setPosition({110 * side, kLowerEdge + kBoard.y / 2, 75 * side});
  stand.setEuler({0, 90 * side, 0});
  const auto beam = [&](Vec3 at, Vec3 size) {
    Node& node = Node::create("beam", &stand);
    node.setPosition(at);
    Solid& solid = node.add<Solid>();
    solid.size = size;
    solid.round = 0.4f;
    solid.color = wood;
    solid.drawOrder = 5;
  };
  beam({0, 0, kRail}, {kBoard + Vec2(kRail), kRail});
  for (const float post : {-0.42f, 0.0f, 0.42f})
    beam({post * kBoard.x, kFloor / 2, 2 * kRail}, {2 * kRail, -kFloor, kRail});
  beam({0, kBoard.y / 2 + kRail, kRail}, {kBoard.x + 4 * kRail, kRail, 2 * kRail});
  ImmersiveAdAnchor& anchor = AddPlace("hall_board", stand, Into(kBoard));
  anchor.measureCamera = &scene.camera3D->camera();
  anchor.SetWanted(true);
  return anchor;
}

bool IsOnAdvert(Vec2 pixel) {
  const auto places = scenes().all<ImmersiveAdAnchor>();
  return std::any_of(places.begin(), places.end(),
                     [pixel](auto* place) { return place->IsShowing() && place->Picture()->isHit(pixel); });
}

/// Lets the player click adverts through the HUD's touch area, which covers the whole table. A tap clicks an
/// advert or aims, never both. A drag always aims, even if it begins on an advert.
void LetTableThrough(ImmersiveAdAnchor& place) {
  auto* hud = PlayPanelCtr::Instance();
  if (!hud) return;
  Node* table = hud->node().find("table");
  place.node().add<ImmersiveWorldClickGuard>().ignoreUi = {table};
  table->get<PlayDragPanelCtr>()->isTapTaken = IsOnAdvert;
}
}  // namespace

void IIGAdCtr::Create() {
  Platform::AdsEnabled = [] { return !GameData::Instance().IsAdFree(); };
  Platform::HasAd = [this](std::string_view name) {
    if (!Platform::AdsEnabled()) return false;
    const ImmersiveAdAnchor* place = Place(name);
    return place ? place->IsAdValid() : ImmersiveAdInventory::Instance()->IsReady(name);
  };
  Platform::ShowFullScreenSmall = [this](std::function<void()> goOn) {
    if ((!interstitial_ || !interstitial_->Show(goOn)) && goOn) goOn();
  };
  Platform::onReturned.AddListener(*this, [this] { TryShowResumeInterstitial(); });
  ResultSteps::Add("advert", [this](auto goOn) { AfterMatch(goOn); });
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
  HangPlaces();
  StepMatch();
}

void IIGAdCtr::HangPlaces() {
  Node& ui = UIMgr2D::Instance().node();
  if (!interstitial_)
    interstitial_ = instantiate("ads/Interstitial", &ui, false)->get<ImmersiveInterstitialPanel>();
  if (debug && !debugBox_) debugBox_ = instantiate("ads/Debug", &ui);
  if (!besideTable_) {
    constexpr int kUnderHud = 95;
    besideTable_ = &AddPlace("overlay_playgame", ui, BesideTable);
    Node& place = besideTable_->node();
    place.setLayer(layerNumber("MUI"));
    place.add<Panel>().depth = kUnderHud;
    LetTableThrough(*besideTable_);
  }
  for (size_t i = 0; i < boards_.size(); ++i)
    if (!boards_[i]) {
      boards_[i] = &HangBoard(*PlaySceneCtr::Instance(), i == 0 ? 1.0f : -1.0f);
      LetTableThrough(*boards_[i]);
    }
  if (auto* strip = card_ ? nullptr : scenes().first<MainGroupDragCtr>()) {
    Node* card = strip->node().find("cards/3_Ads");
    card_ = &AddPlace("menu_card", *card, Into({224, 296}));
    card_->node().add<ImmersiveUiHostClickGuard>().adUiHost = card;
    card_->SetWanted(true);
  }
  if (auto* dialog = exit_ ? nullptr : DlgPanelCtr::Instance()->loaded<ExitDlgCtr>()) {
    Node& content = *dialog->window->node().parent();
    exit_ = &AddPlace("overlay_exit", content, Into({240, 200}));
    exit_->node().setY(-10);
    exit_->node().add<ImmersiveUiHostClickGuard>().adUiHost = &content;
  }
}

// ---- in a match

void IIGAdCtr::StepMatch() {
  const PlaySceneCtr& scene = *PlaySceneCtr::Instance();
  const PoolCtr& match = *scene.poolCtr;
  const PoolData& data = GameData::Instance().poolData;
  DlgPanelCtr& dialogs = *DlgPanelCtr::Instance();
  const bool plays = GameMgr::Instance().IsInPlay();
  const bool othersTurn = !match.IsSelfTurn() && !match.IsGameEndState() && !match.IsReloginState();
  const bool allowed = data.isNetVs ? othersTurn : data.poolType != PoolType::TUTORIAL;
  besideTable_->SetWanted(plays && allowed && scene.IsView2D() && !scene.IsCovered() &&
                          !interstitial_->IsShowing());
  for (auto& board : boards_)
    board->node().parent()->setActive(plays && board->IsAdValid() && !scene.IsView2D() &&
                                      !dialogs.visible<LeaveDlgCtr>());
  if (exit_) exit_->SetWanted(dialogs.visible<ExitDlgCtr>());
}

// ---- after a match

void IIGAdCtr::AfterMatch(const std::function<void()>& goOn) {
  const WinData& result = GameData::Instance().netData.winData;
  const bool tournamentGoesOn = GameData::Instance().poolData.isTour && !result.isTourChampion;
  if (tournamentGoesOn && result.isWin) return goOn();
  if (tournamentGoesOn) return ShowGameResultAd(goOn);
  Platform::ShowFullScreenSmall([self = Ref<IIGAdCtr>(this), goOn] { self->ShowGameResultAd(goOn); });
}

void IIGAdCtr::ShowGameResultAd(const std::function<void()>& goOn) {
  constexpr float kLook = 3;
  auto* page = scenes().first<ResultPage>();
  if (!page || !page->active()) return;  // the player has left the result page
  const Widget& back = *page->back->get<Widget>();
  const float backEdge = page->node().toLocal(back.worldCorners()[0]).x;
  result_ = &AddPlace("overlay_gameresult", page->node(),
                      [backEdge](float aspectRatio) { return BesideResult(backEdge, aspectRatio); });
  result_->node().add<ImmersiveUiHostClickGuard>().adUiHost = &page->node();
  if (!result_->IsAdValid()) ImmersiveAdInventory::Instance()->Refresh(result_->adName);
  result_->SetWanted(true);
  if (!result_->IsShowing()) return goOn();
  after(*result_, kLook, goOn, true);
}

void IIGAdCtr::TryShowResumeInterstitial() {
  const GameMgr& game = GameMgr::Instance();
  const PoolData& match = GameData::Instance().poolData;
  if (game.IsTutorialing() || !interstitial_) return;
  // An online match continues while an advert covers it.
  if (game.IsInPlay() && (match.isNetVs || match.poolType == PoolType::TUTORIAL)) return;
  const auto* result = scenes().first<ResultPage>();
  if (result && result->active()) return;
  interstitial_->Show({});
}

void IIGAdCtr::ShowFakeLoadingAd() {
  if (!loading_)
    loading_ = instantiate("ads/FakeLoadingAd", &UIMgr2D::Instance().node(), false)->get<FakeLoadingAdCtr>();
  loading_->Show({});
}
