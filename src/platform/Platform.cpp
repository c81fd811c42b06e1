/*
 * Carries the game's questions and commands to a single host, by method name, and turns its
 * callbacks into notices and shared state. `Query` falls back to a default when no usable answer
 * comes, and `SendCommand` tells whether the host knows the method. Answers that take longer come
 * through `Callback`, which queues them for `Handle`. Opening a video or Facebook sets a flag; the
 * callback that ends it clears the flag and starts a pause without ads. `Init` stores the host
 * before it reads the first values from it.
 */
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
constexpr double kAdPause = 3;  // seconds without ads after a video or Facebook has closed

// The pointer is allocated once and never freed, so it stays usable while static objects are
// destroyed at exit. Another `Init` would replace and destroy the host in it.
std::unique_ptr<Host>& CurrentHost() {
  static auto& host = *new std::unique_ptr<Host>;
  return host;
}

/// Sends a command to the host. Returns false if there is no host, or the host doesn't know the method.
template <class... A>
bool SendCommand(std::string_view method, A... arguments) {
  // An array can't be empty. So it begins with a value that isn't sent.
  const HostValue values[] = {HostValue(), HostValue(arguments)...};
  // Only nullopt means unknown, so a method that returns monostate counts as known. True doesn't
  // prove that a page or video has opened.
  return CurrentHost() && CurrentHost()->Call(method, std::span(values).subspan(1)).has_value();
}

/// Returns the host's answer, or `defaultValue` if there is no answer of this type.
template <class T, class... A>
T Query(std::string_view method, T defaultValue, A... arguments) {
  // An array can't be empty. So it begins with a value that isn't sent.
  const HostValue values[] = {HostValue(), HostValue(arguments)...};
  const auto answer =
      CurrentHost() ? CurrentHost()->Call(method, std::span(values).subspan(1)) : std::nullopt;
  if (!answer) return defaultValue;
  // get_if doesn't convert: an int64_t answer to an int32_t question is logged and replaced by the
  // default.
  if (const T* value = std::get_if<T>(&*answer)) return *value;
  Debuger::LogError(kTag, "the host's answer to {} has the wrong type", method);
  return defaultValue;
}
}  // namespace

void Platform::Init(std::unique_ptr<Host> host) {
  std::setlocale(LC_NUMERIC, "C");  // numbers have a decimal point in every language
  std::locale::global(std::locale::classic());
  // This has to come last: the classic locale has a name, so making it global also resets the
  // whole C locale, LC_TIME included, to "C".
  std::setlocale(LC_TIME, "");  // dates have the format of the player's language
  CurrentHost() = std::move(host);
  AndroidSDKVersion = Query<int32_t>("internalSdkVersion", MIN_ANDROID_SDK_VERSION);
  AdTestMode = Query("internalAdTestMode", true);
  IP = Var::INVALID_IP;
  HandledIP = _rewardedVideoOpen = _facebookOpen = false;
  facebookLoginCallback = {};
  _blockResumeInterstitialUntil = 0;
  keepScreenOn(true);
}

void Platform::Callback(std::string name, std::string argument) {
  // The task owns both texts, so the calling thread needs to keep nothing alive until `Handle`
  // runs.
  loop().post([name = std::move(name), argument = std::move(argument)] { Handle(name, argument); });
}

void Platform::Handle(const std::string& name, const std::string& argument) {
  if (name == "OnBack") return onBack.Invoke();
  if (name == "HandleGetIp") return HandleGetIp(argument);
  if (name == "OnVideoPlayFinished") {
    // This only records the bonus. The video counts as open until "OnRewardedVideoFlowEnded"
    // arrives, so the host has to send that as well, or `IsResumeInterstitialBlocked` stays true.
    Var::HAS_VIDEO_BONUS = true;
    return;
  }
  if (name == "OnRewardedVideoFlowEnded") {
    _rewardedVideoOpen = false;
    // A video that closes at 100 s blocks ads until 103 s; at exactly 103 s they are allowed
    // again.
    _blockResumeInterstitialUntil = clockNow().real + kAdPause;
    return;
  }
  if (name == "Callback_FacebookLink" || name == "Callback_FacebookLogin" ||
      name == "Callback_FacebookLoginCancel") {
    EndFacebookLeave();
    onFacebook.Invoke(name, argument);
    const auto user = ThirdPlatformUserItem::Parse(argument).value_or(ThirdPlatformUserItem());
    // The stored callback is cleared before it runs, so it can call `FacebookLink` itself without
    // losing the new callback. Unusable JSON gives it two empty texts.
    if (const auto callback = std::exchange(facebookLoginCallback, {})) callback(user.id, user.token);
    return;
  }
  // Has to follow the login callbacks above. Other Facebook answers neither clear `_facebookOpen`
  // nor use up the login's callback.
  if (name.starts_with("Callback_")) return onFacebook.Invoke(name, argument);
  Debuger::LogError(kTag, "the host has used an unknown callback: {}", name);
}

// ---- device and server

std::string Platform::GetServerAddr() { return Query("internalGetServerAddr", std::string()); }
void Platform::SetServer(const std::string& hostAndPort) { SendCommand("internalSetServer", hostAndPort); }
int Platform::GetServerPort() { return Query<int32_t>("internalGetServerPort", 5678); }
std::string Platform::GetWebAddr() { return Query("internalGetWebAddr", std::string()); }
bool Platform::HasStandIns() { return Query<int32_t>("internalHasStandIns", 0) != 0; }
int Platform::GetScaledLeftSafeInset() { return Query<int32_t>("internalGetScaledLeftSafeInset", 0); }

std::string Platform::GetClientVersion() {
  const std::string version = Query("internalGetVersionName", std::string());
  return version.empty() ? "2.2.5.0" : version;
}

void Platform::GetIP() {
  if (Var::IsIPValid(IP)) return HandleGetIp(IP);
  SendCommand("internalGetIp");
}

void Platform::HandleGetIp(const std::string& ip) {
  // `ip` can be `IP` itself, when `GetIP` passes it on; then nothing changes. An invalid answer is
  // stored too, so the next `GetIP` asks the host again.
  IP = ip;
  if (Var::IsIPValid(IP) && !HandledIP) onIp.Invoke(IP);
}

// ---- short messages to the player

void Platform::ToastShort(const std::string& text) {
  Debuger::Log(kTag, "toast: {}", text);
  SendCommand("showToastShort", text);
}

void Platform::Vibrate(float seconds) {
  if (IsVibratingOn()) SendCommand("Vibrate", int64_t(seconds * 1000));
}

void Platform::SetNotification() {
  if (IsNotificationOn()) SendCommand("internalSetNotification");
}
void Platform::cancleAllNotification() { SendCommand("internalCancelNotification"); }
void Platform::HideFakeLoading() { SendCommand("internalHideFakeLoading"); }

// ---- pages outside the game

bool Platform::HasPage(Page page) {
  // In the order of `Page`
  static constexpr const char* kMethods[] = {"internalRating",        "internalUpdateVersion",
                                             "internalMoreGames",     "internalTwitterShare",
                                             "internalPrivacyPolicy", "internalTermsOfService"};
  // The enum value is the index: `Page::Share` is 3 and asks about "internalTwitterShare". A new
  // page needs its method at the same position. Without an answer, the page counts as present.
  return Query("internalHasPage", true, std::string(kMethods[size_t(page)]));
}
void Platform::Rating() { SendCommand("internalRating"); }
void Platform::UpdateVersion() { SendCommand("internalUpdateVersion"); }
void Platform::ShowMoreGames() { SendCommand("internalMoreGames"); }
void Platform::ShowPrivacyPolicy() { SendCommand("internalPrivacyPolicy"); }
void Platform::ShowTermsOfService() { SendCommand("internalTermsOfService"); }
void Platform::FacebookShare(int id, const std::string& title, const std::string& description,
                             const std::string& extraDescription) {
  SendCommand("internalFacebookShare", int32_t(id), title, description, extraDescription);
}
void Platform::TwitterShare() { SendCommand("internalTwitterShare"); }
void Platform::PushGame(const std::string& packageName) { SendCommand("internalPushGame", packageName); }

// ---- videos and ads

bool Platform::isVideoAvailable() {
  // The host is asked last, if the first two checks pass. Without a host the version is 7, below
  // the required 9, so the result is false.
  return IsVersionValid_PlayVideo() && CanWatchVideo() && Query("internalIsVideoAvailable", false);
}

void Platform::playVideo() {
  Var::last_resumeState = Var::RESUME_STATE_WATCH_VIDEO;
  _rewardedVideoOpen = true;
  if (SendCommand("internalPlayVideo")) return;
  Var::last_resumeState = Var::RESUME_STATE_OTHER;  // no video opened, so there will be no return
  _rewardedVideoOpen = false;
}

std::string Platform::GetAdEventsAddr() { return Query("internalGetAdEventsAddr", std::string()); }
bool Platform::UploadToCustom() { return Query("internalUploadToCustom", true); }
bool Platform::UploadToFirebase() { return Query("internalUploadToFirebase", true); }

bool Platform::IsResumeInterstitialBlocked() {
  return _rewardedVideoOpen || _facebookOpen || clockNow().real < _blockResumeInterstitialUntil;
}

// ---- Facebook

bool Platform::CanFacebook() {
  return AndroidSDKVersion >= FACEBOOK_MIN_ANDROID_SDK_VERSION && Query("internalHasFacebook", true);
}

void Platform::BeginFacebookLeave() { _facebookOpen = true; }
void Platform::EndFacebookLeave() {
  _facebookOpen = false;
  _blockResumeInterstitialUntil = clockNow().real + kAdPause;
}

void Platform::FacebookLink(bool isLogin,
                            const std::function<void(std::string id, std::string token)>& callback) {
  BeginFacebookLeave();
  facebookLoginCallback = callback;
  if (SendCommand("internalFacebookLink")) return;
  _facebookOpen = false;  // Facebook didn't open, so the player may get an ad at once
  // If the host doesn't know the method, the callback runs before this function returns, so
  // callers must be ready for that.
  if (const auto call = std::exchange(facebookLoginCallback, {})) call("", "");
}
void Platform::FacebookUnlink() { SendCommand("internalFacebookUnlink"); }
void Platform::GetFacebookFriends() { SendCommand("internalGetFacebookFriends"); }
