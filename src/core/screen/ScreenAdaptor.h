#pragma once
#include "engine/scene/Node.h"

/// Shrinks its node so that an 800 wide design fits a narrower screen. Never enlarges.
class ScreenAdaptor : public Component {
 public:
  FIELDS(Component, adjustPos, notScaleY)

  static float getScaleX();
  /// The factor of the nearest adaptor above a node; 1 without one.
  static float getScaleXByScreenAdaptor(const Node& node);
  static bool isGameObjectScaledByScreenAdaptor(const Node& node) {
    return getScaleXByScreenAdaptor(node) != 1;
  }

  void Start() override;
  void Resize();
  void AdjustPos();

  bool adjustPos = false;  ///< moves in from the sides too
  bool notScaleY = false;

 private:
  Vec3 originPos{0};
  bool initedOriginPos = false;
};
