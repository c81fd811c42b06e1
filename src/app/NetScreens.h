#pragma once
#include "engine/scene/Component.h"

/// Shows in the game scene what the network reports: connecting, connection lost, login refused, news. Also
/// warns the player when the game can't save, and opens a store when the player can't afford something.
class NetScreens : public Component {
 public:
  void Create() override;
  void Start() override;

 private:
  void ListenToDealMgr();
  void WarnUnsaved();
};
