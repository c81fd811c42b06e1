#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Ref.h"

/// The result of reading a file.
struct WWWFileInfo {
  std::string path;
  std::string content;
  bool errorOccurred = false;
};
using WWWReadFileCallback = std::function<void(const WWWFileInfo&)>;

/// Reads, lists and copies files.
class FileUtil {
 public:
  /// Reads a file or a web address. `path` may start with "file://" or "https://". Calls the callback in a
  /// later step, also after an error.
  static void WWWReadFile(const Alive& owner, std::string path, WWWReadFileCallback callback);
  /// Returns all files in a folder and its subfolders whose names end with "." and `fileType`. The files of a
  /// folder come before those of its subfolders.
  static std::vector<std::string> GetFilePaths(const std::string& path, std::string_view fileType);
  /// Copies a folder and everything in it, and overwrites existing files. Returns false if something failed,
  /// or if the target is inside the source.
  static bool CopyDirectory(const std::string& sourceDirectory, const std::string& destDirectory);
};
