#pragma once
#include "engine/scene/Node.h"

/// Shrinks its node so that a design 800 units wide fits a narrower screen. Never enlarges it.
class ScreenAdaptor : public Component {
 public:
  FIELDS(Component, adjustPos, notScaleY)

  /// Returns the factor that makes the design fit the screen's width, at most 1.
  static float getScaleX();
  /// Returns the factor of the nearest adaptor above a node; 1 without an adaptor.
  static float getScaleXByScreenAdaptor(const Node& node);
  static bool isGameObjectScaledByScreenAdaptor(const Node& node) {
    return getScaleXByScreenAdaptor(node) != 1;
  }

  void Start() override;
  void Resize();
  void AdjustPos();

  bool adjustPos = false;  ///< also scales the x position
  bool notScaleY = false;

 private:
  Vec3 originPos{0};
  bool initedOriginPos = false;
};
