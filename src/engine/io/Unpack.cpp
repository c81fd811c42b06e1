#include "engine/io/Unpack.h"

#include <fcntl.h>
#include <lzma.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cstdio>
#include <memory>
#include <thread>
#include <utility>

#include "engine/base/Loop.h"
#include "engine/io/Files.h"

namespace {

constexpr uint64_t kMaxMemory = 128 << 20;  // bytes; enough for dictionaries of 64 MB

struct OpenFile {
  int handle = -1;
  ~OpenFile() { closeFile(); }
  bool closeFile() { return handle < 0 || close(std::exchange(handle, -1)) == 0; }
};

/// Returns "" or the error.
std::string unpack(int in, int out, int64_t sizeLimit) {
  // The header has 5 bytes of properties and 8 bytes with the unpacked size; -1: the content has an end mark.
  std::array<uint8_t, 64 << 10> packed, unpacked;
  ssize_t byteCount = read(in, packed.data(), packed.size());
  if (byteCount < 13) return "it is too short";
  int64_t size = 0;
  for (int i = 0; i < 8; ++i) size |= int64_t(uint64_t(packed[size_t(5 + i)]) << (8 * i));
  if (size < -1 || size > sizeLimit) return "its unpacked size is " + std::to_string(size);

  lzma_stream stream = LZMA_STREAM_INIT;
  if (lzma_alone_decoder(&stream, kMaxMemory) != LZMA_OK) return "no memory";
  const std::unique_ptr<lzma_stream, decltype(&lzma_end)> cleanup(&stream, lzma_end);
  stream.next_in = packed.data();
  stream.avail_in = size_t(byteCount);
  for (;;) {
    if (stream.avail_in == 0 && byteCount > 0) {
      byteCount = read(in, packed.data(), packed.size());
      if (byteCount < 0) return "it cannot be read";
      stream.next_in = packed.data();
      stream.avail_in = size_t(byteCount);
    }
    stream.next_out = unpacked.data();
    stream.avail_out = unpacked.size();
    const lzma_ret result = lzma_code(&stream, byteCount == 0 ? LZMA_FINISH : LZMA_RUN);
    if (int64_t(stream.total_out) > sizeLimit) return "it is larger than allowed";
    if (!writeAll(out, unpacked.data(), unpacked.size() - stream.avail_out))
      return "its content cannot be written";
    if (result == LZMA_STREAM_END) break;
    if (result == LZMA_MEMLIMIT_ERROR) return "its dictionary is too large";
    if (result == LZMA_BUF_ERROR ||
        (byteCount == 0 && result == LZMA_OK && stream.avail_out == unpacked.size()))
      return size >= 0 && int64_t(stream.total_out) == size ? "" : "it ends too early";
    if (result != LZMA_OK) return "it is damaged";
  }
  return size >= 0 && int64_t(stream.total_out) != size ? "it ends too early" : "";
}

}  // namespace

std::string unpackLzmaNow(const std::string& packed, const std::string& target, int64_t sizeLimit) {
  OpenFile in{open(packed.c_str(), O_RDONLY | O_CLOEXEC)};
  if (in.handle < 0) return "it cannot be read";
  if (const size_t folder = target.rfind('/');
      folder != target.npos && !makeFolders(target.substr(0, folder)))
    return "its folder cannot be created";
  std::string temporary = target + ".XXXXXX";
  OpenFile out{mkostemp(temporary.data(), O_CLOEXEC)};
  if (out.handle < 0) return "its content cannot be written";
  std::string error = unpack(in.handle, out.handle, sizeLimit);
  if (error.empty() && !hasFreeDiskSpace(temporary)) error = "the disk is nearly full";
  if (error.empty() &&
      (fsync(out.handle) != 0 || !out.closeFile() || std::rename(temporary.c_str(), target.c_str()) != 0))
    error = "its content cannot be written";
  if (!error.empty()) unlink(temporary.c_str());
  return error;
}

void unpackLzma(const Alive& owner, std::string packed, std::string target, int64_t sizeLimit,
                std::function<void(const std::string& error)> done) {
  std::thread([life = owner.life(), packed = std::move(packed), target = std::move(target), sizeLimit,
               done = std::move(done)]() mutable {
    auto error = unpackLzmaNow(packed, target, sizeLimit);
    // The callback is moved, so that the objects that it holds are destroyed on the main thread too.
    loop().post([life = std::move(life), done = std::move(done), error = std::move(error)] {
      if (*life) done(error);
    });
  }).detach();
}
