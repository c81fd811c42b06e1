#pragma once
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "net/NetMessage.h"

/// A request as it goes over the wire: length, code, time and body, numbers big-endian.
std::string PackRequest(int32_t api, int64_t transaction_id, std::string_view body);

/// Cuts what the server sends into messages, however it arrives.
class FrameReader {
 public:
  static constexpr size_t kMaxLength = 16 << 20;

  /// False when this cannot be our server: a frame larger than any message.
  bool Read(std::string_view bytes, const std::function<void(NetMessage)>& take);

 private:
  std::string pending_;
};
