#include "platform/Platform.h"

#include <algorithm>
#include <clocale>
#include <locale>
#include <utility>

#include "core/log/Debuger.h"
#include "core/values/Var.h"
#include "engine/base/Loop.h"
#include "engine/input/Touch.h"
#include "platform/ThirdPlatformUser.h"

namespace {
constexpr std::string_view kTag = "Platform";

std::unique_ptr<Host>& TheHost() {
  static auto& host = *new std::unique_ptr<Host>;
  return host;
}

/// Sends a command to the host. Returns false if there is no host, or the host doesn't know the method.
template <class... A>
bool Tell(std::string_view method, A... arguments) {
  const HostValue values[] = {HostValue(), HostValue(arguments)...};
  return TheHost() && TheHost()->Call(method, std::span(values).subspan(1)).has_value();
}

/// Returns the host's answer, or `otherwise` if there is no answer of that type.
template <class T, class... A>
T Ask(std::string_view method, T otherwise, A... arguments) {
  const HostValue values[] = {HostValue(), HostValue(arguments)...};
  const auto answer = TheHost() ? TheHost()->Call(method, std::span(values).subspan(1)) : std::nullopt;
  if (!answer) return otherwise;
  if (const T* value = std::get_if<T>(&*answer)) return *value;
  Debuger::LogError(kTag, "{} answered with another type", method);
  return otherwise;
}
}  // namespace

void Platform::Init(std::unique_ptr<Host> host) {
  std::setlocale(LC_NUMERIC, "C");  // numbers have a decimal point in every language
  std::locale::global(std::locale::classic());
  std::setlocale(LC_TIME, "");  // dates have the format of the player's language
  TheHost() = std::move(host);
  AndroidSDKVersion = Ask<int32_t>("internalSdkVersion", MIN_ANDROID_SDK_VERSION);
  AdTestMode = Ask("internalAdTestMode", true);
  IP = Var::INVALID_IP;
  HandledIP = _rewardedVideoOpen = _facebookOpen = false;
  facebookLoginCallback = {};
  _blockResumeInterstitialUntil = 0;
  keepAwake(true);
}

void Platform::Callback(std::string name, std::string argument) {
  loop().post([name = std::move(name), argument = std::move(argument)] { Handle(name, argument); });
}

void Platform::Handle(const std::string& name, const std::string& argument) {
  constexpr double kPause = 3;
  if (name == "OnBack") return onBack.Invoke();
  if (name == "HandleGetIp") return HandleGetIp(argument);
  if (name == "OnVideoPlayFinished") {
    Var::HAS_VIDEO_BONUS = true;
    return;
  }
  if (name == "OnRewardedVideoFlowEnded") {
    _rewardedVideoOpen = false;
    _blockResumeInterstitialUntil = clockNow().real + kPause;
    return;
  }
  if (name == "Callback_FacebookLink" || name == "Callback_FacebookLogin" ||
      name == "Callback_FacebookLoginCancel") {
    EndFacebookLeave();
    onFacebook.Invoke(name, argument);
    const auto user = ThirdPlatformUserItem::Parse(argument).value_or(ThirdPlatformUserItem());
    if (const auto callback = std::exchange(facebookLoginCallback, {})) callback(user.id, user.token);
    return;
  }
  if (name.starts_with("Callback_")) return onFacebook.Invoke(name, argument);
  Debuger::LogError(kTag, "the host calls {}, which does not exist", name);
}

// ---- device and server

std::string Platform::GetServerAddr() { return Ask("internalGetServerAddr", std::string()); }
void Platform::SetServer(const std::string& hostAndPort) { Tell("internalSetServer", hostAndPort); }
int Platform::GetServerPort() { return Ask<int32_t>("internalGetServerPort", 5678); }
std::string Platform::GetWebAddr() { return Ask("internalGetWebAddr", std::string()); }
bool Platform::HasStandIns() { return Ask<int32_t>("internalHasStandIns", 0) != 0; }
int Platform::GetScaledLeftSafeInset() { return Ask<int32_t>("internalGetScaledLeftSafeInset", 0); }

std::string Platform::GetClientVersion() {
  const std::string version = Ask("internalGetVersionName", std::string());
  return version.empty() ? "2.2.5.0" : version;
}

void Platform::GetIP() {
  if (Var::IsIPValid(IP)) return HandleGetIp(IP);
  Tell("internalGetIp");
}

void Platform::HandleGetIp(const std::string& ip) {
  IP = ip;
  if (Var::IsIPValid(IP) && !HandledIP) onIp.Invoke(IP);
}

// ---- short signs to the player

void Platform::ToastShort(const std::string& text) {
  Debuger::Log(kTag, "toast: {}", text);
  Tell("showToastShort", text);
}

void Platform::Vibrate(float seconds) {
  if (IsVibratingOn()) Tell("Vibrate", int64_t(seconds * 1000));
}

void Platform::SetNotification() {
  if (IsNotificationOn()) Tell("internalSetNotification");
}
void Platform::cancleAllNotification() { Tell("internalCancelNotification"); }
void Platform::HideFakeLoading() { Tell("internalHideFakeLoading"); }

// ---- pages outside the game

bool Platform::HasPage(Page page) {
  static constexpr const char* kOpens[] = {"internalRating",        "internalUpdateVersion",
                                           "internalMoreGames",     "internalTwitterShare",
                                           "internalPrivacyPolicy", "internalTermsOfService"};
  return Ask("internalHasPage", true, std::string(kOpens[size_t(page)]));
}
void Platform::Rating() { Tell("internalRating"); }
void Platform::UpdateVersion() { Tell("internalUpdateVersion"); }
void Platform::ShowMoreGames() { Tell("internalMoreGames"); }
void Platform::ShowPrivacyPolicy() { Tell("internalPrivacyPolicy"); }
void Platform::ShowTermsOfService() { Tell("internalTermsOfService"); }
void Platform::FacebookShare(int id, const std::string& title, const std::string& description,
                             const std::string& extraDescription) {
  Tell("internalFacebookShare", int32_t(id), title, description, extraDescription);
}
void Platform::TwitterShare() { Tell("internalTwitterShare"); }
void Platform::PushGame(const std::string& packageName) { Tell("internalPushGame", packageName); }

// ---- videos and ads

bool Platform::isVideoAvailable() {
  return IsVersionValid_PlayVideo() && CanWatchVideo() && Ask("internalIsVideoAvailable", false);
}

void Platform::playVideo() {
  Var::last_resumeState = Var::RESUME_STATE_WATCH_VIDEO;
  _rewardedVideoOpen = true;
  if (Tell("internalPlayVideo")) return;
  Var::last_resumeState = Var::RESUME_STATE_OTHER;  // no video opened, so there will be no return
  _rewardedVideoOpen = false;
}

std::string Platform::GetAdEventsAddr() { return Ask("internalGetAdEventsAddr", std::string()); }
bool Platform::UploadToCustom() { return Ask("internalUploadToCustom", true); }
bool Platform::UploadToFirebase() { return Ask("internalUploadToFirebase", true); }

bool Platform::IsResumeInterstitialBlocked() {
  return _rewardedVideoOpen || _facebookOpen || clockNow().real < _blockResumeInterstitialUntil;
}

// ---- Facebook

bool Platform::CanFacebook() {
  return AndroidSDKVersion >= FACEBOOK_MIN_ANDROID_SDK_VERSION && Ask("internalHasFacebook", true);
}

void Platform::BeginFacebookLeave() { _facebookOpen = true; }
void Platform::EndFacebookLeave() {
  constexpr double kPause = 3;
  _facebookOpen = false;
  _blockResumeInterstitialUntil = clockNow().real + kPause;
}

void Platform::FacebookLink(bool isLogin,
                            const std::function<void(std::string id, std::string token)>& callback) {
  BeginFacebookLeave();
  facebookLoginCallback = callback;
  if (Tell("internalFacebookLink")) return;
  _facebookOpen = false;
  if (const auto call = std::exchange(facebookLoginCallback, {})) call("", "");
}
void Platform::FacebookUnlink() { Tell("internalFacebookUnlink"); }
void Platform::GetFacebookFriends() { Tell("internalGetFacebookFriends"); }
