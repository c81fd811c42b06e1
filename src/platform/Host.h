#pragma once
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <variant>

/// What goes to a host and comes back from it; monostate: nothing.
using HostValue = std::variant<std::monostate, int32_t, int64_t, bool, std::string>;

/// The program around the game: a phone's activity, or the desktop's stand-in. It is asked by method name and
/// answers later through `Platform::Callback`.
class Host {
 public:
  virtual ~Host() = default;
  /// Nothing for a method that it does not know.
  virtual std::optional<HostValue> Call(std::string_view method, std::span<const HostValue> arguments) = 0;
};
