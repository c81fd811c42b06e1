#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "core/base/Notice.h"
#include "platform/Host.h"

/// The functions of the device: addresses, toasts, vibration, notifications, web pages, videos and Facebook.
/// Without a host, or with a host that doesn't know a method, questions get default answers and commands do
/// nothing. Main thread only, except for `Callback`.
class Platform {
 public:
  /// Call once at the start: takes the host, reads the values that never change, and keeps the screen on.
  static void Init(std::unique_ptr<Host> host = nullptr);
  /// The host calls this, from any thread, with the name of a callback. It takes effect at the start of the
  /// next step.
  static void Callback(std::string name, std::string argument = "");

  // ---- notices from the host
  static inline Notice<> onBack;  ///< the back key
  /// The IP address of this device, while the server hasn't confirmed it yet.
  static inline Notice<const std::string&> onIp;
  static inline Notice<const std::string&> onToast;  ///< a short text to show over the game for 2 s
  /// The name of a Facebook callback, such as "Callback_FacebookLink", and its JSON text; "" after a failure.
  static inline Notice<const std::string&, const std::string&> onFacebook;

  // ---- the player's settings; app/Hooks.cpp sets these functions
  static inline std::function<bool()> IsNotificationOn = [] { return true; };
  static inline std::function<bool()> IsVibratingOn = [] { return true; };
  /// Returns whether the client version is valid and the player may watch another video.
  static inline std::function<bool()> CanWatchVideo = [] { return true; };

  // ---- device and server
  static constexpr int MIN_ANDROID_SDK_VERSION = 7, FACEBOOK_MIN_ANDROID_SDK_VERSION = 9,
                       VIDEO_MIN_ANDROID_SDK_VERSION = 9;
  static inline int AndroidSDKVersion = MIN_ANDROID_SDK_VERSION;
  static inline bool AdTestMode = true;  ///< the events of ads are marked as test data
  static std::string GetServerAddr();    ///< "" without a server: the game stays offline
  static int GetServerPort();
  static void SetServer(const std::string& hostAndPort);  ///< until the game ends; for development
  static std::string GetWebAddr();  ///< address of the players' images; "" if there is none
  /// Returns whether video ads and payments are simulated, for development.
  static bool HasStandIns();
  static std::string GetClientVersion();
  /// Returns how much of the left edge a camera notch covers: design units.
  static int GetScaledLeftSafeInset();

  static inline std::string IP;          ///< IP address of this device; Var::INVALID_IP until known
  static inline bool HandledIP = false;  ///< the server has confirmed the address
  /// Requests the IP address; the answer arrives by `onIp`.
  static void GetIP();

  // ---- short messages to the player
  static void ToastShort(const std::string& text);
  static void Vibrate(float seconds);
  static void SetNotification();  ///< schedules the reminders, if the player wants them
  static void cancleAllNotification();
  static void HideFakeLoading();  ///< hides the image that the host shows during the start

  // ---- pages outside the game
  enum class Page { Rating, Update, MoreGames, Share, PrivacyPolicy, TermsOfService };
  static bool HasPage(Page page);  ///< false without an address: hide the buttons that lead there
  static void Rating();            ///< opens the page where the player can rate the game
  static void UpdateVersion();
  static void ShowMoreGames();
  static void ShowPrivacyPolicy();
  static void ShowTermsOfService();
  static void FacebookShare(int id, const std::string& title, const std::string& description,
                            const std::string& extraDescription);
  static void TwitterShare();
  static void PushGame(const std::string& packageName);  ///< opens the page of this company's other game
  /// Returns whether the menu advertises that game.
  static bool IsNeedPushGame(const std::string& packageName) { return false; }
  static constexpr const char* PUSHGAME_PACKAGE_NAMES_PLUS = "";  ///< this company's other game; none yet

  // ---- videos and ads
  static bool IsVersionValid_PlayVideo() { return AndroidSDKVersion >= VIDEO_MIN_ANDROID_SDK_VERSION; }
  static bool isVideoAvailable();
  static void playVideo();  ///< sets Var::HAS_VIDEO_BONUS after a complete video
  /// Shows a full-screen ad. `onDone` runs at once if there is no ad, otherwise when the ad closes, but not
  /// when it closes because the menu changes or a match opens. src/ads sets this function and the next two,
  /// if the game has ads.
  static inline std::function<void(std::function<void()> onDone)> ShowFullScreenSmall = [](auto onDone) {
    if (onDone) onDone();
  };
  static inline std::function<bool(std::string_view place)> HasAd = [](auto) { return false; };
  static inline std::function<bool()> AdsEnabled = [] { return false; };  ///< the player gets ads
  /// The player has returned from the background, but not from a video or from Facebook.
  static inline Notice<> onReturned;
  /// Returns the https address that receives the events of ads; "" if there is none.
  static std::string GetAdEventsAddr();
  /// Return whether this device's settings allow sending these events to that address, or to an analytics
  /// SDK.
  static bool UploadToCustom();
  static bool UploadToFirebase();
  /// Returns true while a video or Facebook is open, and for 3 s after that. The player must not get an
  /// ad then.
  static bool IsResumeInterstitialBlocked();

  // ---- Facebook
  static bool CanFacebook();
  /// Logs in to Facebook. `isLogin` has no effect. `callback` runs when the host has answered, after
  /// `onFacebook`. Both texts are empty if the login has failed. Another call replaces the callback of the
  /// first call.
  static void FacebookLink(bool isLogin,
                           const std::function<void(std::string id, std::string token)>& callback);
  static void FacebookUnlink();
  static void GetFacebookFriends();

 private:
  static void Handle(const std::string& name, const std::string& argument);
  static void HandleGetIp(const std::string& ip);
  static void BeginFacebookLeave();
  static void EndFacebookLeave();

  static inline std::function<void(std::string id, std::string token)> facebookLoginCallback;
  static inline bool _rewardedVideoOpen = false, _facebookOpen = false;
  static inline double _blockResumeInterstitialUntil = 0;  // seconds of real time
};
