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

std::string& folderInUse() {
  static std::string folder;
  return folder;
}

std::string homeFolder() {
  if (const char* home = std::getenv("HOME"); home && *home) return home;
  const passwd* user = getpwuid(getuid());
  return user && user->pw_dir ? user->pw_dir : "/tmp";
}

std::string usualDataFolder() {
  const char* base = std::getenv("XDG_DATA_HOME");
  return (base && *base == '/' ? std::string(base) : homeFolder() + "/.local/share") + "/feltmoor";
}

/// Opens and locks a new file, because another running copy of the game may use the same data folder. Returns
/// -1 when the file can't be written.
int openFresh(const std::string& fresh) {
  for (;;) {
    // Readable by the owner only
    const int out = open(fresh.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC | O_NOFOLLOW, 0600);
    if (out < 0) return -1;
    while (flock(out, LOCK_EX) < 0 && errno == EINTR) {
    }
    struct stat ours {
    }, there{};
    if (fstat(out, &ours) == 0 && stat(fresh.c_str(), &there) == 0 && ours.st_ino == there.st_ino) {
      if (ftruncate(out, 0) == 0) return out;  // a game that was killed may have left half a file
      close(out);
      return -1;
    }
    close(out);  // another writer has renamed this file while we waited for the lock: open a new file
  }
}

/// When the game runs as root, gives a new file or folder to the owner of the folder around it, who must be
/// able to read it later.
void matchFolderOwner(const std::string& made) {
  struct stat folder {};
  if (geteuid() == 0 && stat(fs::path(made).parent_path().c_str(), &folder) == 0 &&
      lchown(made.c_str(), folder.st_uid, folder.st_gid) != 0)
    logLine(LogLevel::Warning, "Files", made + " belongs to root now");
}

template <class Bytes>
bool replaceFile(const std::string& file, Bytes makeBytes, bool flush) {
  const auto parent = fs::path(file).parent_path().string();
  if (!parent.empty() && !makeFolders(parent)) return false;
  const std::string fresh = file + ".new";
  const int out = openFresh(fresh);
  if (out < 0) return false;
  matchFolderOwner(fresh);
  const auto bytes = makeBytes();
  const bool good = bytes && writeAll(out, bytes->data(), bytes->size()) && (!flush || fsync(out) == 0) &&
                    std::rename(fresh.c_str(), file.c_str()) == 0;
  if (!good) unlink(fresh.c_str());
  close(out);  // last, because this unlocks the file for the next writer
  return good;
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
  if (folderInUse().empty()) setDataFolder(usualDataFolder());
  return folderInUse();
}

void setDataFolder(std::string folder) {
  folderInUse() = std::move(folder);  // before anything is logged, because the log is in this folder too
  if (!makeFolders(folderInUse()))
    logLine(LogLevel::Error, "Files", "cannot make the folder " + folderInUse());
}

bool fileExists(const std::string& file) {
  struct stat about {};
  return stat(file.c_str(), &about) == 0 && S_ISREG(about.st_mode);
}

bool makeFolders(const std::string& folder) {
  struct stat about {};
  if (stat(folder.c_str(), &about) == 0) return S_ISDIR(about.st_mode);
  const auto parent = fs::path(folder).lexically_normal().parent_path().string();
  if (!parent.empty() && parent != folder && !makeFolders(parent)) return false;
  if (mkdir(folder.c_str(), 0700) != 0) return errno == EEXIST;
  matchFolderOwner(folder);
  return true;
}

std::vector<std::string> listFiles(const std::string& folder, std::string_view ending) {
  std::vector<std::string> names;
  std::error_code none;
  for (fs::directory_iterator at(folder, none), end; !none && at != end; at.increment(none)) {
    std::string name = at->path().filename().string();
    std::error_code gone;
    if (name.ends_with(ending) && at->is_regular_file(gone)) names.push_back(std::move(name));
  }
  std::sort(names.begin(), names.end());
  return names;
}

std::optional<std::string> readFile(const std::string& file) {
  constexpr uintmax_t kMost = 1 << 30;  // bytes; a file of the game that is larger must be damaged
  if (!fileExists(file)) return std::nullopt;
  const std::unique_ptr<FILE, int (*)(FILE*)> in(std::fopen(file.c_str(), "rb"), std::fclose);
  if (!in) return std::nullopt;
  std::string bytes;
  std::error_code unknown;
  const auto size = fs::file_size(file, unknown);
  if (size > kMost) return std::nullopt;
  bytes.reserve(size);
  char part[64 << 10];
  while (const size_t count = std::fread(part, 1, sizeof part, in.get())) bytes.append(part, count);
  if (std::ferror(in.get())) return std::nullopt;
  return bytes;
}

std::optional<std::string> readTextFile(const std::string& file) {
  auto text = readFile(file);
  if (text && text->starts_with("\xEF\xBB\xBF")) text->erase(0, 3);
  return text;
}

bool writeFile(const std::string& file, std::string_view bytes, bool flush) {
  return replaceFile(
      file, [&] { return std::optional(bytes); }, flush);
}

bool changeFile(const std::string& file, const std::function<std::optional<std::string>()>& change) {
  return replaceFile(file, change, true);
}

bool removeFile(const std::string& file) { return unlink(file.c_str()) == 0; }

bool writeAll(int file, const void* bytes, size_t size) {
  for (auto* from = static_cast<const char*>(bytes); size > 0;) {
    const ssize_t written = write(file, from, size);
    if (written < 0 && errno == EINTR) continue;
    if (written <= 0) return false;
    from += written;
    size -= size_t(written);
  }
  return true;
}

bool hasFreeDiskSpace(const std::string& file) {
  constexpr uintmax_t kForRecords = 1 << 20;
  std::error_code unknown;  // when the space is unknown, `available` is the highest number
  return fs::space(file, unknown).available >= kForRecords;
}

std::string md5OfFile(const std::string& file) {
  const std::unique_ptr<FILE, int (*)(FILE*)> in(fileExists(file) ? std::fopen(file.c_str(), "rb") : nullptr,
                                                 [](FILE* f) { return f ? std::fclose(f) : 0; });
  if (!in) return "";
  auto digest = startMd5();
  char part[64 << 10];
  while (const size_t count = std::fread(part, 1, sizeof part, in.get()))
    EVP_DigestUpdate(digest.get(), part, count);
  return std::ferror(in.get()) ? "" : hexOf(std::move(digest));
}

std::string md5Of(std::string_view bytes) {
  auto digest = startMd5();
  EVP_DigestUpdate(digest.get(), bytes.data(), bytes.size());
  return hexOf(std::move(digest));
}

bool isPlainFileName(std::string_view name) {
  if (name.empty() || name.size() > 200 || name == "." || name == "..") return false;
  return std::all_of(name.begin(), name.end(), [](char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_' ||
           c == '-' || c == '.';
  });
}
