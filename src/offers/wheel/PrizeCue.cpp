#include "offers/wheel/PrizeCue.h"

#include <cmath>
#include <glm/ext/matrix_transform.hpp>
#include <glm/trigonometric.hpp>

#include "data/resources/CueLook.h"
#include "engine/scene/Node.h"

void PrizeCue::Update(float dt) { rolled_ = std::fmod(rolled_ + turn * dt, 360.0f); }

void PrizeCue::Draw(const Camera& camera) {
  if (id_ < 0) return;
  if (!cue_ || device_ != graphicsDevice()) {
    constexpr uint8_t kEven[] = {230, 255, 128, 255};  // no wood grain: the cue is too small to show it
    cue_ = std::make_unique<CueModel>("light", Texture::make(1, 1, Texture::Format::RGBA, kEven, {}));
    device_ = graphicsDevice();
  }
  constexpr float kLength = 1 / 145.0f, kThick = 2 * kLength;  // true to scale, it would look like a line
  Mat4 place = glm::rotate(node().worldMatrix(), glm::radians(90.0f), Vec3(0, 1, 0));
  place = glm::rotate(place, glm::radians(rolled_), Vec3(0, 0, 1));
  solids_.light(cue_->program(), camera);
  cue_->draw(CueLook::of(id_), glm::scale(place, Vec3(kThick, kThick, kLength)));
}
