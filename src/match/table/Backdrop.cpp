#include "match/table/Backdrop.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <cmath>

namespace {
constexpr float kStill = 0.01f;  // pixels per frame: a slower camera counts as still
constexpr float kKeeps = 0.1f;   // pixels by which the kept image may differ from the view
}  // namespace

Backdrop::Backdrop()
    : device_(graphicsDevice()), program_(Program::load("table/backdrop", "table/backdrop", {})) {
  glGenVertexArrays(1, &corners_);
}
Backdrop::~Backdrop() {
  if (device_ != graphicsDevice()) return;
  release();
  glDeleteVertexArrays(1, &corners_);
}

void Backdrop::release() {
  glDeleteFramebuffers(1, &smooth_);
  glDeleteFramebuffers(1, &plain_);
  glDeleteRenderbuffers(2, buffers_);
  glDeleteTextures(1, &picture_);
  smooth_ = plain_ = picture_ = 0;
}

float Backdrop::pixelsMoved(const Mat4& from, const Mat4& to) const {
  const Vec2 size = surfaceSize();
  float most = 0;
  for (const Vec4 corner : {Vec4(68, 4, 117, 1), Vec4(-68, 4, 117, 1), Vec4(68, 4, -117, 1),
                            Vec4(-68, 4, -117, 1), Vec4(0, 0, 0, 1)}) {
    const Vec4 a = from * corner, b = to * corner;
    const float wa = std::max(std::abs(a.w), 1.0f), wb = std::max(std::abs(b.w), 1.0f);
    most = std::max(
        {most, std::abs(a.x / wa - b.x / wb) * size.x / 2, std::abs(a.y / wa - b.y / wb) * size.y / 2});
  }
  return most;
}

bool Backdrop::still(const Mat4& viewProj, int look) {
  const Vec2 size = surfaceSize();
  if (look != look_ || int(size.x) != width_ || int(size.y) != height_ ||
      pixelsMoved(kept_, viewProj) > kKeeps)
    ready_ = false;
  const bool stands = pixelsMoved(last_, viewProj) < kStill;
  last_ = viewProj;
  look_ = look;
  if (!ready_ && stands) kept_ = viewProj;
  return stands;
}

void Backdrop::begin() {
  glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &outside_);
  int samples = 0;
  glGetIntegerv(GL_SAMPLES, &samples);
  const Vec2 size = surfaceSize();
  if (int(size.x) != width_ || int(size.y) != height_ || samples != samples_ || !plain_) {
    release();
    width_ = int(size.x);
    height_ = int(size.y);
    samples_ = samples;
    glGenTextures(1, &picture_);
    glBindTexture(GL_TEXTURE_2D, picture_);
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, width_, height_);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
    glGenRenderbuffers(2, buffers_);
    const auto store = [&](int i, GLenum format) {
      glBindRenderbuffer(GL_RENDERBUFFER, buffers_[i]);
      glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples_, format, width_, height_);
    };
    store(1, GL_DEPTH_COMPONENT24);
    glGenFramebuffers(1, &plain_);
    glBindFramebuffer(GL_FRAMEBUFFER, plain_);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, picture_, 0);
    if (samples_ > 0) {
      store(0, GL_RGBA8);
      glGenFramebuffers(1, &smooth_);
      glBindFramebuffer(GL_FRAMEBUFFER, smooth_);
      glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, buffers_[0]);
    }
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, buffers_[1]);
  }
  glBindFramebuffer(GL_FRAMEBUFFER, samples_ > 0 ? smooth_ : plain_);
  glViewport(0, 0, width_, height_);
  glDepthMask(GL_TRUE);
  glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
}

void Backdrop::end() {
  if (samples_ > 0) {
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, plain_);
    glBlitFramebuffer(0, 0, width_, height_, 0, 0, width_, height_, GL_COLOR_BUFFER_BIT, GL_NEAREST);
  }
  glBindFramebuffer(GL_FRAMEBUFFER, GLuint(outside_));
  glViewport(0, renderer()->margin(), width_, height_);
  ready_ = true;
}

void Backdrop::show() const {
  glDisable(GL_DEPTH_TEST);
  glUseProgram(program_->id());
  glUniform1i(program_->uniform("margin"), renderer()->margin());
  glBindTexture(GL_TEXTURE_2D, picture_);
  glBindVertexArray(corners_);
  glDrawArrays(GL_TRIANGLES, 0, 3);
  glEnable(GL_DEPTH_TEST);
}
