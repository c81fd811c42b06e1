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

/// An SDK's checks of an ad on the screen, for developers.
struct AdCheck {
  struct Line {
    std::string_view label;  ///< what was checked, such as "Occlusion"
    bool ok = false;
    std::string status, message;
  };
  std::vector<Line> viewable;
  Line clickable;
};

/// A loaded ad. Its destructor removes it from the screen.
class DisplayAd {
 public:
  /// The width of every ad, whatever its aspect ratio: in units of the interface, or of the scene.
  static constexpr float kWidth = 300;

  virtual ~DisplayAd() = default;
  /// The node that shows the ad, centred on the node's position. The caller moves this node to the parent
  /// where the ad must appear. The `Volume`s in it are the area that can be clicked.
  virtual Node& node() = 0;
  virtual float aspectRatio() const = 0;  ///< width / height; may change while the ad is shown
  virtual void setAlpha(float alpha) = 0;
  /// Returns whether a press at this pixel clicks the ad.
  virtual bool isHit(Vec2 pixel) const = 0;
  /// Returns whether the image itself says that it is an ad. If not, `ImmersiveAdAnchor` adds a label.
  virtual bool isLabelled() const { return false; }
  virtual AdCheck inspect() = 0;
};

struct AdRequest {
  std::string unitId;
  bool inScene = false;  ///< shown in the 3D scene, not in the interface
  std::vector<AspectRatio> ratios;
  bool optimizeAspectRatio = false;  ///< the SDK may improve the ratio; `HouseAds` ignores this
};

/// The revenue of an impression.
struct PaidValue {
  enum class Precision { Unknown, Estimated, PublisherProvided, Precise };
  std::string currency;
  int64_t micros = 0;
  Precision precision = Precision::Unknown;
};

/// Codes of a failed load: a network error, and no ad for this request.
inline constexpr int kAdNetworkError = 2, kAdNoFill = 3;

/// The callbacks of a load. First either `loaded` or `failed` is called, at most once; the others follow
/// while the ad is in use. All are called on the main thread.
struct AdReports {
  /// An SDK without an ad passes null here, or calls `failed` with `kAdNoFill`.
  std::function<void(std::unique_ptr<DisplayAd> ad)> loaded;
  std::function<void(int errorCode, const std::string& message)> failed;
  std::function<void()> impression, clicked;
  std::function<void(const PaidValue& value)> paid;
};

/// The interface to a device's ads SDK. Without an SDK the game has no ads, and creates none of their
/// objects.
class AdsSdk {
 public:
  virtual ~AdsSdk() = default;
  virtual void initialize(std::function<void()> done) = 0;  ///< `done` may be called on any thread
  /// Prepares ads within the game. Call after `initialize` is done. `supported`: this device can show them.
  virtual void initImmersive(std::function<void(bool supported)> done) = 0;
  virtual void load(const AdRequest& request, AdReports reports) = 0;
  /// Sets the camera that shows the ads in the scene.
  virtual void setCamera(Camera& camera) = 0;
};
