#pragma once
#include <functional>

#include "ads/library/AdFit.h"
#include "ads/library/ImmersiveAdInventory.h"

/// A place for ads, in the interface or in the scene. While ads are wanted here, it shows an ad of the
/// inventory with the name `adName`, as a child of its node. Ads fade in and out. An ad that was clicked, or
/// shown for long enough, is replaced by the next.
class ImmersiveAdAnchor : public Component {
 public:
  std::string adName;
  /// Returns the position and size of an ad with this aspect ratio, or nothing if there is no space. Called
  /// before an ad is shown, and in every step while it is wanted. If this function isn't set, the ad has its
  /// own size.
  std::function<std::optional<AdFit>(float aspectRatio)> fit;
  Maybe<Camera> measureCamera;    ///< for a place in the scene: the camera that shows it
  float waitPollInterval = 0.5f;  ///< seconds of game time between two checks for a loaded ad

  /// `true` shows an ad now, or as soon as one is loaded and has enough space; `false` hides it. A call with
  /// the same value as before does nothing.
  void SetWanted(bool wanted);
  /// Returns whether an ad is shown.
  bool IsShowing() const { return ad_ && isWanted_ && hasSpace_ && active(); }
  /// Returns whether this place has an ad, shown or hidden, or the inventory has one for it. Always false
  /// while ads are off.
  bool IsAdValid() const;
  DisplayAd* Display() const { return ad_ ? &ad_->Display() : nullptr; }

  void Create() override;
  void Enable() override;
  void Update(float dt) override;
  void LateUpdate(float dt) override;
  void Destroy() override { DestroyOwnedAd(); }
  void DestroyOwnedAd();

 private:
  bool ShowNextAd();
  void AddAdLabel();
  void ReplaceIfNeeded(bool isNextShow);  ///< `isNextShow`: the ad was hidden, and is about to appear again
  void UpdatePlacement();

  Ref<QuilletAds> ads_;
  std::shared_ptr<ImmersiveAd> ad_;
  std::shared_ptr<ImmersiveAd> previousAd_;  // stays visible until `ad_` has faded in
  Ref<Panel> adLabel_;
  bool isWanted_ = false, hasSpace_ = false;
  float timeToPoll_ = 0, alpha_ = 0;
  double shownAt_ = -1;  // when `ad_` appeared: seconds of real time; -1: there is no ad
};
