#pragma once
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "ads/library/ImmersiveAdConfig.h"
#include "ads/library/QuilletAds.h"

enum class AdEvent { LoadRequested, LoadSucceeded, LoadFailed, Impression, Clicked, Paid };

/// One load and what came of it. Every event of the advert brings it along.
struct ImmersiveAdLoadEventInfo {
  std::string adName, adUnitId;
  ImmersiveAspectLoadMode aspectLoadMode = ImmersiveAspectLoadMode::None;
  std::string requestedAspects;  ///< "16:5,1:1"
  int aspectAttemptIndex = -1;   ///< from 0; -1: all ratios at once
  int aspectTotal = 0;
  std::string loadedAspect;  ///< as the request called it; "" until loaded
  float loadedAspectRatio = 0;
  int errorCode = -1;
  std::string errorMessage;  ///< the SDK's own words: they stay in the log

  /// "batch", or "2/3" for the second of three ratios.
  std::string AttemptText() const;
  /// "no_fill" and its kin.
  std::string ErrorCodeLabel() const;
};

/// An advert in the hands of who shows it. Letting go of it takes the picture down and ends its reports.
class ImmersiveAd {
 public:
  DisplayAd& Picture() const { return *picture_; }
  const std::string& AdName() const { return load_.adName; }
  bool Clicked() const { return clicked_; }

 private:
  friend class ImmersiveAdInventory;
  std::unique_ptr<DisplayAd> picture_;
  ImmersiveAdLoadEventInfo load_;
  bool clicked_ = false;
  double readySince_ = 0;  // seconds of real time
};

/// When an advert that was clicked gives way to a new one.
enum class ImmersiveReplaceAfterClickMode { Disabled, OnNextShow, ImmediateWhileShowing };

/// The stock of adverts: one of each name is loaded ahead, and the next one as soon as somebody takes it.
class ImmersiveAdInventory : public Component {
 public:
  // ---- settings; seconds of real time
  float loadRetryInitialSeconds = 5, loadRetryMaxSeconds = 60;  ///< the wait doubles with each failure
  float readyUnusedExpireSeconds = 3600;                        ///< 0: never
  ImmersiveReplaceAfterClickMode replaceAfterClick = ImmersiveReplaceAfterClickMode::OnNextShow;
  float replaceAfterShowWithoutClickSeconds = 300;  ///< 0: never

  static ImmersiveAdInventory* Instance();
  /// What to keep in stock. Loading begins when the SDK is ready.
  void Configure(std::vector<ImmersiveAdConfig> ads);

  /// In order of loading and showing. The last value is there for `Paid` only.
  Notice<AdEvent, const ImmersiveAdLoadEventInfo&, const PaidValue*> onEvent;

  bool IsReady(std::string_view adName);
  bool IsLoading(std::string_view adName) const;
  float ReadyAspectRatio(std::string_view adName);  ///< 0 while none is ready
  /// The advert that is ready, or null. Its successor begins to load.
  std::shared_ptr<ImmersiveAd> Take(std::string_view adName);
  /// Throws away what is ready or on its way, and loads anew.
  void Refresh(std::string_view adName);
  /// Whether an advert has been seen enough. It then stays until the next one is ready.
  bool ShouldReplaceShowingAd(bool wasClicked, double shownAt, bool isNextShow) const;

  void Create() override;
  void Update(float dt) override;
  void Destroy() override { stock_.clear(); }

 private:
  struct Stock {
    ImmersiveAdConfig config;
    std::shared_ptr<ImmersiveAd> ready;
    std::shared_ptr<ImmersiveAd> coming;  // on its way: an answer to an earlier load finds its own gone
    double askedAt = 0;                   // when it was asked for, in seconds of real time
    double retryAt = -1;                  // seconds of real time; -1: no retry waits
    int failures = 0;                     // since the last success
    size_t aspect = 0;                    // whose turn it is in `AspectOrder`
    std::vector<ImmersiveAdAspectRatioPreset> AspectOrder() const;
    bool OneByOne() const { return config.aspectLoadMode != ImmersiveAspectLoadMode::None; }
  };
  Stock* Find(std::string_view adName);
  bool IsOpen() const;
  void OnEnabled(bool enabled);
  void LoadAll();
  void Load(Stock& stock);
  Stock* Coming(const std::weak_ptr<ImmersiveAd>& ad);
  void Loaded(Stock& stock, std::unique_ptr<DisplayAd> picture);
  void Failed(Stock& stock, int code, const std::string& message);
  void RetryLater(Stock& stock);
  void DropExpired(Stock& stock);
  void Tell(AdEvent event, ImmersiveAd& ad, const PaidValue* value = nullptr);

  Ref<QuilletAds> ads_;
  Ref<Node> park_;  // hidden: where the ready ones wait
  std::map<std::string, Stock, std::less<>> stock_;
};
