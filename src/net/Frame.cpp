#include "net/Frame.h"

namespace {

constexpr int kCodeLimit = 100000;  // valid codes are lower

/// Appends a big-endian number with `size` bytes.
void AppendNumber(std::string& bytes, uint64_t number, int size) {
  for (int shift = 8 * (size - 1); shift >= 0; shift -= 8) bytes += char(number >> shift);
}

int32_t ReadInt32(std::string_view bytes) {
  uint32_t number = 0;
  for (const char byte : bytes.substr(0, 4)) number = number << 8 | uint8_t(byte);
  return int32_t(number);
}

}  // namespace

std::string PackRequest(int32_t api, int64_t transaction_id, std::string_view body) {
  std::string frame;
  frame.reserve(16 + body.size());
  AppendNumber(frame, 12 + body.size(), 4);
  AppendNumber(frame, uint32_t(api), 4);
  AppendNumber(frame, uint64_t(transaction_id), 8);
  return frame += body;
}

bool FrameReader::Read(std::string_view bytes, const std::function<void(NetMessage)>& onMessage) {
  pending_ += bytes;
  std::string_view unread = pending_;
  while (unread.size() >= 4) {
    const int32_t length = ReadInt32(unread);
    if (length > int32_t(kMaxLength)) return false;
    if (length < 4) {  // too short to contain a code: read the next length
      unread.remove_prefix(4);
      continue;
    }
    if (unread.size() < 4 + size_t(length)) break;
    const int32_t api = ReadInt32(unread.substr(4));
    if (api >= 0 && api < kCodeLimit) {
      NetMessage message;
      message.api = api;
      message.content = unread.substr(8, size_t(length) - 4);
      onMessage(std::move(message));
    }
    unread.remove_prefix(4 + size_t(length));
  }
  pending_.erase(0, pending_.size() - unread.size());
  return true;
}
