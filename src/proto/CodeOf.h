#pragma once

template <class M>
struct MessageCode;  // undefined for messages without a code, or with several codes

/// The code of a message, from the comment above the message in its .proto file. To use it, include the
/// header that is generated from the .proto file: "proto/friends.h" for friends.proto.
template <class M>
inline constexpr int CodeOf = MessageCode<M>::value;
