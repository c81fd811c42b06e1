#pragma once

/// How the real screen relates to the design of 800 × 480: its height always fits, its width may be more or
/// less.
class DeviceUtil {
 public:
  static constexpr float fullscreenWidth = 800, fullscreenHeight = 480;
  static inline float width = fullscreenWidth, height = fullscreenHeight;  ///< pixels
  static inline float scaleX = 1, scaleY = 1;                              ///< pixels for a design unit
  static inline float ngui_Scale = 1;                                      ///< by which the 2D root is scaled
  static inline float adjustScaleX = 1;  ///< the screen's width in design units over 800
  static inline float adjustScaleY = 1;

  static void Init() { updateByScreenResize(); }
  static void updateByScreenResize();
};
