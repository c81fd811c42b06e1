#pragma once
#include <optional>
#include <string>
#include <vector>

/// Somebody at Facebook, as the host tells of them.
struct ThirdPlatformUserItem {
  std::string id, name;
  std::string token;  ///< a credential: never logged

  /// Nothing for a text that is broken, or that lacks id or token.
  static std::optional<ThirdPlatformUserItem> Parse(const std::string& json);
  /// Friends come without tokens.
  static std::optional<std::vector<ThirdPlatformUserItem>> ParseFriends(const std::string& json);
};
