/*
 * Reads files and web addresses, and lists or copies folders. A read goes over HTTP or, for a
 * local path, through a routine on the loop; both end in the same callback with a flag for
 * failure. The folder functions finish their work before they return.
 */
#include "core/util/FileUtil.h"

#include <algorithm>
#include <filesystem>

#include "core/log/Debuger.h"
#include "engine/base/Loop.h"
#include "engine/io/Files.h"
#include "engine/io/Http.h"

namespace fs = std::filesystem;

namespace {
// Adds the files of this folder in the order in which the system lists them, then visits the
// subfolders in sorted order. A folder that can't be opened adds nothing.
void AddFilePaths(const fs::path& folder, const std::string& ending, std::vector<std::string>& files) {
  std::error_code error;
  std::vector<fs::path> folders;
  for (const fs::directory_entry& entry : fs::directory_iterator(folder, error)) {
    // Links to folders are not followed, so a link to a parent can't make the recursion endless.
    if (entry.is_directory(error) && !entry.is_symlink(error))
      folders.push_back(entry.path());
    else if (entry.path().string().ends_with(ending))
      files.push_back(entry.path().string());
  }
  std::sort(folders.begin(), folders.end());
  for (const fs::path& inner : folders) AddFilePaths(inner, ending, files);
}

// Compares whole path parts, so "/a/bc" is not inside "/a/b". A folder counts as inside itself.
bool IsInside(const fs::path& inner, const fs::path& outer) {
  const auto firstDifference = std::mismatch(outer.begin(), outer.end(), inner.begin(), inner.end());
  return firstDifference.first == outer.end();
}
}  // namespace

void FileUtil::WWWReadFile(const Alive& owner, std::string path, WWWReadFileCallback callback) {
  if (path.starts_with("http")) {
    HttpRequest request;
    request.url = path;
    httpSend(owner, std::move(request), [path, callback](HttpAnswer& answer) {
      if (answer.failed) Debuger::LogError("FileUtil", "{}: {}", path, answer.error);
      if (callback) callback({path, std::move(answer.bytes), answer.failed});
    });
    return;
  }
  // `start` calls the routine at once, but `callback` must be called in a later step.
  loop().start(owner, [path, callback, isFirstStep = true]() mutable {
    // The first call only asks for another one in the next step; the second reads the file.
    if (std::exchange(isFirstStep, false)) return Wait::nextStep();
    constexpr std::string_view kScheme = "file://";
    auto bytes = readFile(path.starts_with(kScheme) ? path.substr(kScheme.size()) : path);
    if (!bytes) Debuger::LogError("FileUtil", "{} cannot be read", path);
    if (callback) callback({path, bytes.value_or(""), !bytes});
    return Wait::done();
  });
}

std::vector<std::string> FileUtil::GetFilePaths(const std::string& path, std::string_view fileType) {
  std::vector<std::string> files;
  // The dot keeps "png" from matching a name like "x.apng".
  AddFilePaths(path, "." + std::string(fileType), files);
  return files;
}

bool FileUtil::CopyDirectory(const std::string& sourceDirectory, const std::string& destDirectory) {
  std::error_code error;
  // Links and ".." are resolved before the comparison, which would otherwise miss a target that is
  // inside by another route. The target needn't exist yet.
  const fs::path source = fs::weakly_canonical(sourceDirectory, error),
                 target = fs::weakly_canonical(destDirectory, error);
  if (IsInside(target, source)) {
    Debuger::LogError("FileUtil", "copy directory: {} is inside {}", destDirectory, sourceDirectory);
    return false;
  }
  // Creates missing parents too, which fs::copy doesn't do.
  fs::create_directories(target, error);
  fs::copy(source, target, fs::copy_options::recursive | fs::copy_options::overwrite_existing, error);
  if (error)
    Debuger::LogError("FileUtil", "copy directory: [{}] to:[{}] {}", sourceDirectory, destDirectory,
                      error.message());
  return !error;
}
