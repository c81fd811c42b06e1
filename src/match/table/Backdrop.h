#pragma once
#include <memory>

#include "engine/base/Math.h"
#include "engine/draw/Renderer.h"

/// Keeps the picture of what does not move. While the camera stands still, and from above it always does, the
/// table and the hall are drawn once; then only balls, cue and lights cost time.
class Backdrop {
 public:
  Backdrop();
  ~Backdrop();
  Backdrop(const Backdrop&) = delete;
  Backdrop& operator=(const Backdrop&) = delete;

  /// Tells the view of this frame. True when its picture can be used: the last frame already had the same
  /// view.
  bool still(const Mat4& viewProj, int look);
  /// False when the picture of this view must be drawn first, between `begin` and `end`.
  bool ready() const { return ready_; }
  void begin();
  void end();
  /// Puts the picture on the screen; its depth is the caller's business.
  void show() const;

 private:
  float pixelsMoved(const Mat4& from, const Mat4& to) const;
  void release();

  Mat4 last_{0}, kept_{0};
  int look_ = -1;
  bool ready_ = false;
  int device_ = 0, width_ = 0, height_ = 0, samples_ = 0;
  unsigned smooth_ = 0, plain_ = 0, buffers_[2] = {}, picture_ = 0, corners_ = 0;
  int outside_ = 0;  // the frame buffer in use around it
  std::shared_ptr<Program> program_;
};
