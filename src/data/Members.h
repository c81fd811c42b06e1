#pragma once
#include <string_view>

/// Lists the members of a plain struct. Their names are the columns of a table, or the keys in the stored
/// text of a record. `record.Members(visit)` calls `visit` once, with all members as arguments.
#define MEMBERS(...)                                            \
  static constexpr std::string_view MemberNames = #__VA_ARGS__; \
  auto Members(auto&& visit) { return visit(__VA_ARGS__); }     \
  auto Members(auto&& visit) const { return visit(__VA_ARGS__); }

/// Removes and returns the first name of a list like "id, name, price".
constexpr std::string_view NextMemberName(std::string_view& names) {
  while (!names.empty() && (names.front() == ' ' || names.front() == ',')) names.remove_prefix(1);
  const auto name = names.substr(0, names.find(','));
  names.remove_prefix(name.size());
  return name;
}
