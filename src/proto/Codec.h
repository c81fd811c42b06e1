#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace google::protobuf {
class Message;
}

/// A message from outside: whole and sound, or nothing. Numbers that stand for a ball, pocket, player or room
/// are in range, others of a size one can reckon with; texts are UTF-8 and of sane length; unknown fields are
/// gone. Says in the log what was wrong, never what was in it.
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
