#include "menu/TopGroupCtr.h"

#include <algorithm>

#include "core/sound/AudioManager.h"
#include "core/time/TimeUtil.h"
#include "core/util/StrUtil.h"
#include "data/GameData.h"
#include "menu/MenuPanelCtr.h"
#include "menu/MenuSceneCtr.h"
#include "net/DealMgr.h"
#include "ui/NotYet.h"

bool MenuBar::IsEnable() { return !GameData::Instance().netData.playOnOffline; }

void TopGroupCtr::Show() {
  SetItemVisible(&node(), true);
  SetItemVisible(handle_UISprite, false);
  UpdateUI();
  m_IsVisible = true;
}
void TopGroupCtr::ShowOffline() {
  Show();
  Place();
}

void TopGroupCtr::Update(float dt) {
  if ((second_ += dt) < 1) return;
  second_ = 0;
  UpdateUI_FreeCoins();
}

void TopGroupCtr::UpdateUI() {
  const auto& player = GameData::Instance().playerData;
  const bool online = IsEnable();
  avatarCtr->UpdateUi(player);
  name_UILabel->setText(player.name.empty() ? "Guest" : player.name);
  lv_UILabel->setText(std::to_string(player.lv));
  lv_Progress_UISlider->setValue(float(player.lv_progress));
  UpdateUI_Coin(player.coin);
  gem_UILabel->setText(StrUtil::GetNumWithComma(player.gem));
  cuePieceLabel->setText(StrUtil::GetNumWithComma(player.cuePieceNum));
  for (auto& button : onlineBtns) button->setEnabledLook(online);
  for (auto& sprite : onlineSprites) sprite->setGrey(!online);
  UpdateUI_FreeCoins();
  const bool connecting = GameData::Instance().netData.isBackConnecting;
  SetItemVisible(connectBtn, !online);
  connectBtn->setEnabledLook(!connecting);
  state_UILabel->setText(connecting ? "Connecting..." : "Connect");
}

void TopGroupCtr::UpdateUI_Coin(int64_t coins) {
  if (coins == currCoin) return coin_UILabel->setText(StrUtil::GetNumWithComma(coins));
  coinTweener.kill();
  const int64_t from = tmpCoin;
  currCoin = coins;
  coinTweener = tween(*this, 0, 1, 1, [this, from](float part) {
                  tmpCoin = part >= 1 ? currCoin : from + int64_t(double(currCoin - from) * double(part));
                  coin_UILabel->setText(StrUtil::GetNumWithComma(tmpCoin));
                }).realTime();
}

void TopGroupCtr::UpdateUI_FreeCoins() {
  constexpr int64_t kHour = 3600000;
  const bool known = TimeUtil::isServerTimeValid;
  const int64_t left =
      GameData::Instance().playerData.other_data.free_coin_end_time - TimeUtil::CurrentTimeMills_Server();
  freeCoin_UIBtn->setEnabledLook(known && left < 1 && IsEnable());
  const bool counting = known && left >= 1;
  freeCoinLeftTime_UILabel->setText(counting ? TimeUtil::GetTimeString_ms(int(std::min(left, kHour) / 1000))
                                             : "Collect now");
}

void TopGroupCtr::CheckTutorial() {
  const auto& settings = GameData::Instance().settingData;
  const bool point = settings.isTutorialOver && !settings.tutorialChangeAvatored1 && IsEnable();
  SetItemVisible(handle_UISprite, point);
  if (!point) return pointing_.kill();
  if (!pointing_.playing())
    pointing_ = tween(*this, localY(*handle_UISprite), -33.0f, 0.8f).from(-55.0f).loops(-1);
}

// ---- buttons

void TopGroupCtr::OnShowPlayerInf() {
  GameData::Instance().settingData.tutorialChangeAvatored1 = true;
  pointing_.kill();
  SetItemVisible(handle_UISprite, false);
  NotYet("profile");
}
void TopGroupCtr::OnShowCoin() { NotYet("coin store"); }
void TopGroupCtr::OnShowGem() { NotYet("gem store"); }
void TopGroupCtr::OnShowCuePiece() { NotYet("hamper"); }
void TopGroupCtr::OnFreeCoin() { DealMgr::Instance().GetFreeCoin(); }
void TopGroupCtr::OnSlot() { NotYet("prize wheel"); }
void TopGroupCtr::OnDailyBouns() { NotYet("daily bonus"); }
void TopGroupCtr::OnCueBox() { NotYet("cue boxes"); }
void TopGroupCtr::OnVideo() { NotYet("videos"); }
void TopGroupCtr::OnPiggy() { NotYet("piggy bank"); }
void TopGroupCtr::OnFestival() { NotYet("festival"); }
void TopGroupCtr::OnConnect() { MenuSceneCtr::Instance().OffLine_Reconnect(); }
