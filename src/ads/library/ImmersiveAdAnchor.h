#pragma once
#include <functional>

#include "ads/library/AdFit.h"
#include "ads/library/ImmersiveAdInventory.h"

/// A place for adverts, in the interface or in the scene. While adverts are wanted here, it shows one with
/// the name `adName` below its node. Adverts fade in and out. An advert that was clicked, or shown for long
/// enough, is replaced by the next.
class ImmersiveAdAnchor : public Component {
 public:
  std::string adName;
  /// Returns the position and size of an advert with this aspect ratio, or nothing if there is no room.
  /// Called in every step while an advert is shown.
  std::function<std::optional<AdFit>(float aspectRatio)> fit;
  Maybe<Camera> measureCamera;    ///< for a place in the scene: the camera that shows it
  float waitPollInterval = 0.5f;  ///< seconds of game time between two checks for a loaded advert

  /// `true` shows an advert now, or as soon as one is loaded and has room; `false` hides it. A call with the
  /// same value as before does nothing.
  void SetWanted(bool wanted);
  /// Returns whether an advert is shown.
  bool IsShowing() const { return ad_ && wanted_ && room_ && active(); }
  /// Returns whether an advert is shown, or loaded and ready to be shown.
  bool IsAdValid() const;
  DisplayAd* Picture() const { return ad_ ? &ad_->Picture() : nullptr; }

  void Create() override;
  void Enable() override;
  void Update(float dt) override;
  void LateUpdate(float dt) override;
  void Destroy() override { DestroyOwnedAd(); }
  void DestroyOwnedAd();

 private:
  bool TakeAndShow();
  void AddAdLabel();
  void ReplaceIfNeeded(bool isNextShow);
  void Place();

  Ref<QuilletAds> ads_;
  std::shared_ptr<ImmersiveAd> ad_, leaving_;
  Ref<Panel> adLabel_;
  bool wanted_ = false, room_ = false;
  float waitTimer_ = 0, alpha_ = 0;
  double shownAt_ = -1;  // seconds of real time
};
