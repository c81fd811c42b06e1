#pragma once
#include <memory>

#include "engine/base/Math.h"
#include "engine/draw/Renderer.h"

/// Keeps an image of the table and the hall while the camera doesn't move. Each frame then starts with this
/// image. In the 2D view, the camera never moves.
class Backdrop {
 public:
  Backdrop();
  ~Backdrop();
  Backdrop(const Backdrop&) = delete;
  Backdrop& operator=(const Backdrop&) = delete;

  /// Call in each frame. Returns whether the image can be used, because the camera hasn't moved since the
  /// last frame. `style`: the style of the table.
  bool update(const Mat4& viewProj, int style);
  /// Returns false if the image must be drawn first, between `beginImage` and `endImage`.
  bool hasImage() const { return hasImage_; }
  void beginImage();
  void endImage();
  /// Draws the image on the screen, but without its depth. The caller has to draw the depth.
  void draw() const;

 private:
  /// Returns by how many pixels the table moves on the screen from one view to another.
  float pixelsMoved(const Mat4& from, const Mat4& to) const;
  void release();

  Mat4 lastView_{0};   // `viewProj` of the last frame
  Mat4 imageView_{0};  // `viewProj` of the image
  int style_ = -1;
  bool hasImage_ = false;
  int device_ = 0;                          // the graphics device that owns the objects below
  int width_ = 0, height_ = 0;              // of the image, pixels
  int samples_ = 0;                         // samples per pixel; 0: the image is drawn without multisampling
  unsigned framebuffer_ = 0, texture_ = 0;  // the image
  unsigned multisampledFramebuffer_ = 0;    // copied to the image when it is complete
  unsigned colourBuffer_ = 0, depthBuffer_ = 0;
  unsigned vertexArray_ = 0;
  int previousFramebuffer_ = 0;  // the framebuffer that was in use before `beginImage`
  std::shared_ptr<Program> program_;
};
