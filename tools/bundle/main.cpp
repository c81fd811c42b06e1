// bundle FOLDER OUT.zip: makes a package that the game downloads: the folder's files as one bundle (see
// engine/scene/Bundle.cpp), packed as LZMA-alone with the unpacked size in its head.
#include <lzma.h>

#include <filesystem>
#include <fstream>
#include <iostream>
#include <nlohmann/json.hpp>

#include "engine/io/Files.h"

namespace {

std::string bundled(const std::string& folder) {
  nlohmann::json index = nlohmann::json::object();
  std::string content;
  for (const auto& name : listFiles(folder, "")) {
    const auto bytes = readFile(folder + "/" + name);
    if (!bytes) throw std::runtime_error("cannot read " + name);
    index[name] = {content.size(), bytes->size()};
    content += *bytes;
  }
  if (index.empty()) throw std::runtime_error("no files in " + folder);
  const std::string head = index.dump();
  std::string length;
  for (int i = 0; i < 4; ++i) length += char(head.size() >> (8 * i));
  return "FMB1" + length + head + content;
}

std::string packed(const std::string& plain) {
  lzma_options_lzma options;
  lzma_lzma_preset(&options, LZMA_PRESET_DEFAULT);
  lzma_stream stream = LZMA_STREAM_INIT;
  if (lzma_alone_encoder(&stream, &options) != LZMA_OK) throw std::runtime_error("no memory");
  std::string bytes(plain.size() + plain.size() / 2 + 1024, '\0');
  stream.next_in = reinterpret_cast<const uint8_t*>(plain.data());
  stream.avail_in = plain.size();
  stream.next_out = reinterpret_cast<uint8_t*>(bytes.data());
  stream.avail_out = bytes.size();
  const auto result = lzma_code(&stream, LZMA_FINISH);
  bytes.resize(stream.total_out);
  lzma_end(&stream);
  if (result != LZMA_STREAM_END) throw std::runtime_error("cannot pack");
  for (size_t i = 0; i < 8; ++i) bytes[5 + i] = char(uint64_t(plain.size()) >> (8 * i));
  return bytes;
}

}  // namespace

int main(int count, char** words) try {
  if (count != 3) return std::cerr << "bundle FOLDER OUT.zip\n", 2;
  const auto package = packed(bundled(words[1]));
  if (!writeFile(std::filesystem::absolute(words[2]), package))
    throw std::runtime_error(std::string("cannot write ") + words[2]);
} catch (const std::exception& error) {
  std::cerr << "bundle: " << error.what() << "\n";
  return 1;
}
