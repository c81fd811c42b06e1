/*
 * Fills the menu's top bar from the records in `GameData` and keeps it current. `UpdateUI` redraws
 * the whole bar, while `Update` runs two timers: a short one for the free-coin countdown, and a
 * longer one that checks whether to ask the server for newer data. Answers to these requests
 * aren't handled here; the next redraw shows what the records then contain. `IsEnable` decides in
 * many places what can be pressed, shown or requested.
 */
#include "menu/TopGroupCtr.h"

#include <algorithm>
#include <utility>

#include "analytics/Flurry.h"
#include "core/time/TimeUtil.h"
#include "core/values/Dsp.h"
#include "data/GameData.h"
#include "data/NetData.h"
#include "data/records/AssetData.h"
#include "data/records/PlayerData.h"
#include "data/records/SettingData.h"
#include "menu/MenuSceneCtr.h"
#include "net/DealMgr.h"
#include "net/NetMgr.h"
#include "platform/Platform.h"
#include "ui/MenuLink.h"
#include "ui/effects/PointingHand.h"

namespace {
PlayerData& Player() { return GameData::Instance().playerData; }
AssetData& Assets() { return GameData::Instance().assetData; }
}  // namespace

// Reads only the flag for offline play, which doesn't tell whether the login has finished. The two
// refresh methods therefore also check `IsLoginSuccessed`.
bool MenuBar::IsEnable() { return !GameData::Instance().netData.playOnOffline; }
void MenuBar::ShowConnectHint() { Platform::ToastShort("Connect to open this."); }

void TopGroupCtr::Start() {
  OnlineHint::Add(onlineBtns);
  freeCoin_UIBtn->node().add<OnlineHint>();
  for (const auto& button : storeBtns)
    button->onClick.connect(*this, [] {
      // This listener only logs, and a press while offline doesn't count as an opened store.
      if (IsEnable()) Flurry::LogStoreOpened(Flurry::CHARGESOURCE_DIRECT);
    });
}

void TopGroupCtr::Show() {
  Appear();
  UpdateUI();
}
void TopGroupCtr::ShowOffline() {
  MoveIntoView();
  Show();
}

void TopGroupCtr::Update(float dt) {
  constexpr float kFreeCoinUpdateSeconds = 1, kRefreshSeconds = 10;
  secondsSinceFreeCoinUpdate_ += dt;
  secondsSinceRefresh_ += dt;
  if (secondsSinceFreeCoinUpdate_ >= kFreeCoinUpdateSeconds) {
    secondsSinceFreeCoinUpdate_ = 0;
    UpdateUI_FreeCoins();
  }
  if (secondsSinceRefresh_ >= kRefreshSeconds) {
    // Starting again at zero drops the excess, so after a very long frame the checks run once
    // instead of catching up.
    secondsSinceRefresh_ = 0;
    RefreshVideoRewards();
    RefreshAfterMidnight();
  }
}

/// Requests the rewards for video ads again when the server has changed them.
void TopGroupCtr::RefreshVideoRewards() {
  // Until the record holds a later `next_refresh_time`, the request is repeated at each check.
  if (IsEnable() && NetMgr::Instance().IsLoginSuccessed() &&
      Player().videoData.next_refresh_time < TimeUtil::CurrentTimeMills_Server())
    NetMgr::Instance().GetVideoDataRequest();
}

/// Requests the player's record after midnight: it contains the new day's bonus.
void TopGroupCtr::RefreshAfterMidnight() {
  NetMgr& net = NetMgr::Instance();
  // Returning before `checkedDay_` changes keeps a midnight that passes offline pending: the first
  // check after the login still notices it.
  if (!IsEnable() || !net.IsLoginSuccessed()) return;
  constexpr int64_t kDay = TimeUtil::SECONDS_IN_DAY * 1000;  // ms
  constexpr int64_t kDelay = 2000;                           // ms; the server's day must have changed first
  // The delay moves the change of date to two seconds after midnight. At 00:00:01 server time, the
  // result is still the previous day; at 00:00:02 it is the new one.
  const auto dayOf = [](int64_t deviceTime) { return (deviceTime + TimeUtil::TIMEGAPMILLS - kDelay) / kDay; };
  // Before the first check, the record is that of the login, which may have been just before midnight.
  if (checkedDay_ == 0) checkedDay_ = dayOf(TimeUtil::startTime);
  const int64_t day = dayOf(TimeUtil::CurrentTimeMills());
  // The new day is stored before the request goes out, so a change of date sends one request, not
  // one at each check.
  if (std::exchange(checkedDay_, day) != day) net.GetPlayerData(Player().id, NetMgr::kSelf, Player().name);
}

void TopGroupCtr::UpdateUI() {
  const PlayerData& player = Player();
  const bool online = IsEnable();
  avatarCtr->UpdateUi(player);
  name_UILabel->setText(player.name.empty() ? "Guest" : player.name);
  lv_UILabel->setText(std::to_string(std::max(player.lv, 1)));  // 0 before the first login
  lv_Progress_UISlider->setValue(float(player.lv_progress));
  for (auto& button : onlineBtns) button->setClickable(online);
  for (auto& sprite : onlineSprites) sprite->setGrey(!online);
  if (!online) PointingHand::SetVisible(avatarCtr->node(), false);  // `CheckTutorial` shows it again
  SetItemVisible(festivalBtn, MenuLink::IsRegistered("festival"));
  SetItemVisible(PiggyBtn, MenuLink::IsRegistered("piggy bank"));
  const bool hasVideos = Platform::IsVersionValid_PlayVideo();
  SetItemVisible(videoBtn, hasVideos);
  if (!hasVideos) PiggyBtn->setY(videoBtn->position().y);  // fills the gap of the hidden button
  UpdateUI_FreeCoins();
  // Needed even though `UpdateUI_FreeCoins` may have just called it: that happens only when the
  // free-coin button changes, and the other badges have their own conditions.
  UpdateUI_Tip();
  const bool connecting = GameData::Instance().netData.isBackConnecting;
  SetItemVisible(connectBtn, !online);
  connectBtn->setClickable(!connecting);
  state_UILabel->setText(connecting ? Dsp::CONNECTING : Dsp::CONNECT);
}

void TopGroupCtr::UpdateUI_Tip() {
  const bool online = IsEnable();
  const OtherData& other = Player().other_data;
  freeCoinTip->SetText(online && other.IsFreeCoinEnable() ? "!" : "");
  MenuLink::SetBadge("cue boxes", Assets().HasOwnBox() ? "!" : "");
  MenuLink::SetBadge("videos", Platform::isVideoAvailable() ? "!" : "");
  // This badge gets a number instead of a text; a negative count becomes 0.
  MenuLink::SetBadge("prize wheel", std::max(Assets().freeSpinTimes, 0));
  MenuLink::SetBadge("daily bonus", other.HasDailyBounsNotGet() ? "!" : "");
}

void TopGroupCtr::UpdateUI_FreeCoins() {
  constexpr int64_t kMaxMs = 3600000;  // an hour: the longest time between two gifts
  const OtherData& other = Player().other_data;
  // The button itself remembers the result of the last call, so read it before `setClickable`
  // replaces it.
  const bool ready = other.IsFreeCoinEnable(), wasReady = freeCoin_UIBtn->isClickable();
  // A time that has run out counts as 0, and more than an hour as an hour. The integer division
  // below drops fractions: 59,999 ms becomes 59.
  const int64_t remainingMs = std::clamp<int64_t>(other.LeftFreeCoinTime(), 0, kMaxMs);
  freeCoin_UIBtn->setClickable(ready && IsEnable());
  freeCoinLeftTime_UILabel->setText(ready ? "Collect now"
                                    : TimeUtil::isServerTimeValid
                                        ? TimeUtil::GetTimeString_ms(float(remainingMs / 1000))
                                        : "When online");
  // The countdown calls this method again and again, so the badges are updated only when the
  // button has switched on or off.
  if (wasReady != freeCoin_UIBtn->isClickable()) UpdateUI_Tip();
}

void TopGroupCtr::CheckTutorial() {
  auto& settings = GameData::Instance().settingData;
  // The hand shows where to change the avatar. A player with several avatars doesn't need this hint.
  if (Assets().AvatarCount() > 1) settings.tutorialChangeAvatored1 = settings.tutorialChangeAvatored2 = true;
  // `OnShowPlayerInf` sets the same flag, so opening the profile ends the hint. Being offline only
  // hides the hand, and a later call can show it again.
  const bool showHand = MenuLink::IsRegistered("profile") && settings.IsTutorialOver() &&
                        !settings.tutorialChangeAvatored1 && IsEnable();
  PointingHand::SetVisible(avatarCtr->node(), showHand);
}

// ---- buttons

void TopGroupCtr::OnShowPlayerInf() {
  GameData::Instance().settingData.tutorialChangeAvatored1 = true;
  // Setting the flag doesn't remove a hand that is already visible; it would stay until the next
  // `CheckTutorial`.
  PointingHand::SetVisible(avatarCtr->node(), false);
  MenuLink::Open("profile");
}
void TopGroupCtr::OnFreeCoin() {
  DealMgr::Instance().GetFreeCoin();
  Flurry::FlurryLogEvent(Flurry::FREE_COINS_GET, 1);
}
void TopGroupCtr::OnConnect() { MenuSceneCtr::Instance().Connect(); }
