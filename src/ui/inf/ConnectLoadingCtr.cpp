#include "ui/inf/ConnectLoadingCtr.h"

#include <algorithm>

#include "core/screen/ScreenAdaptor.h"
#include "data/GameData.h"
#include "engine/base/Loop.h"
#include "net/NetMgr.h"
#include "ui/GameMgr.h"

void ConnectLoadingCtr::Show(const std::string& tip) {
  SetItemVisible(&node(), true);
  SetItemVisible(offLineBtn, false);
  dsp_UILabel->setText(tip);
}

void ConnectLoadingCtr::OnOffline() {
  ForceHide();
  onOffline();
}

void ConnectLoadingCtr::Update(float) {
  constexpr float kTurn = 180;  // degrees a second, in real time: an offline match may stand still
  wheel->setEuler({0, 0, wheel->euler().z - kTurn * clockNow().realDt});
}

void NetStateCtr::Update(float) {
  if ((second_ += clockNow().realDt) < 1) return;
  second_ = 0;
  const auto& data = GameData::Instance();
  const bool match = GameMgr::Instance().IsInPlay();
  const bool shown = match ? data.poolData.isNetVs : !data.netData.playOnOffline;
  SetItemVisible(signal_UISprite, shown);
  if (!shown) return;
  // On narrow screens the menu's top bar shrinks round its middle; the bars stand beside the name on it.
  constexpr Vec2 kTopBar{0, 200};
  const Vec2 onBar = kTopBar + (inMenu - kTopBar) * ScreenAdaptor::getScaleX();
  signal_UISprite->node().setPosition(Vec3(match ? inMatch : onBar, 0));
  const int quality = std::clamp(NetMgr::Instance().M_NetQualityMgr().GetQualityStateId(), 1, 4);
  signal_UISprite->setSprite("play:Signal_" + std::to_string(quality - 1));
}
