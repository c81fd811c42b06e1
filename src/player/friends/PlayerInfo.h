#pragma once
#include <cstdint>
#include <string>

#include "proto/friends.fwd.h"

/// What the game knows about a player from a search, a friend request or a mail.
struct PlayerInfo {
  std::string id, name;
  std::string thirdId;  ///< Facebook id; empty without a link to Facebook
  int lv = 0;           ///< 0 is level 1
  int iconId = 0, iconFrameId = 0;
  int64_t coin = 0;

  static PlayerInfo From(const CCPlayerSimpleInfoItem& item);
  bool IsRobot() const { return IsRobot(id); }
  /// Returns whether the id belongs to a computer player of the server, who can't become a friend.
  static bool IsRobot(const std::string& id);
};
