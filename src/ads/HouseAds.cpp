/*
 * Answers ad requests with images from an atlas. `load` waits, then reports a failure or hands
 * over a `HouseAd`, which owns a node with an image, a box volume and an `AdTracker`. In the
 * interface the image is a `Sprite`; in the scene it is a `SceneImage`, which draws itself with
 * OpenGL. The tracker watches the camera and the touch in each late update and calls the functions
 * that came with the request. Hit tests go through the box volume, and `InspectView` judges how
 * well the ad can be seen.
 */
#include "ads/HouseAds.h"

#include <epoxy/gl.h>
#include <fmt/format.h>

#include <algorithm>
#include <glm/geometric.hpp>
#include <utility>

#include "ads/AdInspector.h"
#include "engine/draw/Atlas.h"
#include "engine/draw/Casts.h"
#include "engine/draw/Renderer.h"
#include "engine/input/Touch.h"
#include "engine/scene/Resources.h"
#include "engine/scene/Scenes.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Widget.h"
#include "platform/Platform.h"

namespace {
constexpr std::string_view kAtlas = "HouseAds", kUnlabelledImage = "kit:felt";
Ref<HouseAds>& Current() {
  // Never destroyed, so that it can still be used while the process ends.
  static Ref<HouseAds>& current = *new Ref<HouseAds>;
  return current;
}

/// The image of an ad in the scene: flat, and lit by the table's lamp.
class SceneImage : public SceneDrawer {
 public:
  Atlases::Found image;
  Vec2 size{0};
  float alpha = 1;

  void Create() override { drawOrder = 10; }  // after the table
  void Draw(const Camera& camera) override {
    if (!image.sprite) return;
    // A program belongs to one graphics device, so it is loaded again when the number of the
    // device has changed.
    if (!program_ || device_ != graphicsDevice()) {
      program_ = Program::load("board");
      device_ = graphicsDevice();
    }
    const Mat4 transform = camera.projection() * camera.view() * node().worldMatrix();
    const Rect uv = image.sprite->uv;
    glUseProgram(program_->id());
    glUniformMatrix4fv(program_->uniform("place"), 1, GL_FALSE, &transform[0][0]);
    glUniform2f(program_->uniform("size"), size.x, size.y);
    glUniform4f(program_->uniform("uv"), uv.x, uv.y, uv.w, uv.h);
    glUniform1f(program_->uniform("alpha"), alpha);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, image.atlas->page(image.sprite->page)->id());
    glUniform1i(program_->uniform("picture"), 0);
    glEnable(GL_BLEND);
    // This blending expects colours that are already multiplied by their alpha.
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    // The image is tested against the depth buffer but doesn't write to it. The mask must be
    // switched on again, because it also affects later drawing and clearing of the depth buffer.
    glDepthMask(GL_FALSE);
    glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
    glDepthMask(GL_TRUE);
  }

 private:
  std::shared_ptr<Program> program_;
  int device_ = 0;  // the `graphicsDevice` that `program_` belongs to
};

/// Reports the impression and the clicks of an ad, as an SDK does: an impression after one second on the
/// screen, a click after a press and release on the ad.
class AdTracker : public Component {
 public:
  std::function<void()> impression, clicked;
  Ref<Camera> sceneCamera;  ///< for an ad in the scene: the camera that shows it

  void LateUpdate(float) override {
    constexpr float kImpressionSeconds = 1;
    // One update out of sight starts the count again: 0.9 seconds, a gap and 0.9 seconds make no
    // impression.
    visibleTime_ = IsInSight() ? visibleTime_ + clockNow().realDt : 0;
    if (visibleTime_ >= kImpressionSeconds && impression)
      std::exchange(impression, nullptr)();  // reported only once

    const bool isDown = touch().isDown();
    const float distance = glm::length(touch().point() - pressPoint_) * UIRoot::unitsPerPixel();
    // The new press comes first, because in this update `distance` is still measured from the
    // previous press. Moving too far drops the click for good, even if the finger returns. On
    // release, `isPressed_` is cleared before the test for a cancelled touch, so a cancelled press
    // leaves nothing behind.
    if (isDown && !wasDown_) {
      pressPoint_ = touch().point();
      isPressed_ = IsHit(pressPoint_);
    } else if (distance > Touch::kDragThreshold) {
      isPressed_ = false;
    } else if (!isDown && wasDown_ && std::exchange(isPressed_, false) && !touch().isCancelled()) {
      Platform::ToastShort("House advert");
      if (clicked) clicked();
    }
    wasDown_ = isDown;
  }

  // Without a `sceneCamera`, takes the first active camera that sees the node's layer. The result
  // can be null.
  Camera* FindCamera() const {
    if (sceneCamera) return sceneCamera.get();
    for (Camera* camera : scenes().active<Camera>())
      if (camera->sees(node().layer())) return camera;
    return nullptr;
  }
  // Tests only the centre of the ad, which must be in front of the camera and within the surface.
  bool IsInSight() const {
    const Camera* camera = FindCamera();
    if (!camera || !camera->active()) return false;
    const Vec3 point = camera->worldToScreen(node().worldPosition());
    return point.z > 0 && Rect{0, 0, surfaceSize().x, surfaceSize().y}.contains({point.x, point.y});
  }
  // The ad's volume may be anywhere among the hits, so another volume in front of it doesn't block
  // the click.
  bool IsHit(Vec2 pixel) const {
    constexpr float kRayLength = 1500;
    const Camera* camera = FindCamera();
    const Volume* self = node().get<BoxVolume>();
    if (!camera || !camera->active()) return false;
    const auto hits = castRay(camera->rayThrough(pixel), kRayLength);
    return std::any_of(hits.begin(), hits.end(), [&](const Hit& hit) { return hit.volume == self; });
  }

 private:
  float visibleTime_ = 0;  // seconds
  bool wasDown_ = false, isPressed_ = false;
  Vec2 pressPoint_{0};
};

class HouseAd : public DisplayAd {
 public:
  HouseAd(const std::string& image, AspectRatio ratio, bool inScene, Camera* camera, AdReports reports)
      : ratio_(ratio.Value()), isLabelled_(image != kUnlabelledImage) {
    const Vec2 size = Size();
    Node& node = Node::create("sign");
    node.setActive(false);  // until a place for ads shows this ad
    node_ = &node;
    if (inScene) {
      sceneImage_ = &node.add<SceneImage>();
      sceneImage_->image = atlases().find(image);
      sceneImage_->size = size;
    } else {
      Sprite& sprite = node.add<Sprite>();
      sprite.setSprite(image);
      sprite.size = size;
      sprite_ = &sprite;
    }
    node.add<BoxVolume>().size = Vec3(size, 1);
    AdTracker& tracker = node.add<AdTracker>();
    tracker.impression = std::move(reports.impression);
    tracker.clicked = std::move(reports.clicked);
    if (inScene) tracker.sceneCamera = camera;
  }
  // The ad owns its node, so the image, the volume and the tracker go with it.
  ~HouseAd() override {
    if (node_) node_->destroy();
  }

  Node& node() override { return *node_; }
  float aspectRatio() const override { return ratio_; }
  void setAlpha(float alpha) override {
    if (sprite_) sprite_->setAlpha(alpha);
    if (sceneImage_) sceneImage_->alpha = alpha;
  }
  bool isHit(Vec2 pixel) const override { return node_->get<AdTracker>()->IsHit(pixel); }
  bool isLabelled() const override { return isLabelled_; }
  AdCheck inspect() override {
    const AdTracker& tracker = *node_->get<AdTracker>();
    // Needs the centre in sight, but not that all lines of `InspectView` pass.
    const bool isClickable =
        node_->activeInTree() && tracker.IsInSight() && node_->get<BoxVolume>()->enabled();
    return {InspectView(*node_, Size(), tracker.FindCamera(), sprite_.get()),
            {"Clickability", isClickable, isClickable ? "Clickable" : "Blocked", ""}};
  }

 private:
  // The width is the same for all ads; a ratio of 2 makes the height half of it.
  Vec2 Size() const { return {kWidth, kWidth / ratio_}; }
  Ref<Node> node_;
  Ref<Sprite> sprite_;
  Ref<SceneImage> sceneImage_;
  float ratio_;
  bool isLabelled_;
};
}  // namespace

HouseAds::HouseAds() : atlas_(Atlas::load(assetRoot() + "/bundles/HouseAds/HouseAds.atlas")) {
  if (atlas_) atlases().add(atlas_);
  Current() = this;
}
HouseAds::~HouseAds() {
  if (atlas_) atlases().remove(kAtlas);
}
HouseAds* HouseAds::Instance() { return Current().get(); }

// Returns the pixel (0, 0) if no camera shows the ad.
Vec2 HouseAds::PixelOf(DisplayAd& ad) {
  const Node& node = ad.node();
  const Camera* camera = node.get<AdTracker>()->FindCamera();
  return camera ? Vec2(camera->worldToScreen(node.worldPosition())) : Vec2(0);
}

// `errorCode` is reported only for `Error`; `None` reports `kAdNoFill`.
void HouseAds::SetNextLoad(LoadResult result, int errorCode) {
  nextResult_ = result;
  errorCode_ = errorCode;
}

// Counts each ratio separately. For 32x5, the calls return "HouseAds:Sign_32_5_a", then "_b", then
// "_a" again.
std::string HouseAds::NextImage(AspectRatio ratio) {
  const std::string image = fmt::format("{}:Sign_{}_{}", kAtlas, ratio.width, ratio.height);
  return image + (imageCounts_[image]++ % 2 ? "_b" : "_a");
}

void HouseAds::load(const AdRequest& request, AdReports reports) {
  // Taken when the request arrives, not when it ends, so a second request made during the wait
  // already gets the default result.
  const LoadResult result = std::exchange(nextResult_, LoadResult::Ad);
  if (result == LoadResult::Never) return;
  const int error = result == LoadResult::Error ? errorCode_ : kAdNoFill;
  const float loadTime = result == LoadResult::Late ? 10 : 1;
  // Only the first ratio of the request is used, so the list must not be empty. `camera_` is read
  // when the wait is over, so a camera set in the meantime counts. The ad gets its own copy of
  // `reports`, whose other functions it calls later.
  after(
      *this, loadTime,
      [=, this, ratio = request.ratios.front(), inScene = request.inScene, reports = std::move(reports)] {
        if (result == LoadResult::Error || result == LoadResult::None) return reports.failed(error, "");
        const std::string image =
            result == LoadResult::Unlabelled ? std::string(kUnlabelledImage) : NextImage(ratio);
        reports.loaded(std::make_unique<HouseAd>(image, ratio, inScene, camera_.get(), reports));
      },
      /*realTime=*/true);
}
