#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace google::protobuf {
class Message;
}

/// Decodes a received message. Returns null if it is incomplete or contains invalid numbers, and logs the
/// reason, but no contents. In the result, the number of a ball, pocket, player or room is in its range.
/// Other numbers are limited, so that calculations don't overflow; Codec.cpp names the exceptions. Texts are
/// valid UTF-8 with a limited length. Unknown fields are removed.
template <class M>
std::shared_ptr<const M> Decode(std::string_view body);

/// Returns the bytes to send. If a required field is missing, logs its name and returns nothing.
std::optional<std::string> Encode(const google::protobuf::Message& message);

/// Does the same as Decode, for an empty message of any type. If it returns false, don't use the message.
bool DecodeInto(google::protobuf::Message& message, std::string_view body);

template <class M>
std::shared_ptr<const M> Decode(std::string_view body) {
  auto message = std::make_shared<M>();
  return DecodeInto(*message, body) ? message : nullptr;
}
