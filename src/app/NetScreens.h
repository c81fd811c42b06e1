#pragma once
#include "engine/scene/Component.h"

/// Shows in the game scene what the network reports: connecting, connection lost, login refused, news.
class NetScreens : public Component {
 public:
  void Create() override;
  void Start() override;

 private:
  void ListenToDealMgr();
  void WarnUnsaved();
};
