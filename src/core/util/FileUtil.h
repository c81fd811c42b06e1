#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Ref.h"

/// What was read, or that it could not be.
struct WWWFileInfo {
  std::string path;
  std::string content;
  bool errorOccurred = false;
};
using WWWReadFileCallback = std::function<void(const WWWFileInfo&)>;

/// Reads, lists and copies files for the game's own stores.
class FileUtil {
 public:
  /// Reads a file or an https address. The callback comes in a later step, also after an error.
  static void WWWReadFile(const Alive& owner, std::string path, WWWReadFileCallback callback);
  /// All files below a folder whose names end with "." and `fileType`: those of a folder before those of its
  /// sub-folders.
  static std::vector<std::string> GetFilePaths(const std::string& path, std::string_view fileType);
  /// Copies a whole tree over what is there. False when something failed, or when the target lies inside the
  /// source.
  static bool CopyDirectory(const std::string& sourceDirectory, const std::string& destDirectory);
};
