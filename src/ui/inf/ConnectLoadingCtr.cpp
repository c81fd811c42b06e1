/*
 * Animates the connection spinner and picks the sprite for the connection quality. Both add up
 * `realDt` and ignore the `dt` they are given.
 */
#include "ui/inf/ConnectLoadingCtr.h"

#include <algorithm>

#include "data/GameData.h"
#include "data/NetData.h"
#include "data/match/PoolData.h"
#include "engine/base/Loop.h"
#include "engine/ui/Panel.h"
#include "net/NetMgr.h"
#include "ui/GameMgr.h"

void ConnectLoadingCtr::Show(const std::string& tip) {
  SetItemVisible(&node(), true);
  SetItemVisible(offLineBtn, false);
  dsp_UILabel->setText(tip);
  shownSeconds_ = 0;
  // Applies the reset time at once; otherwise the panel could keep its old alpha until the next
  // update.
  Update(0);
}

void ConnectLoadingCtr::OnOffline() {
  ForceHide();
  onPlayOffline();
}

void ConnectLoadingCtr::Update(float) {
  constexpr float kDegreesPerSecond = 180;  // of real time, also while an offline match is paused
  wheel->setEuler({0, 0, wheel->euler().z - kDegreesPerSecond * clockNow().realDt});
  constexpr float kDelay = 2, kFade = 0.3f;  // seconds; most connections take less, and need no spinner
  shownSeconds_ += clockNow().realDt;
  // Stays at 0 for the first 2 seconds, is 0.5 after 2.15 and reaches 1 after 2.3.
  node().get<Panel>()->alpha = std::clamp((shownSeconds_ - kDelay) / kFade, 0.0f, 1.0f);
}

void NetStateCtr::Update(float) {
  // Starts at 1, so the first update sets the sprite without a delay.
  secondsSinceUpdate_ += clockNow().realDt;
  if (secondsSinceUpdate_ < 1) return;
  secondsSinceUpdate_ = 0;
  const auto& data = GameData::Instance();
  const bool isInMatch = GameMgr::Instance().IsInPlay();
  const bool shown = isInMatch ? data.poolData.isNetVs : !data.netData.playOnOffline;
  SetItemVisible(signal_UISprite, shown);
  if (!shown) return;
  // Limits the state to 1 to 4, which selects the sprites Signal_0 to Signal_3.
  const int quality = std::clamp(NetMgr::Instance().M_NetQualityMgr().GetQualityStateId(), 1, 4);
  signal_UISprite->setSprite("play:Signal_" + std::to_string(quality - 1));
}
