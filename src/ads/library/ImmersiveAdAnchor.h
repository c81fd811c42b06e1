#pragma once
#include <functional>

#include "ads/library/AdFit.h"
#include "ads/library/ImmersiveAdInventory.h"

/// A place for adverts, in the interface or in the scene: below its node hangs one of `adName` while the
/// place wants it. Adverts fade in and out, and one that has been seen enough gives way to the next.
class ImmersiveAdAnchor : public Component {
 public:
  std::string adName;
  /// Where an advert of this aspect ratio stands, asked in every step; nothing while there is no room.
  std::function<std::optional<AdFit>(float aspectRatio)> fit;
  Maybe<Camera> measureCamera;    ///< that sees the place, for one in the scene
  float waitPollInterval = 0.5f;  ///< seconds of game time between two looks for an advert

  /// Wanted: shows an advert now, or as soon as one is ready and has room. The same wish again changes
  /// nothing.
  void SetWanted(bool wanted);
  /// An advert is to be seen.
  bool IsShowing() const { return ad_ && wanted_ && room_ && active(); }
  /// An advert shows or could do so at once.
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
