#pragma once
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <string>

/// A new folder for a test, which is removed afterwards.
struct Folder {
  std::filesystem::path path = std::filesystem::temp_directory_path() /
                               ("feltmoor." + std::to_string(getpid()) + "." + std::to_string(count++));
  static inline int count = 0;

  Folder() { std::filesystem::create_directories(path); }
  ~Folder() { std::filesystem::remove_all(path); }
  Folder(const Folder&) = delete;
  Folder& operator=(const Folder&) = delete;

  void write(const std::string& name, std::string_view bytes) const {
    std::filesystem::create_directories((path / name).parent_path());
    std::ofstream(path / name, std::ios::binary) << bytes;
  }
};
