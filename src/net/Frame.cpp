/*
 * Converts between byte strings and messages. PackRequest keeps no state, while FrameReader
 * gathers portions in pending_, cuts complete frames off the front and keeps the rest for the next
 * Read. So portions must be passed in order of arrival.
 */
#include "net/Frame.h"

namespace {

constexpr int kCodeLimit = 100000;                               // valid codes are lower
constexpr size_t kLengthSize = 4, kCodeSize = 4, kTimeSize = 8;  // bytes

/// Appends a big-endian number with `size` bytes.
void AppendNumber(std::string& bytes, uint64_t number, size_t size) {
  for (int shift = 8 * (int(size) - 1); shift >= 0; shift -= 8) bytes += char(number >> shift);
}

int32_t ReadInt32(std::string_view bytes) {
  uint32_t number = 0;
  // Without the cast, a byte from 0x80 up could be negative and set all higher bits.
  for (const char byte : bytes.substr(0, 4)) number = number << 8 | uint8_t(byte);
  return int32_t(number);
}

}  // namespace

std::string PackRequest(int32_t api, int64_t transaction_id, std::string_view body) {
  // A body of 10 bytes gives the length 22 and a frame of 26 bytes.
  const size_t length = kCodeSize + kTimeSize + body.size();
  std::string frame;
  frame.reserve(kLengthSize + length);
  AppendNumber(frame, length, kLengthSize);
  AppendNumber(frame, uint32_t(api), kCodeSize);
  AppendNumber(frame, uint64_t(transaction_id), kTimeSize);
  return frame += body;
}

bool FrameReader::Read(std::string_view bytes, const std::function<void(NetMessage)>& onMessage) {
  pending_ += bytes;
  // A view into pending_, so `onMessage` must not call Read on the same reader.
  std::string_view unread = pending_;
  while (unread.size() >= kLengthSize) {
    const int32_t length = ReadInt32(unread);
    if (length > int32_t(kMaxLength)) return false;
    // Negative lengths end up here, too.
    if (length < int32_t(kCodeSize)) {  // too short to contain a code: skip only this number
      unread.remove_prefix(kLengthSize);
      continue;
    }
    if (unread.size() < kLengthSize + size_t(length)) break;  // the rest hasn't arrived yet
    const int32_t api = ReadInt32(unread.substr(kLengthSize));
    if (api >= 0 && api < kCodeLimit) {
      NetMessage message;
      message.api = api;
      message.content = unread.substr(kLengthSize + kCodeSize, size_t(length) - kCodeSize);
      onMessage(std::move(message));
    }
    unread.remove_prefix(kLengthSize + size_t(length));
  }
  // `unread` is the tail of pending_, so the difference in size is what has been consumed.
  pending_.erase(0, pending_.size() - unread.size());
  return true;
}
