#pragma once
#include <memory>

#include "engine/base/Math.h"
#include "engine/draw/Renderer.h"

/// Keeps an image of the table and the hall while the camera doesn't move. Only balls, cue and lights are
/// then drawn in each frame. In the 2D view, the camera never moves.
class Backdrop {
 public:
  Backdrop();
  ~Backdrop();
  Backdrop(const Backdrop&) = delete;
  Backdrop& operator=(const Backdrop&) = delete;

  /// Call in each frame. Returns whether the image can be used, because the camera hasn't moved since the
  /// last frame. `look`: the style of the table.
  bool still(const Mat4& viewProj, int look);
  /// Returns false if the image must be drawn first, between `begin` and `end`.
  bool ready() const { return ready_; }
  void begin();
  void end();
  /// Draws the image on the screen, but without its depth. The caller has to draw the depth.
  void show() const;

 private:
  float pixelsMoved(const Mat4& from, const Mat4& to) const;
  void release();

  Mat4 last_{0}, kept_{0};
  int look_ = -1;
  bool ready_ = false;
  int device_ = 0, width_ = 0, height_ = 0, samples_ = 0;
  unsigned smooth_ = 0, plain_ = 0, buffers_[2] = {}, picture_ = 0, corners_ = 0;
  int outside_ = 0;  // the frame buffer that was in use before `begin`
  std::shared_ptr<Program> program_;
};
