#pragma once
#include <lzma.h>

#include <stdexcept>
#include <string>

/// Compresses the data in the format of packages: LZMA-alone with the uncompressed size in the header.
inline std::string Packed(const std::string& plain) {
  lzma_options_lzma options;
  lzma_lzma_preset(&options, LZMA_PRESET_DEFAULT);
  lzma_stream stream = LZMA_STREAM_INIT;
  if (lzma_alone_encoder(&stream, &options) != LZMA_OK) throw std::runtime_error("no memory");
  std::string packed(plain.size() + plain.size() / 2 + 1024, '\0');
  stream.next_in = reinterpret_cast<const uint8_t*>(plain.data());
  stream.avail_in = plain.size();
  stream.next_out = reinterpret_cast<uint8_t*>(packed.data());
  stream.avail_out = packed.size();
  const auto result = lzma_code(&stream, LZMA_FINISH);
  packed.resize(stream.total_out);
  lzma_end(&stream);
  if (result != LZMA_STREAM_END) throw std::runtime_error("the data can't be compressed");
  // The encoder leaves the size unknown.
  for (size_t i = 0; i < 8; ++i) packed[5 + i] = char(uint64_t(plain.size()) >> (8 * i));
  return packed;
}
