#pragma once
#include <cstdint>
#include <string>

#include "proto/friends.fwd.h"

/// Somebody whom one doesn't know yet: found by a search, or asking to be friends.
struct PlayerInfo {
  std::string id, name;
  std::string thirdId;  ///< at Facebook
  int lv = 0;           ///< from 0
  int iconId = 0, iconFrameId = 0;
  int64_t coin = 0;

  static PlayerInfo From(const CCPlayerSimpleInfoItem& item);
  bool IsRobot() const { return IsRobot(id); }
  static bool IsRobot(const std::string& id);  ///< the server's computers can't be friends
};
