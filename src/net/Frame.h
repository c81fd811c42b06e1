#pragma once
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "net/NetMessage.h"

/// Returns a request as it is sent: length, code, time and body; numbers are big-endian.
std::string PackRequest(int32_t api, int64_t transaction_id, std::string_view body);

/// Splits the bytes from the server into messages, in whatever portions they arrive.
class FrameReader {
 public:
  static constexpr size_t kMaxLength = 16 << 20;

  /// Returns false for a frame longer than kMaxLength: the other end can't be our server.
  bool Read(std::string_view bytes, const std::function<void(NetMessage)>& take);

 private:
  std::string pending_;
};
