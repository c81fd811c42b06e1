#pragma once
#include <memory>

#include "ads/library/AdsSdk.h"
#include "core/base/Notice.h"

/// Starts the ads SDK, and turns all adverts on or off.
class QuilletAds : public Component {
 public:
  /// Null if the game was started without adverts.
  static QuilletAds* Instance();

  /// Starts the SDK; further calls do nothing. `onReady` is invoked only if the SDK can show adverts on this
  /// device.
  void OnCreate(std::unique_ptr<AdsSdk> sdk);
  bool IsReady() const { return ready_; }
  Notice<> onReady;

  /// While adverts are off, none is shown and none is loaded.
  void SetAdsEnabled(bool enabled);
  bool AdsEnabled() const { return enabled_; }
  Notice<bool> onAdsEnabledChanged;

  AdsSdk& Sdk() const { return *sdk_; }
  void SetMeasureCamera(Camera& camera);
  Camera* MeasureCamera() const { return measureCamera_.get(); }

 private:
  std::unique_ptr<AdsSdk> sdk_;
  Ref<Camera> measureCamera_;
  bool ready_ = false, enabled_ = true;
};
