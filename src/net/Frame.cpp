#include "net/Frame.h"

namespace {

constexpr int kCodes = 100000;  // valid codes are lower

void Put(std::string& bytes, uint64_t number, int size) {
  for (int shift = 8 * (size - 1); shift >= 0; shift -= 8) bytes += char(number >> shift);
}

int32_t Number(std::string_view bytes) {
  uint32_t number = 0;
  for (const char byte : bytes.substr(0, 4)) number = number << 8 | uint8_t(byte);
  return int32_t(number);
}

}  // namespace

std::string PackRequest(int32_t api, int64_t transaction_id, std::string_view body) {
  std::string frame;
  frame.reserve(16 + body.size());
  Put(frame, 12 + body.size(), 4);
  Put(frame, uint32_t(api), 4);
  Put(frame, uint64_t(transaction_id), 8);
  return frame += body;
}

bool FrameReader::Read(std::string_view bytes, const std::function<void(NetMessage)>& take) {
  pending_ += bytes;
  std::string_view rest = pending_;
  while (rest.size() >= 4) {
    const int32_t length = Number(rest);
    if (length > int32_t(kMaxLength)) return false;
    if (length < 4) {  // too short for a code: skip it
      rest.remove_prefix(4);
      continue;
    }
    if (rest.size() < 4 + size_t(length)) break;
    const int32_t api = Number(rest.substr(4));
    if (api >= 0 && api < kCodes) {
      NetMessage message;
      message.api = api;
      message.content = rest.substr(8, size_t(length) - 4);
      take(std::move(message));
    }
    rest.remove_prefix(4 + size_t(length));
  }
  pending_.erase(0, pending_.size() - rest.size());
  return true;
}
