#pragma once
#include <memory>

#include "ads/library/AdsSdk.h"
#include "core/base/Notice.h"

/// Starts the ads SDK, and turns all ads on or off.
class QuilletAds : public Component {
 public:
  /// Null if the game was started without ads.
  static QuilletAds* Instance();

  /// Starts the SDK; further calls do nothing. `onReady` is invoked only if the SDK can show ads on this
  /// device.
  void OnCreate(std::unique_ptr<AdsSdk> sdk);
  bool IsReady() const { return isReady_; }
  Notice<> onReady;

  /// While ads are off, none is shown and none is loaded.
  void SetAdsEnabled(bool enabled);
  bool AdsEnabled() const { return isEnabled_; }
  Notice<bool> onAdsEnabledChanged;

  AdsSdk& Sdk() const { return *sdk_; }
  /// Sets the camera that shows the ads in the scene. The SDK needs it to measure how visible they are.
  void SetMeasureCamera(Camera& camera);
  Camera* MeasureCamera() const { return measureCamera_.get(); }

 private:
  std::unique_ptr<AdsSdk> sdk_;
  Ref<Camera> measureCamera_;
  bool isReady_ = false, isEnabled_ = true;
};
