#pragma once
#include <optional>
#include <string>
#include <vector>

/// A Facebook user, as described by the app that contains the game (see `Host`).
struct ThirdPlatformUserItem {
  std::string id, name;
  std::string token;  ///< a credential: never logged

  /// Returns nullopt if the text is no JSON object, or has no id or token.
  static std::optional<ThirdPlatformUserItem> Parse(const std::string& json);
  /// Returns the friends, who have no tokens, or nullopt if the text has no list "datas". Skips friends
  /// without an id.
  static std::optional<std::vector<ThirdPlatformUserItem>> ParseFriends(const std::string& json);
};
