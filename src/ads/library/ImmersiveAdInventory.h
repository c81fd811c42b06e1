#pragma once
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "ads/library/ImmersiveAdConfig.h"
#include "ads/library/QuilletAds.h"

enum class AdEvent { LoadRequested, LoadSucceeded, LoadFailed, Impression, Clicked, Paid };

/// A load and its result. Every event of the ad contains it.
struct ImmersiveAdLoadEventInfo {
  std::string adName, adUnitId;
  ImmersiveAspectLoadMode aspectLoadMode = ImmersiveAspectLoadMode::None;
  std::string requestedAspects;  ///< "16:5,1:1"
  int aspectAttemptIndex = -1;   ///< of the requested ratio, from 0; -1: all ratios at once
  int aspectTotal = 0;           ///< number of the ad's ratios
  std::string loadedAspect;      ///< such as "16:5", written as in the request; "": not loaded
  float loadedAspectRatio = 0;
  int errorCode = -1;
  std::string errorMessage;  ///< from the SDK; only written to the log

  /// Returns "batch" for all ratios at once, or "2/3" for the second of three ratios.
  std::string AttemptText() const;
  /// Returns the error as a short name, such as "no_fill".
  std::string ErrorCodeLabel() const;
};

/// An ad that the inventory loads or holds, or that an ImmersiveAdAnchor has taken to show it. The destructor
/// removes the ad from the screen. After that, the inventory reports no more events of this ad.
class ImmersiveAd {
 public:
  DisplayAd& Display() const { return *display_; }
  const std::string& AdName() const { return load_.adName; }
  bool Clicked() const { return isClicked_; }

 private:
  friend class ImmersiveAdInventory;
  std::unique_ptr<DisplayAd> display_;
  ImmersiveAdLoadEventInfo load_;
  bool isClicked_ = false;
  double readyTime_ = 0;  // seconds of real time
};

/// When an ad that was clicked is replaced by a new one.
enum class ImmersiveReplaceAfterClickMode { Disabled, OnNextShow, ImmediateWhileShowing };

/// Loads ads in advance. It holds one ad of each name, and loads the next as soon as that ad is taken.
class ImmersiveAdInventory : public Component {
 public:
  // ---- settings; seconds of real time
  float loadRetryInitialSeconds = 5, loadRetryMaxSeconds = 60;  ///< the delay doubles with each failure
  float readyUnusedExpireSeconds = 3600;                        ///< 0: never
  ImmersiveReplaceAfterClickMode replaceAfterClick = ImmersiveReplaceAfterClickMode::OnNextShow;
  float replaceAfterShowWithoutClickSeconds = 300;  ///< 0: never

  static ImmersiveAdInventory* Instance();
  /// Sets which ads to load. Loading begins when the SDK is ready.
  void Configure(std::vector<ImmersiveAdConfig> ads);

  /// Notifies of each event of an ad. The last argument is null, except for `Paid`.
  Notice<AdEvent, const ImmersiveAdLoadEventInfo&, const PaidValue*> onEvent;

  bool IsReady(std::string_view adName);
  bool IsLoading(std::string_view adName) const;
  float ReadyAspectRatio(std::string_view adName);  ///< 0 if no ad is ready
  /// Returns the ad that is ready, and starts to load the next. Returns null if none is ready.
  std::shared_ptr<ImmersiveAd> Take(std::string_view adName);
  /// Discards the ad that is ready or loading, and loads again.
  void Refresh(std::string_view adName);
  /// Returns whether the ad on the screen must be replaced. It stays until the next ad is ready. `shownAt`:
  /// seconds of real time. `isNextShow`: the ad was hidden, and is about to appear again.
  bool ShouldReplaceShowingAd(bool wasClicked, double shownAt, bool isNextShow) const;

  void Create() override;
  void Update(float dt) override;
  void Destroy() override { stock_.clear(); }

 private:
  /// The ads with one name: one that is ready, or one that is loading.
  struct Stock {
    ImmersiveAdConfig config;
    std::shared_ptr<ImmersiveAd> ready;
    // The ad that is loading. Reports of an older load are ignored, because their ad no longer exists.
    std::shared_ptr<ImmersiveAd> loading;
    double requestTime = 0;  // of the ad that is loading: seconds of real time
    double retryTime = -1;   // seconds of real time; -1: no retry waits
    int failures = 0;        // how often all ratios have failed since the last success
    size_t nextAspect = 0;   // index in `AspectOrder` of the next ratio to request
    std::vector<ImmersiveAdAspectRatioPreset> AspectOrder() const;
    bool LoadsOneByOne() const { return config.aspectLoadMode != ImmersiveAspectLoadMode::None; }
  };
  Stock* Find(std::string_view adName);
  bool CanLoad() const;
  void OnAdsEnabledChanged(bool enabled);
  void LoadAll();
  void Load(Stock& stock);
  Stock* FindLoading(const std::weak_ptr<ImmersiveAd>& ad);
  void OnLoaded(Stock& stock, std::unique_ptr<DisplayAd> display);
  void OnFailed(Stock& stock, int errorCode, const std::string& message);
  void RetryLater(Stock& stock);
  void DropExpired(Stock& stock);
  void ReportEvent(AdEvent event, ImmersiveAd& ad, const PaidValue* value = nullptr);

  Ref<QuilletAds> ads_;
  Ref<Node> hiddenParent_;  // of the ads that are ready
  std::map<std::string, Stock, std::less<>> stock_;
};
