#pragma once
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "net/NetMessage.h"

/// Returns a request as it is sent: length, code, time (`transaction_id`) and body. The length doesn't count
/// its own 4 bytes. Numbers are big-endian.
std::string PackRequest(int32_t api, int64_t transaction_id, std::string_view body);

/// Splits the bytes from the server into messages. They have the same format as requests, but without the
/// time. The bytes may arrive in portions of any size.
class FrameReader {
 public:
  static constexpr size_t kMaxLength = 16 << 20;  ///< bytes

  /// Calls `onMessage` for each message that is complete. Returns false for a frame longer than kMaxLength,
  /// which can't be from our server.
  bool Read(std::string_view bytes, const std::function<void(NetMessage)>& onMessage);

 private:
  std::string pending_;  // the beginning of the next frame
};
