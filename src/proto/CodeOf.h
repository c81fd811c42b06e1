#pragma once

template <class M>
struct MessageCode;  // undefined for messages without a code, or with several codes

/// The code with which the message is sent. It is in the comment above the message in its .proto file.
/// Include the header of that file: "proto/....h".
template <class M>
inline constexpr int CodeOf = MessageCode<M>::value;
