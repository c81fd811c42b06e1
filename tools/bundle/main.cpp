// bundle FOLDER OUT.zip: makes a package that the game downloads: the folder's files as one bundle (see
// engine/scene/Bundle.cpp), packed as LZMA-alone with the unpacked size in its head.
#include <filesystem>
#include <fstream>
#include <iostream>
#include <nlohmann/json.hpp>

#include "Packed.h"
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
}  // namespace

int main(int count, char** words) try {
  if (count != 3) return std::cerr << "bundle FOLDER OUT.zip\n", 2;
  const auto package = Packed(bundled(words[1]));
  if (!writeFile(std::filesystem::absolute(words[2]), package))
    throw std::runtime_error(std::string("cannot write ") + words[2]);
} catch (const std::exception& error) {
  std::cerr << "bundle: " << error.what() << "\n";
  return 1;
}
