#pragma once

template <class M>
struct MessageCode;  // this message has several codes, or is only a part of others

/// The code that the message travels with. It stands above the message, and comes with its "proto/....h".
template <class M>
inline constexpr int CodeOf = MessageCode<M>::value;
