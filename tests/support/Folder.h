/*
 * Ties a unique directory to an object's lifetime; tests write files into it by relative name.
 */
#pragma once
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <stdexcept>
#include <string>

/// A new folder for a test, which is removed afterwards.
struct Folder {
  std::filesystem::path path;

  Folder() {
    // `mkdtemp` replaces the six X in place, so `path` can be set only afterwards.
    std::string name = (std::filesystem::temp_directory_path() / "feltmoor.XXXXXX").string();
    if (!mkdtemp(name.data())) throw std::runtime_error("can't create the folder " + name);
    path = name;
  }
  ~Folder() { std::filesystem::remove_all(path); }
  // A copy's destructor would delete the folder under the other object.
  Folder(const Folder&) = delete;
  Folder& operator=(const Folder&) = delete;

  void write(const std::string& name, std::string_view bytes) const {
    std::filesystem::create_directories((path / name).parent_path());
    std::ofstream(path / name, std::ios::binary) << bytes;
  }
};
