#pragma once
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <variant>

/// An argument or the result of a host's method; monostate: none.
using HostValue = std::variant<std::monostate, int32_t, int64_t, bool, std::string>;

/// The program around the game: the app on a phone, or `DesktopHost`. The game calls its methods by name.
/// Answers that take longer arrive by `Platform::Callback`.
class Host {
 public:
  virtual ~Host() = default;
  /// Returns nullopt for an unknown method.
  virtual std::optional<HostValue> Call(std::string_view method, std::span<const HostValue> arguments) = 0;
};
