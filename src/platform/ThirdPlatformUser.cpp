/*
 * Reads Facebook users from the host's JSON texts; malformed text gives nullopt instead of an
 * exception, and both parsers share `Read` for the fields of one user.
 */
#include "platform/ThirdPlatformUser.h"

#include <nlohmann/json.hpp>

namespace {
using Json = nlohmann::json;

// A missing member and one of another type both give "", so a numeric id counts as no id.
std::string Text(const Json& object, const char* key) {
  const auto member = object.find(key);
  return member != object.end() && member->is_string() ? member->get<std::string>() : "";
}
ThirdPlatformUserItem Read(const Json& object) {
  return {Text(object, "id"), Text(object, "name"), Text(object, "token")};
}
}  // namespace

std::optional<ThirdPlatformUserItem> ThirdPlatformUserItem::Parse(const std::string& json) {
  const Json parsed = Json::parse(json, nullptr, /*allow_exceptions=*/false);
  if (!parsed.is_object()) return {};
  ThirdPlatformUserItem user = Read(parsed);
  if (user.id.empty() || user.token.empty()) return {};
  return user;
}

std::optional<std::vector<ThirdPlatformUserItem>> ThirdPlatformUserItem::ParseFriends(
    const std::string& json) {
  const Json parsed = Json::parse(json, nullptr, /*allow_exceptions=*/false);
  // The order matters: operator[] on a const object requires that the key exists.
  if (!parsed.is_object() || !parsed.contains("datas") || !parsed["datas"].is_array()) return {};
  std::vector<ThirdPlatformUserItem> friends;
  for (const Json& user : parsed["datas"])
    if (user.is_object() && !Text(user, "id").empty()) friends.push_back(Read(user));
  return friends;
}
