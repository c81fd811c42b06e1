#include "engine/io/Files.h"

#include <fcntl.h>
#include <openssl/evp.h>
#include <pwd.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <memory>

#include "engine/base/Log.h"

namespace fs = std::filesystem;

namespace {

// Permissions
constexpr mode_t kOwnerOnlyFile = 0600, kOwnerOnlyFolder = 0700;

std::string& currentDataFolder() {
  static std::string folder;
  return folder;
}

std::string homeFolder() {
  if (const char* home = std::getenv("HOME"); home && *home) return home;
  const passwd* user = getpwuid(getuid());
  return user && user->pw_dir ? user->pw_dir : "/tmp";
}

std::string defaultDataFolder() {
  const char* base = std::getenv("XDG_DATA_HOME");
  return (base && *base == '/' ? std::string(base) : homeFolder() + "/.local/share") + "/feltmoor";
}

/// Opens and locks a new file, because another running copy of the game may use the same data folder. Returns
/// -1 when the file can't be written.
int openNewFile(const std::string& newFile) {
  for (;;) {
    const int out = open(newFile.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC | O_NOFOLLOW, kOwnerOnlyFile);
    if (out < 0) return -1;
    while (flock(out, LOCK_EX) < 0 && errno == EINTR) {
    }
    struct stat openFile {
    }, namedFile{};
    if (fstat(out, &openFile) == 0 && stat(newFile.c_str(), &namedFile) == 0 &&
        openFile.st_ino == namedFile.st_ino) {
      if (ftruncate(out, 0) == 0) return out;  // a game that was killed may have left a part of its file
      close(out);
      return -1;
    }
    close(out);  // another writer has renamed this file while we waited for the lock: open a new file
  }
}

/// When the game runs as root, gives a new file or folder to the owner of the folder around it, who must be
/// able to read it later.
void matchFolderOwner(const std::string& path) {
  struct stat folder {};
  if (geteuid() == 0 && stat(fs::path(path).parent_path().c_str(), &folder) == 0 &&
      lchown(path.c_str(), folder.st_uid, folder.st_gid) != 0)
    logLine(LogLevel::Warning, "Files", path + " belongs to root now");
}

/// See `writeFile` and `changeFile`.
template <class MakeContent>
bool replaceFile(const std::string& file, MakeContent makeContent, bool flush) {
  const auto parent = fs::path(file).parent_path().string();
  if (!parent.empty() && !makeFolders(parent)) return false;
  const std::string newFile = file + ".new";
  const int out = openNewFile(newFile);
  if (out < 0) return false;
  matchFolderOwner(newFile);
  const auto content = makeContent();
  const bool succeeded = content && writeAll(out, content->data(), content->size()) &&
                         (!flush || fsync(out) == 0) && std::rename(newFile.c_str(), file.c_str()) == 0;
  if (!succeeded) unlink(newFile.c_str());
  close(out);  // last, because this unlocks the file for the next writer
  return succeeded;
}

using Digest = std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)>;

Digest startMd5() {
  Digest digest(EVP_MD_CTX_new(), EVP_MD_CTX_free);
  EVP_DigestInit_ex(digest.get(), EVP_md5(), nullptr);
  return digest;
}

std::string hexOf(Digest digest) {
  unsigned char bytes[EVP_MAX_MD_SIZE];
  unsigned count = 0;
  EVP_DigestFinal_ex(digest.get(), bytes, &count);
  std::string hex;
  for (unsigned i = 0; i < count; ++i)
    for (const int digit : {bytes[i] >> 4, bytes[i] & 15}) hex += "0123456789abcdef"[digit];
  return hex;
}

}  // namespace

const std::string& dataFolder() {
  if (currentDataFolder().empty()) setDataFolder(defaultDataFolder());
  return currentDataFolder();
}

void setDataFolder(std::string folder) {
  // Set the folder before anything is logged, because the log file is in this folder.
  currentDataFolder() = std::move(folder);
  if (!makeFolders(currentDataFolder()))
    logLine(LogLevel::Error, "Files", "cannot create the folder " + currentDataFolder());
}

bool fileExists(const std::string& file) {
  struct stat info {};
  return stat(file.c_str(), &info) == 0 && S_ISREG(info.st_mode);
}

bool makeFolders(const std::string& folder) {
  struct stat info {};
  if (stat(folder.c_str(), &info) == 0) return S_ISDIR(info.st_mode);
  const auto parent = fs::path(folder).lexically_normal().parent_path().string();
  if (!parent.empty() && parent != folder && !makeFolders(parent)) return false;
  if (mkdir(folder.c_str(), kOwnerOnlyFolder) != 0) return errno == EEXIST;
  matchFolderOwner(folder);
  return true;
}

std::vector<std::string> listFiles(const std::string& folder, std::string_view ending) {
  std::vector<std::string> names;
  std::error_code error;
  for (fs::directory_iterator at(folder, error), end; !error && at != end; at.increment(error)) {
    std::string name = at->path().filename().string();
    std::error_code ignored;  // the file may have been deleted since
    if (name.ends_with(ending) && at->is_regular_file(ignored)) names.push_back(std::move(name));
  }
  std::sort(names.begin(), names.end());
  return names;
}

std::optional<std::string> readFile(const std::string& file) {
  constexpr uintmax_t kMaxBytes = 1 << 30;  // a larger file must be damaged
  if (!fileExists(file)) return std::nullopt;
  const std::unique_ptr<FILE, int (*)(FILE*)> in(std::fopen(file.c_str(), "rb"), std::fclose);
  if (!in) return std::nullopt;
  std::string bytes;
  std::error_code ignored;  // an unknown size is returned as the highest number: too large
  const auto size = fs::file_size(file, ignored);
  if (size > kMaxBytes) return std::nullopt;
  bytes.reserve(size);
  char buffer[64 << 10];
  while (const size_t count = std::fread(buffer, 1, sizeof buffer, in.get())) bytes.append(buffer, count);
  if (std::ferror(in.get())) return std::nullopt;
  return bytes;
}

std::optional<std::string> readTextFile(const std::string& file) {
  auto text = readFile(file);
  if (text && text->starts_with("\xEF\xBB\xBF")) text->erase(0, 3);
  return text;
}

bool writeFile(const std::string& file, std::string_view bytes, bool flush) {
  const auto content = [&] { return std::optional(bytes); };
  return replaceFile(file, content, flush);
}

bool changeFile(const std::string& file, const std::function<std::optional<std::string>()>& makeContent) {
  return replaceFile(file, makeContent, /*flush=*/true);
}

bool removeFile(const std::string& file) { return unlink(file.c_str()) == 0; }

bool writeAll(int fileDescriptor, const void* bytes, size_t size) {
  for (auto* from = static_cast<const char*>(bytes); size > 0;) {
    const ssize_t written = write(fileDescriptor, from, size);
    if (written < 0 && errno == EINTR) continue;
    if (written <= 0) return false;
    from += written;
    size -= size_t(written);
  }
  return true;
}

bool hasFreeDiskSpace(const std::string& file) {
  constexpr uintmax_t kBytesForPlayerData = 1 << 20;
  std::error_code ignored;  // an unknown space is returned as the highest number: enough
  return fs::space(file, ignored).available >= kBytesForPlayerData;
}

std::string md5OfFile(const std::string& file) {
  const std::unique_ptr<FILE, int (*)(FILE*)> in(fileExists(file) ? std::fopen(file.c_str(), "rb") : nullptr,
                                                 [](FILE* f) { return f ? std::fclose(f) : 0; });
  if (!in) return "";
  auto digest = startMd5();
  char buffer[64 << 10];
  while (const size_t count = std::fread(buffer, 1, sizeof buffer, in.get()))
    EVP_DigestUpdate(digest.get(), buffer, count);
  return std::ferror(in.get()) ? "" : hexOf(std::move(digest));
}

std::string md5Of(std::string_view bytes) {
  auto digest = startMd5();
  EVP_DigestUpdate(digest.get(), bytes.data(), bytes.size());
  return hexOf(std::move(digest));
}

bool isPlainFileName(std::string_view name) {
  constexpr size_t kMaxLength = 200;
  if (name.empty() || name.size() > kMaxLength || name == "." || name == "..") return false;
  return std::all_of(name.begin(), name.end(), [](char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_' ||
           c == '-' || c == '.';
  });
}
