#pragma once
#include <map>

#include "ads/library/AdsSdk.h"
#include "engine/base/Loop.h"

class Atlas;

/// A replacement for a device's ads SDK that shows the game's own images of enamel signs. It is for
/// development, scripts and tests, which can choose how a load ends.
class HouseAds : public AdsSdk, public Alive {
 public:
  /// How a load ends. It takes one second, `Late` ten. `None` and `Error` fail, `Never` doesn't answer.
  /// `Plain` is an image that doesn't say that it is an advert, as from a real SDK.
  enum class Answer { Advert, None, Late, Never, Error, Plain };

  HouseAds();
  ~HouseAds() override;
  /// The instance in use; null if the game was started without adverts.
  static HouseAds* Instance();

  /// Sets how the next load ends. The load after it returns an advert again.
  void Next(Answer answer, int errorCode = 0);

  void initialize(std::function<void()> done) override { done(); }
  void initImmersive(std::function<void(bool supported)> done) override { done(true); }
  void load(const AdRequest& request, AdReports reports) override;
  void setCamera(Camera& camera) override { camera_ = &camera; }

  /// Returns the pixel at the centre of an advert. Only for adverts from this class.
  static Vec2 PixelOf(DisplayAd& advert);

 private:
  std::string NextSign(AspectRatio ratio);

  std::shared_ptr<Atlas> signs_;
  std::map<std::string, int> hung_;  // adverts so far, by image name: two variants alternate
  Answer next_ = Answer::Advert;
  int errorCode_ = 0;
  Ref<Camera> camera_;
};
