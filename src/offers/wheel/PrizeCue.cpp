#include "offers/wheel/PrizeCue.h"

#include <cmath>
#include <glm/ext/matrix_transform.hpp>
#include <glm/trigonometric.hpp>

#include "data/resources/CueLook.h"
#include "engine/scene/Node.h"

void PrizeCue::Update(float dt) { rotation_ = std::fmod(rotation_ + turn * dt, 360.0f); }

void PrizeCue::Draw(const Camera& camera) {
  if (id_ < 0) return;
  if (!cue_ || device_ != graphicsDevice()) {
    // A wood grain that is the same everywhere, because the cue is too small to show any. These are
    // brightness values for the shader, not a colour.
    constexpr uint8_t kPlainColor[] = {230, 255, 128, 255};
    cue_ = std::make_unique<CueModel>("light", Texture::make(1, 1, Texture::Format::RGBA, kPlainColor, {}));
    device_ = graphicsDevice();
  }
  // The model is 145 units long. It is drawn twice as thick, because it would look like a line otherwise.
  constexpr float kLengthScale = 1 / 145.0f, kThicknessScale = 2 * kLengthScale;
  Mat4 transform = glm::rotate(node().worldMatrix(), glm::radians(90.0f), Vec3(0, 1, 0));
  transform = glm::rotate(transform, glm::radians(rotation_), Vec3(0, 0, 1));
  solids_.light(cue_->program(), camera);
  cue_->draw(CueLook::of(id_), glm::scale(transform, Vec3(kThicknessScale, kThicknessScale, kLengthScale)));
}
