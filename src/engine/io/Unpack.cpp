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

/// Unpacks the open file `in` into the open file `out`. Returns "" or the error.
std::string unpack(int in, int out, int64_t sizeLimit) {
  // The header has 5 bytes of properties and 8 bytes with the unpacked size. The size -1 means that the
  // content ends with an end mark.
  constexpr size_t kSizeOffset = 5, kSizeBytes = 8;
  std::array<uint8_t, 64 << 10> packed, unpacked;
  ssize_t byteCount = read(in, packed.data(), packed.size());
  if (byteCount < ssize_t(kSizeOffset + kSizeBytes)) return "it is too short";
  int64_t size = 0;
  for (size_t i = 0; i < kSizeBytes; ++i) size |= int64_t(uint64_t(packed[kSizeOffset + i]) << (8 * i));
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
    // The file has ended, but the decoder expects more. That is no error when the content is complete.
    if (result == LZMA_BUF_ERROR ||
        (byteCount == 0 && result == LZMA_OK && stream.avail_out == unpacked.size()))
      return size >= 0 && int64_t(stream.total_out) == size ? "" : "it ends too early";
    if (result != LZMA_OK) return "it is damaged";
  }
  return size >= 0 && int64_t(stream.total_out) != size ? "it ends too early" : "";
}

}  // namespace

std::string unpackLzmaNow(const std::string& packedFile, const std::string& targetFile, int64_t sizeLimit) {
  OpenFile in{open(packedFile.c_str(), O_RDONLY | O_CLOEXEC)};
  if (in.handle < 0) return "it cannot be read";
  if (const size_t lastSlash = targetFile.rfind('/');
      lastSlash != targetFile.npos && !makeFolders(targetFile.substr(0, lastSlash)))
    return "its folder cannot be created";
  std::string temporary = targetFile + ".XXXXXX";
  OpenFile out{mkostemp(temporary.data(), O_CLOEXEC)};
  if (out.handle < 0) return "its content cannot be written";
  std::string error = unpack(in.handle, out.handle, sizeLimit);
  if (error.empty() && !hasFreeDiskSpace(temporary)) error = "the disk is nearly full";
  if (error.empty() &&
      (fsync(out.handle) != 0 || !out.closeFile() || std::rename(temporary.c_str(), targetFile.c_str()) != 0))
    error = "its content cannot be written";
  if (!error.empty()) unlink(temporary.c_str());
  return error;
}

void unpackLzma(const Alive& owner, std::string packedFile, std::string targetFile, int64_t sizeLimit,
                std::function<void(const std::string& error)> done) {
  std::thread([life = owner.aliveFlag(), packedFile = std::move(packedFile),
               targetFile = std::move(targetFile), sizeLimit, done = std::move(done)]() mutable {
    auto error = unpackLzmaNow(packedFile, targetFile, sizeLimit);
    // The callback is moved, so that the objects that it holds are destroyed on the main thread too.
    loop().post([life = std::move(life), done = std::move(done), error = std::move(error)] {
      if (*life) done(error);
    });
  }).detach();
}
