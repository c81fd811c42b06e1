#include "player/account/FacebookAccount.h"

#include "analytics/Flurry.h"
#include "core/log/Debuger.h"
#include "core/module/GlobalEvent.h"
#include "core/values/Dsp.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/match/PoolData.h"
#include "data/records/PlayerBasicInfo.h"
#include "data/records/PlayerData.h"
#include "data/records/SettingData.h"
#include "dialogs/DlgQueue.h"
#include "dialogs/rewards/OperationResponseDlgCtr.h"
#include "net/DealMgr.h"
#include "net/NetMgr.h"
#include "platform/Platform.h"
#include "player/account/AccountDlgs.h"
#include "player/settings/SettingDlgCtr.h"
#include "proto/account.h"
#include "proto/player.h"
#include "ui/GameMgr.h"
#include "ui/host/UIMgr2D.h"
#include "ui/prompts/FakeLoadingCtr.h"

namespace {
constexpr auto kTag = "FacebookAccount";
GameData& Data() { return GameData::Instance(); }

/// Opens the login of Facebook. `isLogin` has no effect.
void StartLogin() { Platform::FacebookLink(/*isLogin=*/false, /*callback=*/{}); }
template <class T>
T* VisibleDialog() {
  T* dialog = DlgPanelCtr::Instance()->getIfLoaded<T>();
  return dialog && dialog->M_IsVisible() ? dialog : nullptr;
}
}  // namespace

// ---- the buttons

void FacebookAccount::Connect() {
  if (Data().playerData.IsFacebookIdValid() || !GameMgr::Instance().CheckFacebookVersion()) return;
  if (!Data().settingData.facebookLoginDeclinePermission) return StartLogin();
  DlgPanelCtr::Open<FacebookLoginAuthDlgCtr>(0.3f, Dsp::FACEBOOK_LOGIN_AUTH_DLG_TITLE,
                                             Dsp::FACEBOOK_LOGIN_AUTH_DLG_TIP1, [] {
                                               Data().settingData.facebookLoginDeclinePermission = false;
                                               StartLogin();
                                             });
}

void FacebookAccount::Disconnect() { Platform::FacebookUnlink(); }

// ---- callbacks from the platform

void FacebookAccount::Create() {
  Platform::onFacebook.AddListener(*this,
                                   [this](auto& callback, auto& json) { HandleCallback(callback, json); });
  NetMgr& net = NetMgr::Instance();
  net.CheckFacebookLoginedAfterLogin = [self = Ref<FacebookAccount>(this)] {
    return self && self->RequestPendingLink();
  };
  net.messages.On(CodeOf<CCFacebookLinkResponse>, *this, [this](const NetMessage& message) {
    HandleLinkResponse(message.AsShared<CCFacebookLinkResponse>());
  });
  net.messages.On<CCFacebookUnlinkResponse>(*this, [](auto&) { UIMgr2D::Instance().UpdateUI_Out(); });
}

void FacebookAccount::HandleCallback(const std::string& callback, const std::string& json) {
  if (callback == "Callback_FacebookLink" || callback == "Callback_FacebookLogin") return HandleLogin(json);
  if (callback == "Callback_FacebookLoginCancel") {
    Debuger::Log(kTag, "the login was cancelled");  // the JSON text may contain a token
    pendingUser_.reset();
    Data().settingData.facebookLoginDeclinePermission = true;
    return;
  }
  if (callback == "Callback_FacebookUnlink") {
    const auto user = ThirdPlatformUserItem::Parse(json);
    if (!user) return Debuger::LogError(kTag, "facebook unlink failed");
    Debuger::Hide(user->token);
    return DealMgr::Instance().FacebookUnlink(user->id, user->token);
  }
  if (callback == "Callback_GetFacebookFriends") {
    const auto found = ThirdPlatformUserItem::ParseFriends(json);
    if (!found) return Debuger::LogError(kTag, "get facebook friends failed");
    std::vector<ThirdPlatformFriendItem> friends;
    for (const auto& item : *found) friends.push_back({item.id, item.name});
    onFriends.Invoke(friends);
  }
}

/// Resumes the game as after any other pause. The next login of the menu then requests the link.
void FacebookAccount::HandleLogin(const std::string& json) {
  pendingUser_ = ThirdPlatformUserItem::Parse(json);
  if (!pendingUser_) {
    Debuger::LogError(kTag, "facebook link failed");
    return Platform::ToastShort(Dsp::OPERATION_FACEBOOK_LINK_TITLE_FAILED);
  }
  Debuger::Hide(pendingUser_->token);
  Debuger::Log(kTag, "facebook signin success, id={}", pendingUser_->id);
  Var::last_resumeState = Var::RESUME_STATE_FACEBOOK_LOGIN;
  GameMgr::Instance().OnResume();
}

bool FacebookAccount::RequestPendingLink() {
  const auto user = std::exchange(pendingUser_, std::nullopt);
  if (!user) return false;
  // The player may have begun a match before this login. In a match, no dialog waits for the answer.
  if (GameMgr::Instance().IsInPlay())
    NetMgr::Instance().FacebookLink(user->id, user->token);
  else
    DealMgr::Instance().FacebookLink(user->id, user->token);
  Data().FacebookPlayer.FacebookName = user->name;
  return true;
}

// ---- answers from the server

void FacebookAccount::HandleLinkResponse(const std::shared_ptr<const CCFacebookLinkResponse>& answer) {
  Debuger::Hide(answer->player().token());
  auto* waitingDialog = VisibleDialog<OperationResponseDlgCtr>();
  if (answer->result() == Var::RESULT_OK) return CompleteLink(*answer);
  if (answer->result() != Var::RESULT_OK_FACEBOOK_ALREADY_TAKEN) {
    if (waitingDialog) waitingDialog->OnResponse_FacebookLink(*answer);
    return;
  }
  // The Facebook user already has an account. Nothing changes unless the player chooses that account.
  const auto offer = [answer] {
    return DlgPanelCtr::Open<RecoverAccountDlgCtr>(0.3f, answer, [answer] { SwitchAccount(*answer); });
  };
  // This removes an earlier offer that is still in the queue.
  queuedOffer_.emplace();
  if (VisibleDialog<RecoverAccountDlgCtr>()) return;
  // If the waiting dialog has closed already or a match has begun, the offer waits for the menu.
  if (!waitingDialog || !GameMgr::Instance().IsInMenu()) return DlgQueue::Add(*queuedOffer_, offer);
  waitingDialog->OnClose();
  offer();
}

void FacebookAccount::CompleteLink(const CCFacebookLinkResponse& answer) {
  PlayerData& self = Data().playerData;
  Data().poolData.UpdateSelfData_BaseAndTask(answer.player());
  // The server may have given the account a new token.
  const CCPlayer& player = answer.player();
  if (player.id() == self.id && !player.token().empty()) self.UpdateToken(player.token());
  Data().SwitchToFacebookPlayer(self.id, self.token, self.faceBookId, /*isNew=*/true);
  Data().Save();
  Flurry::FlurryLogEvent(Flurry::FACEBOOK_FIRST_LINK_SUCCESS, 1);
  UIMgr2D::Instance().UpdateUI_Out();
  if (auto* dialog = DlgPanelCtr::Instance()->get<OperationResponseDlgCtr>())
    dialog->OnResponse_FacebookLink(answer);
  // These steps run when that dialog has closed, also if a match or a lost connection has closed it.
  DlgQueue::AddAnswerDialog(*this, [] {
    if (auto* settings = VisibleDialog<SettingDlgCtr>()) settings->OnClose();
    GlobalEvent::onFacebookConnected.Invoke();
    // Without a connection, the next login invokes `onLoginSuccess`.
    if (NetMgr::Instance().IsLoginSuccessed()) GlobalEvent::onLoginSuccess.Invoke();
  });
}

/// Replaces the present account by the account of the Facebook user.
void FacebookAccount::SwitchAccount(const CCFacebookLinkResponse& answer) {
  const CCPlayer& player = answer.player();
  // This must come first: it clears the data of the old account.
  Data().SwitchToFacebookPlayer(player.id(), player.token(), player.face_book_id(), /*isNew=*/false);
  Data().poolData.UpdateSelfData_Create(player);
  Data().playerData.UpdateToken(player.token());
  Data().settingData.isTutorialOver = true;
  Data().Save();
  GlobalEvent::onFacebookConnected.Invoke();
  if (auto* settings = VisibleDialog<SettingDlgCtr>()) settings->OnClose();
  DlgPanelCtr::Open<FakeLoadingCtr>(3.0f);
}
