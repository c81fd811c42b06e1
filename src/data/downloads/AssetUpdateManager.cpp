/*
 * Downloads configuration tables, packages and avatars. DownloadFiles registers one waiter per
 * file under its local path; the first waiter of a path starts the fetch, and later ones share its
 * result. A table is loaded again after its download, while a package is unpacked. Both routes end
 * in FinishPending, which reports to the waiters, and OnFileDone counts these reports until the
 * batch is complete. Avatars bypass this queue and replace one another.
 */
#include "data/downloads/AssetUpdateManager.h"

#include <strings.h>

#include <algorithm>
#include <filesystem>
#include <span>

#include "core/log/Debuger.h"
#include "data/GameData.h"
#include "data/downloads/BuiltInCopies.h"
#include "data/downloads/ResourcesCtr.h"
#include "engine/draw/Texture.h"
#include "engine/io/Http.h"
#include "engine/io/Unpack.h"

namespace fs = std::filesystem;

namespace {

constexpr auto kTag = "AssetUpdateManager";
constexpr int64_t kMaxBundleBytes = 512 << 20;
constexpr size_t kMaxAvatarBytes = 4 << 20;
constexpr int kMaxAvatarSide = 1024;  // pixels

}  // namespace

/// Files requested together. `onDone` runs when the last file has arrived or failed.
struct AssetUpdateManager::Batch {
  DoneCallback onDone;
  size_t pendingCount = 0;
  std::vector<Failure> failures;
};

// The instance is never deleted, so its destructor doesn't run at exit.
AssetUpdateManager& AssetUpdateManager::Instance() {
  static auto& instance = *new AssetUpdateManager;
  return instance;
}

// Hashes the folder's tables once and then returns the kept list, which
// UpdateLocalConfigFileInfoList changes after each download.
const std::vector<ConfigFileInfo>& AssetUpdateManager::LocalConfigFileInfoList() {
  if (!std::exchange(isFileListRead_, true)) {
    const std::string folder = ConfigFileInfo::Folder();
    localConfigFileInfoList_.clear();
    for (const auto& name : listFiles(folder, ".txt"))
      localConfigFileInfoList_.push_back({{name, md5OfFile(folder + name), ""}});
  }
  return localConfigFileInfoList_;
}

void AssetUpdateManager::UpdateLocalConfigFileInfoList(const ConfigFileInfo& file) {
  LocalConfigFileInfoList();
  ConfigFileInfo entry = file;
  // Entries carry the extension, as in the names from listFiles: "Shop" becomes "Shop.txt" and
  // replaces the entry of that name.
  entry.Name += ".txt";
  const auto existing = std::find_if(localConfigFileInfoList_.begin(), localConfigFileInfoList_.end(),
                                     [&entry](const auto& other) { return other.Name == entry.Name; });
  if (existing != localConfigFileInfoList_.end())
    *existing = entry;
  else
    localConfigFileInfoList_.push_back(entry);
}

template <class File>
void AssetUpdateManager::DownloadFiles(std::vector<File> files, DoneCallback onDone) {
  if (files.empty()) return onDone({});
  // The count is complete before the first waiter is added, so a file that finishes at once can't
  // end the batch early. The waiters keep the batch alive.
  const auto batch = std::make_shared<Batch>(Batch{std::move(onDone), files.size(), {}});
  for (const File& file : files)
    AddWaiter(file.LocalPath(),
              {file.MD5, [=, this] { Fetch(file); },
               [=, this](const std::string& error) { OnFileDone(*batch, file.Name, error); }});
}
// The template is defined in this source, so other sources can link only to the file types
// instantiated here.
template void AssetUpdateManager::DownloadFiles(std::vector<ConfigFileInfo>, DoneCallback);
template void AssetUpdateManager::DownloadFiles(std::vector<CompressedAssetFileInfo>, DoneCallback);

void AssetUpdateManager::Fetch(const ConfigFileInfo& file) {
  StartDownload(file, file.LocalPath(), [=, this] {
    builtInCopies().OnDownloaded(file.MD5);
    // FinishPending comes last, so the reload has already run when a batch's `onDone` is called.
    GameData::Instance().ReloadData(file.Name);
    UpdateLocalConfigFileInfoList(file);
    FinishPending(file.LocalPath(), "");
  });
}

void AssetUpdateManager::Fetch(const CompressedAssetFileInfo& file) {
  const std::string path = file.LocalPath();
  // A file with an unsafe name is never unpacked: `Download` refuses it.
  if (isPlainFileName(file.Name) && strcasecmp(md5OfFile(path).c_str(), file.MD5.c_str()) == 0)
    Unpack(file);  // the package is complete, but a crash or a full disk has prevented the unpacking
  else
    StartDownload(file, path, [=, this] { Unpack(file); });
}

void AssetUpdateManager::AddWaiter(const std::string& path, PendingFile::Waiter waiter) {
  auto& waiters = pendingFiles_[path].waiters;
  waiters.push_back(std::move(waiter));
  if (waiters.size() == 1) waiters.front().start();
}

// Needs an entry for `path` with at least one waiter. The entry leaves the map before the
// callbacks run, so a callback can request the same path again and gets a new entry.
void AssetUpdateManager::FinishPending(const std::string& path, const std::string& error) {
  const auto finished = std::make_shared<PendingFile>(std::move(pendingFiles_.extract(path).mapped()));
  // Destroy the download later, because it may have called this function.
  loop().atStepEnd(*this, [finished] { finished->download.reset(); });
  const std::string version = finished->waiters.front().MD5;
  for (const auto& waiter : finished->waiters) {
    // The result holds only for the version that was fetched. With waiters for versions A, B, A,
    // B, both A's are answered; the first B starts a new fetch and the second B joins it.
    if (strcasecmp(waiter.MD5.c_str(), version.c_str()) == 0)
      waiter.onDone(error);
    else
      AddWaiter(path, waiter);
  }
}

void AssetUpdateManager::StartDownload(const AssetFileInfo& file, const std::string& path,
                                       std::function<void()> install) {
  // AddWaiter must have created the entry: here `[path]` would add one without waiters, and
  // FinishPending reads the first waiter.
  pendingFiles_[path].download = std::make_unique<Download>(file, path, [=, this](const std::string& error) {
    error.empty() ? install() : FinishPending(path, error);
  });
}

bool AssetUpdateManager::IsPresent(const CompressedAssetFileInfo& file) {
  // If the bundle is older than its package, the new package was never unpacked. Each call of last_write_time
  // sets `missing` again, so it is checked twice.
  std::error_code missing;
  const auto unpacked = fs::last_write_time(file.DecompressPath(), missing);
  // The dates are compared first, because the digest requires reading the whole package. Equal
  // dates count as unpacked.
  return !missing && unpacked >= fs::last_write_time(file.LocalPath(), missing) && !missing &&
         strcasecmp(md5OfFile(file.LocalPath()).c_str(), file.MD5.c_str()) == 0;
}

void AssetUpdateManager::Unpack(const CompressedAssetFileInfo& file) {
  unpackLzma(*this, file.LocalPath(), file.DecompressPath(), kMaxBundleBytes,
             [=, this](const std::string& error) {
               // ResourcesCtr learns of the new bundle before the waiters are told that it is
               // ready.
               if (error.empty()) ResourcesCtr::Instance().OnFileDownloaded(file);
               FinishPending(file.LocalPath(), error.empty() ? "" : "cannot unpack it: " + error);
             });
}

void AssetUpdateManager::OnFileDone(Batch& batch, const std::string& name, const std::string& error) {
  if (!error.empty()) {
    Debuger::LogWarning(kTag, "Download file failed: {}: {}", name, error);
    batch.failures.push_back({name, error});
  }
  // With two files of which one fails, the count goes 2, 1, 0, and `onDone` then gets one failure.
  // The exchange empties the stored callback before it runs, which also releases what it captured.
  if (--batch.pendingCount == 0) std::exchange(batch.onDone, {})(batch.failures);
}

void AssetUpdateManager::DownloadAvatar(const std::string& uid, const std::string& url,
                                        std::function<void(const std::string&, const Pixels&)> callback) {
  // Only one avatar loads at a time: a new request ends the previous one. `callback` runs only on
  // success; failures are just logged.
  StopDownloadAvatar();
  avatarDownload_ = httpSend(
      *this, {.url = url, .sizeLimit = kMaxAvatarBytes, .allowPlainHttp = true}, [=](HttpAnswer& answer) {
        if (answer.failed)
          return Debuger::LogWarning(kTag, "DownloadAvatar Failed, Uid: {}, {}, {}", uid, answer.error, url);
        const auto* bytes = reinterpret_cast<const uint8_t*>(answer.bytes.data());
        const auto pixels = decodeImage({bytes, answer.bytes.size()}, kMaxAvatarSide);
        if (!pixels)
          return Debuger::LogWarning(kTag, "DownloadAvatar Failed, Uid: {}, not an image, {}", uid, url);
        callback(uid, *pixels);
      });
}
