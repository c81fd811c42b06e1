#pragma once

/// Compares the screen with the design of 800 × 480 units. The height always fits; the screen may be wider or
/// narrower than the design.
class DeviceUtil {
 public:
  static constexpr float fullscreenWidth = 800, fullscreenHeight = 480;
  static inline float width = fullscreenWidth, height = fullscreenHeight;  ///< pixels
  static inline float scaleX = 1, scaleY = 1;                              ///< pixels per design unit
  static inline float ngui_Scale = 1;  ///< pixels per design unit of the 2D interface
  /// Width of the screen relative to the design, when both have the same height: 1.25 for 1000 × 480.
  static inline float adjustScaleX = 1;
  static inline float adjustScaleY = 1;  ///< always 1, because the height always fits

  static void Init() { updateByScreenResize(); }
  static void updateByScreenResize();
};
