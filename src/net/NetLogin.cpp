#include "net/NetLogin.h"

#include "core/log/Debuger.h"
#include "core/module/GlobalEvent.h"
#include "core/time/TimeUtil.h"
#include "core/time/Timer.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/NetData.h"
#include "data/downloads/AssetUpdateManager.h"
#include "data/downloads/VersionMgr.h"
#include "data/match/PoolData.h"
#include "data/records/PlayerData.h"
#include "data/tables/ServerConfigureData.h"
#include "engine/base/Loop.h"
#include "net/DealMgr.h"
#include "net/NetMgr.h"
#include "net/UpdatePlayer.h"
#include "platform/Platform.h"
#include "proto/login.h"
#include "proto/offers.h"
#include "proto/shared.h"

namespace {

constexpr auto kTag = "NetLogin";
constexpr int64_t kUpdateTipPause = 600000;  // ms between two tips about an update that may wait
constexpr int64_t kVideoBonusPause = 2000;   // ms between two requests for the reward of a video ad
// s for each of the two downloads of a login. Both together must be shorter than Var::TIMEOUT_RECONNECT, so
// that slow downloads don't let a reconnection fail.
constexpr float kFileTimeout = 8;

GameData& Data() { return GameData::Instance(); }

AssetFileInfo FileInfo(const CCFileItem& item) {
  return {item.name().substr(0, item.name().rfind('.')), item.md5(), item.url()};
}

/// Returns whether the answer contains a new token, and perhaps a new account.
bool IsNewIdentity(const CCLoginResponse& answer) {
  return answer.token_state() == Var::TOKEN_STATE_NEW_CHECK || answer.token_state() == Var::TOKEN_STATE_NEW;
}

/// Returns whether this device can log in again after storing the answer. A new account without a token, or
/// another player's record beside this device's token, would lock the player out.
bool HasUsableIdentity(const CCLoginResponse& answer) {
  if (IsNewIdentity(answer)) return !answer.token().empty() && !answer.player().id().empty();
  const bool isRefused = answer.token_state() == Var::TOKEN_STATE_INVALID;  // this answer isn't stored
  return isRefused || !answer.has_player() || answer.player().id() == Data().GetUUID();
}

bool IsDue(const CCBonus& bonus) { return bonus.result() == 0 && bonus.num() > 0; }

}  // namespace

NetLogin::NetLogin(NetMgr& netMgr) : net_(netMgr) {
  net_.messages.On(CodeOf<CCLoginResponse>, *this,
                   [this](const NetMessage& message) { HandleLogin(message.AsShared<CCLoginResponse>()); });
  net_.messages.On<CCGetRewardResponse>(*this, [this](auto& answer) {
    if (answer.type() == Var::REWARD_TYPE_AD) paidVideosAtRequest_ = -1;
  });
  GlobalEvent::onAccountChanged.AddListener(*this, [this] { paidVideosAtRequest_ = -1; });
  GameData::onSaveStateChanged.AddListener(*this, [this] { LoginCofrim(); });
}

void NetLogin::Login() {
  auto& loginState = Data().netData.loginState;
  if (loginState == LoginState::RUNNING) return;
  loginState = LoginState::RUNNING;
  // If this connection already has an unanswered request, the answer to that request completes this login.
  if (std::exchange(unansweredConnection_, net_.m_Attempt) == net_.m_Attempt) return;
  requestTime_ = clockNow().real;

  CCLoginRequest request;
  request.set_user_id(Data().GetUUID());
  request.set_type(Data().IsCreateUUID() ? 1 : 0);  // 1: create a guest account, 0: log in
  request.set_client_version(VersionMgr::CLIENT_VERSION);
  request.set_token(Data().GetToken());
  request.set_sub_cv(Platform::GetClientVersion());
  request.mutable_other()->set_is_check_file(true);
  for (const auto& table : AssetUpdateManager::Instance().LocalConfigFileInfoList()) {
    auto& item = *request.mutable_other()->add_file_items();
    item.set_name(table.Name);
    item.set_md5(table.MD5);
  }
  TimeUtil::startTime = TimeUtil::CurrentTimeMills();
  if (auto body = Encode(request))
    net_.Request(TimeUtil::startTime, CodeOf<CCLoginRequest>, std::move(*body));
  Data().netData.Init_StartLogin();
}

bool NetLogin::NeedsNewConnection() const {
  const bool isOld = Data().netData.IsLoginOutdated() || clockNow().real - requestTime_ > Var::TIMEOUT_LOGIN;
  return unansweredConnection_ && unansweredConnection_ == net_.m_Attempt && isOld;
}

void NetLogin::HandleLogin(const std::shared_ptr<const CCLoginResponse>& answer) {
  // The answer replaces the account and its token, so the game must have requested it.
  if (!std::exchange(unansweredConnection_, 0))
    return Debuger::LogWarning(kTag, "ignored a login answer without a request");
  if (Data().netData.loginState != LoginState::RUNNING) return HandleLateLogin(*answer);
  ++answerCount_;
  if (IsError(answer->status()) || !HasUsableIdentity(*answer)) return net_.LoginFailed();
  if (answer->token_state() == Var::TOKEN_STATE_NEW_CHECK && Data().UseStoredGuest()) {
    Data().netData.loginState = LoginState::NONE;
    return Login();  // as the stored guest. The new account is never confirmed to the server
  }

  TimeUtil::endTime = TimeUtil::CurrentTimeMills();
  // A slow answer contains an old server time, and the game's own estimate is better. With the old time, each
  // turn would end before its clock has run down.
  const int64_t answerTimeMs = TimeUtil::endTime - TimeUtil::startTime;
  const int64_t ageMs = TimeUtil::CurrentTimeMills_Server() - answer->curr_timestamp();
  const bool isLate = TimeUtil::isServerTimeValid && ageMs > 0 && ageMs <= answerTimeMs;
  if (answer->has_curr_timestamp() && !isLate) TimeUtil::UpdateTimeGapMills(answer->curr_timestamp());
  Var::version_state = answer->version_state();
  Var::token_state = answer->token_state();
  VersionMgr::SERVER_VERSION = answer->server_version();
  if (answer->token_state() == Var::TOKEN_STATE_INVALID) {
    Debuger::LogWarning(kTag, "the server does not accept this identity");
    net_.m_Refused = true;
    net_.LoginFailed();
    // The loading screen continues: the menu shows the reason, and the player can play offline.
    if (const auto callback = std::exchange(net_.connectedCallback, {})) callback(nullptr);
    return;
  }
  // This must come first: for a new account, it clears the old account's data.
  if (IsNewIdentity(*answer)) StoreNewAccount(*answer);
  if (answer->has_player()) Data().poolData.UpdateSelfData_Create(answer->player());
  Debuger::Log(kTag, "the account is {}", Data().playerData.id);
  // Save all records: the next start takes the token from the player's record, and the old token is no longer
  // valid.
  if (IsNewIdentity(*answer)) Data().Save();
  LoginCofrim();

  net_.loginOtherInfo = {answer, &answer->other()};
  auto& netData = Data().netData;
  PlayGameStateData interruptedMatch;
  interruptedMatch.Update(answer->other().cur_play_game_state());
  // m_PendingConnection is still the connection of the last successful login.
  netData.OnLoginAnswer(interruptedMatch.IsMatchRunning(),
                        /*isNewConnection=*/net_.m_PendingConnection != net_.m_Attempt);
  // If a match was found after the login request, the answer doesn't contain it. Then the stored state of the
  // match stays.
  const bool isOutdated = netData.MatchSuccess() && netData.IsLoginOutdated();
  if (interruptedMatch.IsMatchRunning() || !isOutdated)
    netData.playGameStateData = std::move(interruptedMatch);
  if (answer->has_server_config_data()) ServerConfigureData::Update(answer->server_config_data());
  DownloadConfigFiles([this] { CheckDownloadUpdateInfo(); });
}

/// Handles an answer that came after the login had failed. The next login needs the new token, because the
/// server may no longer accept the old one.
void NetLogin::HandleLateLogin(const CCLoginResponse& answer) {
  Debuger::LogWarning(kTag, "a login answer came too late");
  const bool isOwnAccount = HasUsableIdentity(answer) && answer.player().id() == Data().GetUUID();
  if (IsError(answer.status()) || !IsNewIdentity(answer) || !isOwnAccount) return;
  StoreNewAccount(answer);
  Data().Save();
  LoginCofrim();
}

void NetLogin::StoreNewAccount(const CCLoginResponse& answer) {
  mustConfirm_ = answer.token_state() == Var::TOKEN_STATE_NEW_CHECK;
  Debuger::Hide(answer.token());
  Data().UpdateCurrPlayer(answer.player().id(), answer.token(), answer.player().face_book_id());
}

/// Confirms a new account to the server after it has been saved, because a confirmed account must survive a
/// crash. On a full disk the confirmation waits until saving works again.
void NetLogin::LoginCofrim() {
  if (!Data().IsSaved() || !std::exchange(mustConfirm_, false)) return;
  CCLoginConfirmRequest request;
  request.set_user_id(Data().playerData.id);
  request.set_token(Data().playerData.token);
  if (auto body = Encode(request))
    net_.Request(TimeUtil::CurrentTimeMills_Server(), CodeOf<CCLoginConfirmRequest>, std::move(*body));
}

std::function<void()> NetLogin::WithFileTimeout(std::function<void()> onDone) {
  const auto runOnce = [this, answer = answerCount_,
                        onDone = std::make_shared<std::function<void()>>(std::move(onDone))] {
    if (const auto callback = std::exchange(*onDone, {}); callback && answer == answerCount_) callback();
  };
  net_.m_Delays.AddDelayEvent(*this, runOnce, kFileTimeout);
  return runOnce;
}

void NetLogin::DownloadConfigFiles(std::function<void()> downloadOver) {
  std::vector<ConfigFileInfo> wanted;
  for (const auto& item : net_.loginOtherInfo->file_items()) wanted.push_back({FileInfo(item)});
  if (wanted.empty()) return downloadOver();
  Debuger::Log(kTag, "{} tables to download", wanted.size());
  AssetUpdateManager::Instance().DownloadFiles(
      std::move(wanted), [onDone = WithFileTimeout(std::move(downloadOver))](auto&) { onDone(); });
}

void NetLogin::CheckDownloadUpdateInfo() {
  const auto& other = *net_.loginOtherInfo;
  const int tip = other.upgrade_tip_state();
  const bool isShown = tip == Var::UPGRADE_FEATURE_TIP || tip == Var::UPGRADE_FEATURE_SHOW;
  if (!isShown || !other.has_upgrade_rs_file_item()) return DownloadUpdateInfoOver();
  AssetUpdateManager::Instance().DownloadFile(
      TextureFileInfo(FileInfo(other.upgrade_rs_file_item())),
      [onDone = WithFileTimeout([this] { DownloadUpdateInfoOver(); })](auto&) { onDone(); });
}

void NetLogin::DownloadUpdateInfoOver() {
  // The loading screen's login has a callback, and ends here. The menu then logs in again.
  if (const auto callback = std::exchange(net_.connectedCallback, {})) return callback(net_.loginOtherInfo);
  // If the connection was lost during the downloads, the game must log in again on the next connection.
  const bool isLost = Data().netData.loginState != LoginState::RUNNING || unansweredConnection_ != 0;
  if (!isLost) CheckShowUpdateDlg();
}

void NetLogin::CheckShowUpdateDlg() {
  // `FirstLoginOtherInfo` comes from the loading screen's login. It is kept until `CheckRewards` has used it.
  const auto& other = net_.FirstLoginOtherInfo ? *net_.FirstLoginOtherInfo : *net_.loginOtherInfo;
  const bool mustUpdate = !VersionMgr::CheckVersionVaild();
  // An update that may wait isn't offered during a match, nor again within `kUpdateTipPause`.
  if (!mustUpdate) {
    const int64_t now = TimeUtil::CurrentTimeMills();
    if (!VersionMgr::CheckVersionCompatitable() || net_.messages.Scene() == NetScene::Play ||
        lastTipVersionTime + kUpdateTipPause >= now)
      return SetLoginSuccess();
    lastTipVersionTime = now;
  }
  net_.onShowUpdate.Invoke({.hasImage = other.upgrade_tip_state() == Var::UPGRADE_FEATURE_TIP});
  SetLoginSuccess();
}

void NetLogin::SetLoginSuccess() {
  net_.LoginSuccess();
  Data().Save();
  Data().netData.playOnOffline = Data().netData.isBackConnecting = false;
  net_.onRefreshAfterLogin.Invoke();
  net_.M_NetQualityMgr().ResetCheck();
  if (!net_.CheckFacebookLoginedAfterLogin()) {
    Platform::GetIP();
    CheckRewards();
    CheckVideoBonus();
  }
  net_.RoomMgrStateRequest();
  net_.LoginSuccessRequest(VersionMgr::CLIENT_VERSION);
  net_.GetMailsRequest();
  net_.GetFriendAddRequestsRequest();
  net_.ResendChoices();
  GlobalEvent::onLoginSuccess.Invoke();
}

void NetLogin::CheckRewards() {
  const auto info = net_.FirstLoginOtherInfo ? net_.FirstLoginOtherInfo : net_.loginOtherInfo;
  if (!info) return;
  const auto show = [this, info](NetMgr::LoginBonus kind, const CCBonus& bonus) {
    if (IsDue(bonus)) net_.onLoginBonus.Invoke(kind, bonus);
  };
  if (info->upgrade_tip_state() == Var::UPGRADE_FEATURE_SHOW)
    net_.onShowUpdate.Invoke({.hasImage = true, .showsNews = true});
  show(NetMgr::LoginBonus::ClientUpgrade, info->client_upgrade_bonus());
  show(NetMgr::LoginBonus::EndedMatch, info->pvp_back_bonus());
  show(NetMgr::LoginBonus::ServerUpgrade, info->server_upgrade_bonus());
  net_.FirstLoginOtherInfo = nullptr;
}

/// Requests the reward for a video ad that the player has watched. Each ad has one reward. If the connection
/// broke before the answer arrived, the player's record shows whether the last reward was paid.
void NetLogin::CheckVideoBonus() {
  const int64_t now = TimeUtil::CurrentTimeMills();
  const int paid = Data().playerData.other_data.AllWatchVideoTimes;
  // On the same connection, the answer may still arrive.
  const bool isAnswerLost = paid == paidVideosAtRequest_ && net_.ConnectionId() != videoBonusConnection_;
  if (!Var::HAS_VIDEO_BONUS && !isAnswerLost) return;
  if (now - lastCheckVideoBonusTimeMills <= kVideoBonusPause) {
    const auto checkAgain = [this] {
      lastCheckVideoBonusTimeMills = 0;
      if (net_.IsLoginSuccessed()) CheckVideoBonus();
    };
    return net_.m_Delays.AddDelayEvent(*this, checkAgain, float(kVideoBonusPause) / 1000);
  }
  Var::HAS_VIDEO_BONUS = false;
  paidVideosAtRequest_ = paid;
  videoBonusConnection_ = net_.ConnectionId();
  DealMgr::Instance().GetADBonus();
  lastCheckVideoBonusTimeMills = now;
}
