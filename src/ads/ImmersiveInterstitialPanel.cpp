#include "ads/ImmersiveInterstitialPanel.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "data/GameData.h"
#include "data/match/PoolData.h"
#include "engine/base/Loop.h"
#include "ui/GameMgr.h"
#include "ui/host/DlgPanelCtr.h"
#include "ui/prompts/TipDlgCtr.h"

void ImmersiveInterstitialPanel::Create() {
  guard_ = &place->node().add<ImmersiveUiHostClickGuard>();
  advert_ = &place->node().add<ImmersiveAdAnchor>();
  advert_->adName = "overlay_interstitial";
  advert_->fit = [this](float aspectRatio) { return Fit(aspectRatio); };
}

std::optional<AdFit> ImmersiveInterstitialPanel::Fit(float aspectRatio) {
  const Vec2 screen(UIRoot::screenWidth(), 480);
  const AdMargins margins = CloseMargins(screen);
  const auto fit = FitAd(screen, aspectRatio, margins);
  // The close button is beside the advert, level with its upper edge.
  if (fit) corner->setPosition({fit->size.x / 2 + margins.side / 2, fit->size.y / 2 - 32, 0});
  return fit;
}

bool ImmersiveInterstitialPanel::Show(std::function<void()> onHide) {
  if (IsShowing()) return false;
  if (!advert_->IsAdValid()) {
    ImmersiveAdInventory::Instance()->Refresh(advert_->adName);  // so that an advert is ready the next time
    return false;
  }
  node().setActive(true);
  advert_->SetWanted(true);
  if (!advert_->IsShowing()) {
    node().setActive(false);
    return false;
  }
  showing_ = true;
  onHide_ = std::move(onHide);
  shownFor_ = 0;
  node().get<Panel>()->startOpening();
  Update(0);
  return true;
}

void ImmersiveInterstitialPanel::Update(float) {
  constexpr float kFade = 0.3f;
  // Seconds before the advert can be clicked: the first presses may be meant for the screen below.
  constexpr float kDeaf = 1;
  Panel& panel = *node().get<Panel>();
  const float step = clockNow().realDt / kFade;
  panel.alpha = std::clamp(panel.alpha + (showing_ ? step : -step), 0.0f, 1.0f);
  if (!showing_) return node().setActive(panel.alpha > 0);
  if (!advert_->IsShowing()) return ForceClose();
  HoldMatch(true);
  const float left = closeDelaySeconds - shownFor_;
  shownFor_ += clockNow().realDt;
  guard_->adUiHost = shownFor_ < kDeaf ? nullptr : &place->node();
  SetItemVisible(closeButton, left <= 0);
  SetItemVisible(countdownLabel, left > 0);
  countdownLabel->setText(std::to_string(std::max(int(std::ceil(left)), 1)));
}

/// The player can use the screen below before the panel has faded out.
void ImmersiveInterstitialPanel::ForceClose() {
  if (!std::exchange(showing_, false)) return;
  node().get<Panel>()->startClosing();
  advert_->SetWanted(false);
  HoldMatch(false);
  if (const auto call = std::exchange(onHide_, nullptr)) call();
}

void ImmersiveInterstitialPanel::HideForMenu() {
  node().setActive(false);
  onHide_ = nullptr;  // it belongs to a screen that the player has left
  ForceClose();
}

/// Pauses an offline match while the advert covers it.
void ImmersiveInterstitialPanel::HoldMatch(bool hold) {
  if (!GameMgr::Exists()) return;
  GameMgr& game = GameMgr::Instance();
  if (hold) {
    if (!game.IsInPlay() || GameData::Instance().poolData.isNetVs) return;
    game.PauseGame();
    held_ = true;
  } else if (std::exchange(held_, false)) {
    DlgPanelCtr* dialogs = DlgPanelCtr::Instance();
    if (!dialogs || !dialogs->visible<LeaveDlgCtr>()) game.ResumeGame();  // this dialog pauses the match, too
  }
}
