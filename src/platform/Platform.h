#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "core/base/Notice.h"
#include "platform/Host.h"

/// What the device offers beyond the screen: addresses, toasts, vibration, notifications, web pages, videos,
/// Facebook. Without a host, or with one that does not know a method, questions have fixed answers and
/// commands do nothing. For the main thread, `Callback` apart.
class Platform {
 public:
  /// Once at the start: takes the host, asks what never changes, keeps the screen awake. Without one, all
  /// defaults.
  static void Init(std::unique_ptr<Host> host = nullptr);
  /// A callback of the host by its name, from any thread; it takes effect at the start of the next step.
  static void Callback(std::string name, std::string argument = "");

  // ---- what the host tells
  static inline Notice<> onBack;  ///< the back key
  /// A valid address that the server has not acknowledged yet.
  static inline Notice<const std::string&> onIp;
  static inline Notice<const std::string&> onToast;  ///< a short text to show over the game for 2 s
  /// "Callback_FacebookLink" and its kin, with their JSON text; "" means that it failed.
  static inline Notice<const std::string&, const std::string&> onFacebook;

  // ---- what the player's records say; whoever keeps them fills these in
  static inline std::function<bool()> IsNotificationOn = [] { return true; };
  static inline std::function<bool()> IsVibratingOn = [] { return true; };
  static inline std::function<bool()> CanWatchVideo = [] { return true; };  ///< client version and allowance

  // ---- device and server
  static constexpr int MIN_ANDROID_SDK_VERSION = 7, FACEBOOK_MIN_ANDROID_SDK_VERSION = 9,
                       VIDEO_MIN_ANDROID_SDK_VERSION = 9;
  static inline int AndroidSDKVersion = MIN_ANDROID_SDK_VERSION;
  static inline bool AdTestMode = true;
  static std::string GetServerAddr();  ///< "" without a server: the game stays offline
  static int GetServerPort();
  static void SetServer(const std::string& hostAndPort);  ///< until the game ends; for development
  static std::string GetWebAddr();  ///< where players' pictures are; "" without such a place
  /// Whether this start has a film and a payment of its own in place of the device's, for development.
  static bool HasStandIns();
  static std::string GetClientVersion();
  static int GetScaledLeftSafeInset();  ///< design units

  static inline std::string IP;          ///< of this device; Var::INVALID_IP until known
  static inline bool HandledIP = false;  ///< the server has acknowledged it
  /// Answers through `onIp`.
  static void GetIP();

  // ---- short signs to the player
  static void ToastShort(const std::string& text);
  static void Vibrate(float seconds);
  static void SetNotification();  ///< plans the device's reminders, when the player wants them
  static void cancleAllNotification();
  static void HideFakeLoading();  ///< the host's own picture that covers the start

  // ---- pages outside the game
  enum class Page { Rating, Update, MoreGames, Share, PrivacyPolicy, TermsOfService };
  static bool HasPage(Page page);  ///< without an address there is none, and nothing may lead there
  static void Rating();
  static void UpdateVersion();
  static void ShowMoreGames();
  static void ShowPrivacyPolicy();
  static void ShowTermsOfService();
  static void FacebookShare(int id, const std::string& title, const std::string& description,
                            const std::string& extraDescription);
  static void TwitterShare();
  static void PushGame(const std::string& packageName);
  static bool IsNeedPushGame(const std::string& packageName) { return false; }
  static constexpr const char* PUSHGAME_PACKAGE_NAMES_PLUS = "";  ///< the maker's other game: none is set

  // ---- videos and ads
  static bool IsVersionValid_PlayVideo() { return AndroidSDKVersion >= VIDEO_MIN_ANDROID_SDK_VERSION; }
  static bool isVideoAvailable();
  static void playVideo();  ///< Var::HAS_VIDEO_BONUS is set when it ran to its end
  /// `goOn` runs exactly once: when the full-screen advert has gone, or at once without one. This and the
  /// next three are filled in by src/ads; while nobody does, nothing shows and the game goes on.
  static inline std::function<void(std::function<void()> goOn)> ShowFullScreenSmall = [](auto goOn) {
    if (goOn) goOn();
  };
  static inline std::function<bool(std::string_view place)> HasAd = [](auto) { return false; };
  static inline std::function<bool()> AdsEnabled = [] { return false; };  ///< and this player sees them
  static inline Notice<> onReturned;  ///< to the game, from a plain trip to the background
  /// Where the adverts' events go, over https. "" when there is no such place.
  static std::string GetAdEventsAddr();
  /// Whether this device's settings let them go to the collector service, or to its analytics SDK.
  static bool UploadToCustom();
  static bool UploadToFirebase();
  /// No ad greets a player who returns from a video or from Facebook, nor within 3 s after.
  static bool IsResumeInterstitialBlocked();

  // ---- Facebook
  static bool CanFacebook();
  /// The callback comes once the host has answered, after `onFacebook`; with two empty texts when nobody has
  /// logged in. A second link drops the first one's.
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
