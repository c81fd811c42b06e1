// bundle FOLDER OUT.zip: makes a package for the game's downloads. It contains the files of the folder as a
// bundle (see engine/scene/Bundle.cpp), compressed as LZMA-alone with the uncompressed size in the header.
#include <filesystem>
#include <fstream>
#include <iostream>
#include <iterator>
#include <map>
#include <nlohmann/json.hpp>

#include "Packed.h"

namespace {
namespace fs = std::filesystem;

std::string makeBundle(const fs::path& folder) {
  std::map<std::string, fs::path> files;  // sorted by name
  for (const auto& file : fs::directory_iterator(folder))
    if (file.is_regular_file()) files.emplace(file.path().filename(), file.path());
  nlohmann::json index = nlohmann::json::object();
  std::string content;
  for (const auto& [name, file] : files) {
    std::ifstream in(file, std::ios::binary);
    if (!in) throw std::runtime_error("cannot read " + name);
    const size_t start = content.size();
    content.append(std::istreambuf_iterator<char>(in), {});
    index[name] = {start, content.size() - start};
  }
  if (index.empty()) throw std::runtime_error("no files in " + folder.string());
  const std::string head = index.dump();
  std::string length;
  for (int i = 0; i < 4; ++i) length += char(head.size() >> (8 * i));
  return "FMB1" + length + head + content;
}
}  // namespace

int main(int count, char** arguments) try {
  if (count != 3) return std::cerr << "bundle FOLDER OUT.zip\n", 2;
  const auto package = Packed(makeBundle(arguments[1]));
  std::ofstream out(arguments[2], std::ios::binary);
  if (!out.write(package.data(), std::streamsize(package.size())).flush())
    throw std::runtime_error(std::string("cannot write ") + arguments[2]);
} catch (const std::exception& error) {
  std::cerr << "bundle: " << error.what() << "\n";
  return 1;
}
