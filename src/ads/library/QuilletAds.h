#pragma once
#include <memory>

#include "ads/library/AdsSdk.h"
#include "core/base/Notice.h"

/// What all adverts share: the SDK and its start, and the one switch that turns every advert off.
class QuilletAds : public Component {
 public:
  /// Null when there are no adverts.
  static QuilletAds* Instance();

  /// Starts the SDK, once. `onReady` follows when it can show adverts on this device; else never.
  void OnCreate(std::unique_ptr<AdsSdk> sdk);
  bool IsReady() const { return ready_; }
  Notice<> onReady;

  /// Off: nothing shows, and nothing is loaded.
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
