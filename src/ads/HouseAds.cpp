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
constexpr std::string_view kAtlas = "HouseAds", kPlain = "kit:felt";
Ref<HouseAds>& InUse() {
  static Ref<HouseAds>& house = *new Ref<HouseAds>;
  return house;
}

/// An advert's image in the scene: flat, and lit by the table's lamp.
class HouseBoard : public SceneDrawer {
 public:
  Atlases::Found art;
  Vec2 size{0};
  float alpha = 1;

  void Create() override { drawOrder = 10; }  // after the table
  void Draw(const Camera& camera) override {
    if (!art.sprite) return;
    if (!program_ || device_ != graphicsDevice()) {
      program_ = Program::load("board");
      device_ = graphicsDevice();
    }
    const Mat4 place = camera.projection() * camera.view() * node().worldMatrix();
    const Rect uv = art.sprite->uv;
    glUseProgram(program_->id());
    glUniformMatrix4fv(program_->uniform("place"), 1, GL_FALSE, &place[0][0]);
    glUniform2f(program_->uniform("size"), size.x, size.y);
    glUniform4f(program_->uniform("uv"), uv.x, uv.y, uv.w, uv.h);
    glUniform1f(program_->uniform("alpha"), alpha);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, art.atlas->page(art.sprite->page)->id());
    glUniform1i(program_->uniform("picture"), 0);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glDepthMask(GL_FALSE);
    glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
    glDepthMask(GL_TRUE);
  }

 private:
  std::shared_ptr<Program> program_;
  int device_ = 0;
};

/// Reports the impression and the clicks of an advert, as an SDK does: an impression after one second on the
/// screen, a click after a press and release on the advert.
class HouseSign : public Component {
 public:
  std::function<void()> impression, clicked;
  Ref<Camera> sceneCamera;  ///< for an advert in the scene: the camera that shows it

  void LateUpdate(float) override {
    constexpr float kImpression = 1;
    seen_ = IsInSight() ? seen_ + clockNow().realDt : 0;
    if (seen_ >= kImpression && impression) std::exchange(impression, nullptr)();

    const bool down = touch().isDown();
    const float far = glm::length(touch().point() - pressedAt_) * UIRoot::unitsPerPixel();
    if (down && !down_) {
      pressedAt_ = touch().point();
      pressed_ = IsHit(pressedAt_);
    } else if (far > Touch::kDragStart) {
      pressed_ = false;
    } else if (!down && down_ && std::exchange(pressed_, false) && !touch().isCancelled()) {
      Platform::ToastShort("House advert");
      if (clicked) clicked();
    }
    down_ = down;
  }

  Camera* Eye() const {
    if (sceneCamera) return sceneCamera.get();
    for (Camera* camera : scenes().active<Camera>())
      if (camera->sees(node().layer())) return camera;
    return nullptr;
  }
  bool IsInSight() const {
    const Camera* eye = Eye();
    if (!eye || !eye->active()) return false;
    const Vec3 at = eye->worldToScreen(node().worldPosition());
    return at.z > 0 && Rect{0, 0, surfaceSize().x, surfaceSize().y}.contains({at.x, at.y});
  }
  bool IsHit(Vec2 pixel) const {
    constexpr float kFar = 1500;
    const Camera* eye = Eye();
    const Volume* self = node().get<BoxVolume>();
    if (!eye || !eye->active()) return false;
    const auto hits = castRay(eye->rayThrough(pixel), kFar);
    return std::any_of(hits.begin(), hits.end(), [&](const Hit& hit) { return hit.volume == self; });
  }

 private:
  float seen_ = 0;  // seconds
  bool down_ = false, pressed_ = false;
  Vec2 pressedAt_{0};
};

class HouseAd : public DisplayAd {
 public:
  HouseAd(const std::string& sign, AspectRatio ratio, bool inScene, Camera* camera, AdReports reports)
      : ratio_(ratio.Value()), plain_(sign == kPlain) {
    const Vec2 size = Size();
    Node& made = Node::create("sign");
    made.setActive(false);
    node_ = &made;
    if (inScene) {
      board_ = &made.add<HouseBoard>();
      board_->art = atlases().find(sign);
      board_->size = size;
    } else {
      Sprite& picture = made.add<Sprite>();
      picture.setSprite(sign);
      picture.size = size;
      sprite_ = &picture;
    }
    made.add<BoxVolume>().size = Vec3(size, 1);
    HouseSign& eyes = made.add<HouseSign>();
    eyes.impression = std::move(reports.impression);
    eyes.clicked = std::move(reports.clicked);
    if (inScene) eyes.sceneCamera = camera;
  }
  ~HouseAd() override {
    if (node_) node_->destroy();
  }

  Node& node() override { return *node_; }
  float aspectRatio() const override { return ratio_; }
  void setAlpha(float alpha) override {
    if (sprite_) sprite_->setAlpha(alpha);
    if (board_) board_->alpha = alpha;
  }
  bool isHit(Vec2 pixel) const override { return node_->get<HouseSign>()->IsHit(pixel); }
  bool isLabelled() const override { return !plain_; }
  AdCheck inspect() override {
    const HouseSign& sign = *node_->get<HouseSign>();
    const bool open = node_->activeInTree() && sign.IsInSight() && node_->get<BoxVolume>()->enabled();
    return {InspectView(*node_, Size(), sign.Eye(), sprite_.get()),
            {"Clickability", open, open ? "Clickable" : "Blocked", ""}};
  }

 private:
  Vec2 Size() const { return {kWidth, kWidth / ratio_}; }
  Ref<Node> node_;
  Ref<Sprite> sprite_;
  Ref<HouseBoard> board_;
  float ratio_;
  bool plain_;
};
}  // namespace

HouseAds::HouseAds() : signs_(Atlas::load(assetRoot() + "/bundles/HouseAds/HouseAds.atlas")) {
  if (signs_) atlases().add(signs_);
  InUse() = this;
}
HouseAds::~HouseAds() {
  if (signs_) atlases().remove(kAtlas);
}
HouseAds* HouseAds::Instance() { return InUse().get(); }

Vec2 HouseAds::PixelOf(DisplayAd& advert) {
  const Node& sign = advert.node();
  const Camera* eye = sign.get<HouseSign>()->Eye();
  return eye ? Vec2(eye->worldToScreen(sign.worldPosition())) : Vec2(0);
}

void HouseAds::Next(Answer answer, int errorCode) {
  next_ = answer;
  errorCode_ = errorCode;
}

std::string HouseAds::NextSign(AspectRatio ratio) {
  const std::string sign = fmt::format("{}:Sign_{}_{}", kAtlas, ratio.width, ratio.height);
  return sign + (hung_[sign]++ % 2 ? "_b" : "_a");
}

void HouseAds::load(const AdRequest& request, AdReports reports) {
  constexpr int kNoFill = 3;
  const Answer answer = std::exchange(next_, Answer::Advert);
  if (answer == Answer::Never) return;
  const int error = answer == Answer::Error ? errorCode_ : kNoFill;
  after(
      *this, answer == Answer::Late ? 10 : 1,
      [=, this, ratio = request.ratios.front(), inScene = request.inScene, reports = std::move(reports)] {
        if (answer == Answer::Error || answer == Answer::None) return reports.failed(error, "");
        const std::string sign = answer == Answer::Plain ? std::string(kPlain) : NextSign(ratio);
        reports.loaded(std::make_unique<HouseAd>(sign, ratio, inScene, camera_.get(), reports));
      },
      true);
}
