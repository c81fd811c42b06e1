#pragma once
#include "engine/scene/Component.h"

/// Stands in the game scene and shows what the network reports: connecting, lost, refused, news.
class NetScreens : public Component {
 public:
  void Create() override;
  void Start() override;

 private:
  void JoinDeals();
  void WarnUnsaved();
};
