#pragma once
#include <map>

#include "ads/library/AdsSdk.h"
#include "engine/base/Loop.h"

class Atlas;

/// The house's own enamel signs in place of a device's ads SDK: to look at every place, and for scripts and
/// tests, which say how loads end.
class HouseAds : public AdsSdk, public Alive {
 public:
  /// Loads take a second. A late one takes ten. A plain one is a picture as SDKs bring them: it doesn't say
  /// that it is an advert.
  enum class Answer { Advert, None, Late, Never, Error, Plain };

  HouseAds();
  ~HouseAds() override;
  /// The one that is in use; null without adverts.
  static HouseAds* Instance();

  /// How the next load ends; the one after it brings an advert again.
  void Next(Answer answer, int errorCode = 0);

  void initialize(std::function<void()> done) override { done(); }
  void initImmersive(std::function<void(bool supported)> done) override { done(true); }
  void load(const AdRequest& request, AdReports reports) override;
  void setCamera(Camera& camera) override { camera_ = &camera; }

  /// Where the middle of an advert of this house is on the screen.
  static Vec2 PixelOf(DisplayAd& advert);

 private:
  std::string NextSign(AspectRatio ratio);

  std::shared_ptr<Atlas> signs_;
  std::map<std::string, int> hung_;  // how many of each ratio: they take turns
  Answer next_ = Answer::Advert;
  int errorCode_ = 0;
  Ref<Camera> camera_;
};
