#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "ads/library/ImmersiveAdAspectRatios.h"
#include "engine/draw/Camera.h"
#include "engine/scene/Node.h"

/// What an SDK says about an advert on the screen, for those who place it.
struct AdCheck {
  struct Line {
    std::string_view label;  ///< "Visible", "Angle", "On Screen", "Area", "Occlusion"
    bool ok = false;
    std::string status, message;
  };
  std::vector<Line> viewable;
  Line clickable;
};

/// A loaded advert. Its end takes the picture down.
class DisplayAd {
 public:
  /// Pictures are this wide, whatever their shape: units of the interface, or of the scene.
  static constexpr float kWidth = 300;

  virtual ~DisplayAd() = default;
  /// Its picture, around the node's middle: hang it where it shall be seen. What can be clicked are the
  /// `Volume`s below it.
  virtual Node& node() = 0;
  virtual float aspectRatio() const = 0;  ///< width over height; may change while it shows
  virtual void setAlpha(float alpha) = 0;
  /// Would a press at this pixel click it?
  virtual bool isHit(Vec2 pixel) const = 0;
  /// Does the picture itself say that it is an advert? Else its place writes the word on it.
  virtual bool isLabelled() const { return false; }
  virtual AdCheck inspect() = 0;
};

struct AdRequest {
  std::string unitId;
  bool inScene = false;  ///< stands in the 3D scene, not in the interface
  std::vector<AspectRatio> ratios;
  bool optimizeAspectRatio = false;
};

/// What an impression earned.
struct PaidValue {
  enum class Precision { Unknown, Estimated, PublisherProvided, Precise };
  std::string currency;
  int64_t micros = 0;
  Precision precision = Precision::Unknown;
};

/// How a load reports: `loaded` or `failed` once, then what happens to the advert. On the main thread.
struct AdReports {
  std::function<void(std::unique_ptr<DisplayAd> ad)> loaded;  ///< null: there was none after all
  std::function<void(int code, const std::string& message)> failed;
  std::function<void()> impression, clicked;
  std::function<void(const PaidValue& value)> paid;
};

/// What a device's ads SDK offers. Without one there are no adverts, and nothing of them is ever made.
class AdsSdk {
 public:
  virtual ~AdsSdk() = default;
  virtual void initialize(std::function<void()> done) = 0;  ///< may answer from any thread
  /// Adverts within the game, once the SDK is ready; false: this device cannot show them.
  virtual void initImmersive(std::function<void(bool supported)> done) = 0;
  virtual void load(const AdRequest& request, AdReports reports) = 0;
  /// The camera that sees the adverts in the scene.
  virtual void setCamera(Camera& camera) = 0;
};
