#pragma once
#include <map>

#include "ads/library/AdsSdk.h"
#include "engine/base/Loop.h"

class Atlas;

/// Simulates a device's ads SDK. Its ads are sample images from the atlas "HouseAds". For development,
/// scripts and tests, which can choose how a load ends.
class HouseAds : public AdsSdk, public Alive {
 public:
  /// How a load ends. A load takes one second; `Late` takes ten, and then returns an ad. `None` and `Error`
  /// fail, `Never` doesn't answer. `Unlabelled` is an image that isn't marked as an ad. The images of real
  /// SDKs aren't marked either.
  enum class LoadResult { Ad, None, Late, Never, Error, Unlabelled };

  HouseAds();
  ~HouseAds() override;
  /// The instance in use; null if the game was started without ads.
  static HouseAds* Instance();

  /// Sets how the next load ends. The load after it returns an ad again.
  void SetNextLoad(LoadResult result, int errorCode = 0);

  void initialize(std::function<void()> done) override { done(); }
  void initImmersive(std::function<void(bool supported)> done) override { done(true); }
  void load(const AdRequest& request, AdReports reports) override;
  void setCamera(Camera& camera) override { camera_ = &camera; }

  /// Returns the pixel at the centre of an ad. Only for ads from this class.
  static Vec2 PixelOf(DisplayAd& ad);

 private:
  std::string NextImage(AspectRatio ratio);

  std::shared_ptr<Atlas> atlas_;
  // Number of ads so far, by image name. Each image has two variants, which take turns.
  std::map<std::string, int> imageCounts_;
  LoadResult nextResult_ = LoadResult::Ad;
  int errorCode_ = 0;
  Ref<Camera> camera_;
};
