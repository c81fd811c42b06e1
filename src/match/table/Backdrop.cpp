/*
 * Draws the still part of the scene into a texture once and copies it to the screen in later
 * frames. In each frame, `update` compares the camera with the last frame and with the view of the
 * image. If the camera is still but `hasImage` is false, the caller draws the scene between
 * `beginImage` and `endImage`, then calls `draw`. The graphics objects are created in `beginImage`
 * and again when the size or the number of samples changes.
 */
#include "match/table/Backdrop.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <cmath>

namespace {
constexpr float kMaxMovement = 0.01f;   // pixels per frame: a slower camera counts as still
constexpr float kMaxDifference = 0.1f;  // pixels by which the view may move until the image is drawn again
}  // namespace

Backdrop::Backdrop()
    : device_(graphicsDevice()), program_(Program::load("table/backdrop", "table/backdrop", {})) {
  glGenVertexArrays(1, &vertexArray_);
}
Backdrop::~Backdrop() {
  // The objects went with their device. On a new one, the same numbers may belong to other
  // objects.
  if (device_ != graphicsDevice()) return;
  release();
  glDeleteVertexArrays(1, &vertexArray_);
}

void Backdrop::release() {
  // OpenGL ignores the name 0, so this also works before anything has been created.
  glDeleteFramebuffers(1, &multisampledFramebuffer_);
  glDeleteFramebuffers(1, &framebuffer_);
  glDeleteRenderbuffers(1, &colourBuffer_);
  glDeleteRenderbuffers(1, &depthBuffer_);
  glDeleteTextures(1, &texture_);
  multisampledFramebuffer_ = framebuffer_ = texture_ = colourBuffer_ = depthBuffer_ = 0;
}

// Returns the largest shift of the five points along either axis. Screen coordinates run from -1
// to 1, hence half the size: at a width of 1920, a change of 0.001 is 0.96 pixels.
float Backdrop::pixelsMoved(const Mat4& from, const Mat4& to) const {
  const Vec2 size = surfaceSize();
  float farthest = 0;
  // The corners of the wooden frame, and the middle of the table.
  for (const Vec4 point : {Vec4(68, 4, 117, 1), Vec4(-68, 4, 117, 1), Vec4(68, 4, -117, 1),
                           Vec4(-68, 4, -117, 1), Vec4(0, 0, 0, 1)}) {
    const Vec4 a = from * point, b = to * point;
    // At least 1, for points beside or behind the camera.
    const float wa = std::max(std::abs(a.w), 1.0f), wb = std::max(std::abs(b.w), 1.0f);
    farthest = std::max(
        {farthest, std::abs(a.x / wa - b.x / wb) * size.x / 2, std::abs(a.y / wa - b.y / wb) * size.y / 2});
  }
  return farthest;
}

bool Backdrop::update(const Mat4& viewProj, int style) {
  const Vec2 size = surfaceSize();
  // Compares with the view of the image, not of the last frame, so that slow drift adds up. At
  // 0.009 pixels per frame the camera counts as still, but after 12 frames it is 0.108 pixels off
  // and the image is dropped.
  if (style != style_ || int(size.x) != width_ || int(size.y) != height_ ||
      pixelsMoved(imageView_, viewProj) > kMaxDifference)
    hasImage_ = false;
  const bool isStill = pixelsMoved(lastView_, viewProj) < kMaxMovement;
  lastView_ = viewProj;
  style_ = style;
  // The caller draws the new image with this view. While the camera moves, no image is worth
  // drawing.
  if (!hasImage_ && isStill) imageView_ = viewProj;
  return isStill;
}

void Backdrop::beginImage() {
  glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &previousFramebuffer_);
  int samples = 0;
  // Read while the caller's framebuffer is still bound, so that the image gets the same number of
  // samples.
  glGetIntegerv(GL_SAMPLES, &samples);
  const Vec2 size = surfaceSize();
  if (int(size.x) != width_ || int(size.y) != height_ || samples != samples_ || !framebuffer_) {
    release();
    width_ = int(size.x);
    height_ = int(size.y);
    samples_ = samples;
    glGenTextures(1, &texture_);
    glBindTexture(GL_TEXTURE_2D, texture_);
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, width_, height_);
    // The image is as large as the surface, one texel per pixel, so nothing has to be filtered.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
    const auto createBuffer = [&](GLuint& buffer, GLenum format) {
      glGenRenderbuffers(1, &buffer);
      glBindRenderbuffer(GL_RENDERBUFFER, buffer);
      glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples_, format, width_, height_);
    };
    createBuffer(depthBuffer_, GL_DEPTH_COMPONENT24);
    glGenFramebuffers(1, &framebuffer_);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture_, 0);
    if (samples_ > 0) {
      createBuffer(colourBuffer_, GL_RGBA8);
      glGenFramebuffers(1, &multisampledFramebuffer_);
      glBindFramebuffer(GL_FRAMEBUFFER, multisampledFramebuffer_);
      glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, colourBuffer_);
    }
    // Goes to the framebuffer bound last, the one that the scene is drawn into. With
    // multisampling, the texture's framebuffer needs no depth, as only colour is copied to it.
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, depthBuffer_);
  }
  glBindFramebuffer(GL_FRAMEBUFFER, samples_ > 0 ? multisampledFramebuffer_ : framebuffer_);
  glViewport(0, 0, width_, height_);
  // `glClear` leaves the depth as it is while depth writes are off.
  glDepthMask(GL_TRUE);
  glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
}

void Backdrop::endImage() {
  if (samples_ > 0) {
    // Changes only the target. The multisampled framebuffer stays bound for reading since
    // `beginImage`, and the copy merges its samples.
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, framebuffer_);
    glBlitFramebuffer(0, 0, width_, height_, 0, 0, width_, height_, GL_COLOR_BUFFER_BIT, GL_NEAREST);
  }
  glBindFramebuffer(GL_FRAMEBUFFER, GLuint(previousFramebuffer_));
  // The image starts at 0, but the picture on the screen starts above the bar.
  glViewport(0, renderer()->barHeight(), width_, height_);
  hasImage_ = true;
}

void Backdrop::draw() const {
  // Without the depth test, OpenGL doesn't write depth either, so the triangle can't hide what is
  // drawn later.
  glDisable(GL_DEPTH_TEST);
  glUseProgram(program_->id());
  glUniform1i(program_->uniform("barHeight"), renderer()->barHeight());
  glBindTexture(GL_TEXTURE_2D, texture_);
  glBindVertexArray(vertexArray_);
  glDrawArrays(GL_TRIANGLES, 0, 3);  // one triangle that covers the screen; the shader computes its corners
  glEnable(GL_DEPTH_TEST);
}
