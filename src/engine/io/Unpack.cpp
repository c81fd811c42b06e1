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

constexpr uint64_t kMemory = 128 << 20;  // bytes; enough for dictionaries of 64 MB

struct File {
  int handle = -1;
  ~File() { shut(); }
  bool shut() { return handle < 0 || close(std::exchange(handle, -1)) == 0; }
};

/// Returns "" or the error.
std::string unpack(int in, int out, int64_t sizeLimit) {
  // The header has 5 bytes of properties and 8 bytes with the unpacked size; -1: the content has an end mark.
  std::array<uint8_t, 64 << 10> packed, plain;
  ssize_t got = read(in, packed.data(), packed.size());
  if (got < 13) return "no package";
  int64_t size = 0;
  for (int i = 0; i < 8; ++i) size |= int64_t(uint64_t(packed[size_t(5 + i)]) << (8 * i));
  if (size < -1 || size > sizeLimit) return "its unpacked size is " + std::to_string(size);

  lzma_stream stream = LZMA_STREAM_INIT;
  if (lzma_alone_decoder(&stream, kMemory) != LZMA_OK) return "no memory";
  const std::unique_ptr<lzma_stream, decltype(&lzma_end)> end(&stream, lzma_end);
  stream.next_in = packed.data();
  stream.avail_in = size_t(got);
  for (;;) {
    if (stream.avail_in == 0 && got > 0) {
      got = read(in, packed.data(), packed.size());
      if (got < 0) return "it cannot be read";
      stream.next_in = packed.data();
      stream.avail_in = size_t(got);
    }
    stream.next_out = plain.data();
    stream.avail_out = plain.size();
    const lzma_ret result = lzma_code(&stream, got == 0 ? LZMA_FINISH : LZMA_RUN);
    if (int64_t(stream.total_out) > sizeLimit) return "it is larger than allowed";
    if (!writeAll(out, plain.data(), plain.size() - stream.avail_out)) return "its content cannot be written";
    if (result == LZMA_STREAM_END) break;
    if (result == LZMA_MEMLIMIT_ERROR) return "its dictionary is too large";
    if (result == LZMA_BUF_ERROR || (got == 0 && result == LZMA_OK && stream.avail_out == plain.size()))
      return size >= 0 && int64_t(stream.total_out) == size ? "" : "it ends too early";
    if (result != LZMA_OK) return "it is damaged";
  }
  return size >= 0 && int64_t(stream.total_out) != size ? "it ends too early" : "";
}

}  // namespace

std::string unpackLzmaNow(const std::string& packed, const std::string& target, int64_t sizeLimit) {
  File in{open(packed.c_str(), O_RDONLY | O_CLOEXEC)};
  if (in.handle < 0) return "it cannot be read";
  if (const size_t folder = target.rfind('/');
      folder != target.npos && !makeFolders(target.substr(0, folder)))
    return "its folder cannot be made";
  std::string fresh = target + ".XXXXXX";
  File out{mkostemp(fresh.data(), O_CLOEXEC)};
  if (out.handle < 0) return "its content cannot be written";
  std::string error = unpack(in.handle, out.handle, sizeLimit);
  if (error.empty() && !hasFreeDiskSpace(fresh)) error = "the disk is nearly full";
  if (error.empty() &&
      (fsync(out.handle) != 0 || !out.shut() || std::rename(fresh.c_str(), target.c_str()) != 0))
    error = "its content cannot be written";
  if (!error.empty()) unlink(fresh.c_str());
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
