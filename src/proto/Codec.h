#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace google::protobuf {
class Message;
}

/// Decodes a received message. Returns null if it is incomplete or contains impossible numbers; the log then
/// says what was wrong, but no contents. In the result, numbers that mean a ball, pocket, player or room are
/// in range, and all other numbers are small enough to calculate with. Texts are valid UTF-8 of limited
/// length. Unknown fields are removed.
template <class M>
std::shared_ptr<const M> Decode(std::string_view body);

/// Returns the bytes to send; nothing if a required field is missing, which the log then names.
std::optional<std::string> Encode(const google::protobuf::Message& message);

/// Fills an empty message. Returns false when Decode would return null; then the message must not be used.
bool DecodeInto(google::protobuf::Message& message, std::string_view body);

template <class M>
std::shared_ptr<const M> Decode(std::string_view body) {
  auto message = std::make_shared<M>();
  return DecodeInto(*message, body) ? message : nullptr;
}
