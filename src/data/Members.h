#pragma once
#include <string_view>
#include <tuple>

/// Names a plain struct's members once, for the columns of a table and for the stored text of a record.
#define MEMBERS(...)                                            \
  static constexpr std::string_view MemberNames = #__VA_ARGS__; \
  auto Members() { return std::tie(__VA_ARGS__); }              \
  auto Members() const { return std::tie(__VA_ARGS__); }

/// Takes the next name off a list like "id, name, price".
constexpr std::string_view NextMemberName(std::string_view& names) {
  while (!names.empty() && (names.front() == ' ' || names.front() == ',')) names.remove_prefix(1);
  const auto name = names.substr(0, names.find(','));
  names.remove_prefix(name.size());
  return name;
}
