#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace google::protobuf {
class Message;
}

/// A message from outside: whole and sound, or nothing. Its real numbers are finite, and those that stand for
/// a ball, pocket, player or room are in range. Unknown fields are dropped, and what is not UTF-8 in a text
/// is replaced. Says in the log what was wrong, never what was in it.
template <class M>
std::shared_ptr<const M> Decode(std::string_view body);

/// The bytes to send; nothing when a required field is missing, which the log then names.
std::optional<std::string> Encode(const google::protobuf::Message& message);

/// Fills an empty message. After a failure it holds an unusable half.
bool DecodeInto(google::protobuf::Message& message, std::string_view body);

template <class M>
std::shared_ptr<const M> Decode(std::string_view body) {
  auto message = std::make_shared<M>();
  return DecodeInto(*message, body) ? message : nullptr;
}
