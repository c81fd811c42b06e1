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
  ad_ = &place->node().add<ImmersiveAdAnchor>();
  ad_->adName = "overlay_interstitial";
  ad_->fit = [this](float aspectRatio) { return Fit(aspectRatio); };
}

std::optional<AdFit> ImmersiveInterstitialPanel::Fit(float aspectRatio) {
  constexpr float kHalfCornerHeight = 32;
  const Vec2 screen(UIRoot::screenWidth(), UIRoot::kScreenHeight);
  const AdMargins margins = CloseMargins(screen);
  const auto fit = FitAd(screen, aspectRatio, margins);
  // The close button is beside the ad, level with its upper edge.
  if (fit) corner->setPosition({fit->size.x / 2 + margins.side / 2, fit->size.y / 2 - kHalfCornerHeight, 0});
  return fit;
}

bool ImmersiveInterstitialPanel::Show(std::function<void()> onHide) {
  if (IsShowing()) return false;
  if (!ad_->IsAdValid()) {
    ImmersiveAdInventory::Instance()->Refresh(ad_->adName);  // so that an ad is ready the next time
    return false;
  }
  node().setActive(true);
  ad_->SetWanted(true);
  if (!ad_->IsShowing()) {
    node().setActive(false);
    return false;
  }
  isShowing_ = true;
  onHide_ = std::move(onHide);
  shownTime_ = 0;
  node().get<Panel>()->ignorePressesBriefly();
  Update(0);  // shows the countdown in this step
  return true;
}

void ImmersiveInterstitialPanel::Update(float) {
  constexpr float kFadeSeconds = 0.3f;
  // The ad ignores clicks in its first second: they may be meant for the screen below.
  constexpr float kClickDelaySeconds = 1;
  Panel& panel = *node().get<Panel>();
  const float step = clockNow().realDt / kFadeSeconds;
  panel.alpha = std::clamp(panel.alpha + (isShowing_ ? step : -step), 0.0f, 1.0f);
  if (!isShowing_) return node().setActive(panel.alpha > 0);
  if (!ad_->IsShowing()) return ForceClose();
  PauseMatch(/*isAdOpen=*/true);
  const float timeLeft = closeDelaySeconds - shownTime_;
  shownTime_ += clockNow().realDt;
  guard_->adUiHost = shownTime_ < kClickDelaySeconds ? nullptr : &place->node();
  SetItemVisible(closeButton, timeLeft <= 0);
  SetItemVisible(countdownLabel, timeLeft > 0);
  countdownLabel->setText(std::to_string(std::max(int(std::ceil(timeLeft)), 1)));
}

/// Closes the panel. While it fades out, the player can already use the screen below.
void ImmersiveInterstitialPanel::ForceClose() {
  if (!std::exchange(isShowing_, false)) return;
  node().get<Panel>()->ignorePressesWhileClosing();
  ad_->SetWanted(false);
  PauseMatch(/*isAdOpen=*/false);
  if (const auto callback = std::exchange(onHide_, nullptr)) callback();
}

void ImmersiveInterstitialPanel::HideAtOnce() {
  node().setActive(false);
  onHide_ = nullptr;  // it belongs to a screen that the player has left
  ForceClose();
}

/// Pauses an offline match while the ad covers it, and resumes it after that.
void ImmersiveInterstitialPanel::PauseMatch(bool isAdOpen) {
  if (!GameMgr::Exists()) return;
  GameMgr& game = GameMgr::Instance();
  if (isAdOpen) {
    if (!game.IsInPlay() || GameData::Instance().poolData.isNetVs) return;
    game.PauseGame();
    hasPausedMatch_ = true;
  } else if (std::exchange(hasPausedMatch_, false)) {
    // The LeaveDlgCtr pauses the match, too. While it is open, the match must stay paused.
    DlgPanelCtr* dialogs = DlgPanelCtr::Instance();
    if (!dialogs || !dialogs->isVisible<LeaveDlgCtr>()) game.ResumeGame();
  }
}
