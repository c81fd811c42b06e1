#pragma once
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "data/downloads/AssetFileInfo.h"
#include "data/downloads/Download.h"
#include "engine/base/Loop.h"
#include "engine/base/Ref.h"

struct Pixels;

/// Downloads tables, packages and the images of players, and keeps them up to date.
class AssetUpdateManager : public Alive {
 public:
  static AssetUpdateManager& Instance();

  /// A file that could not be downloaded, and why.
  struct Failure {
    std::string Name, Reason;
  };
  using DoneCallback = std::function<void(const std::vector<Failure>&)>;

  /// The tables in the data folder, for the server to compare. `Name` ends in ".txt" here.
  const std::vector<ConfigFileInfo>& LocalConfigFileInfoList();

  /// Downloads tables (ConfigFileInfo) and loads them, or downloads packages and unpacks them. `over` runs
  /// once, when every file has arrived or failed; its list of failures is empty if all is well. A file that
  /// is already being downloaded is not requested again. A package that only needs unpacking is not
  /// downloaded again.
  template <class File>
  void DownloadFiles(std::vector<File> files, DoneCallback over);
  void DownloadFile(CompressedAssetFileInfo file, DoneCallback over) {
    DownloadFiles(std::vector{std::move(file)}, std::move(over));
  }

  /// Whether this version of the package is downloaded and unpacked.
  static bool IsPresent(const CompressedAssetFileInfo& file);

  /// Downloads a player's image from another server, one at a time. If it fails, `callback` doesn't run.
  void DownloadAvatar(const std::string& uid, const std::string& url,
                      std::function<void(const std::string& uid, const Pixels& picture)> callback);
  void StopDownloadAvatar() { avatar_.stop(); }

  /// Makes LocalConfigFileInfoList read the folder again; for tests.
  void Forget() { listed_ = false; }

 private:
  struct Batch;
  /// A file that is being downloaded, and the callers that wait for it. The first caller's version is
  /// downloaded; a caller that needs another version starts when it has arrived.
  struct PendingFile {
    struct Waiter {
      std::string MD5;
      std::function<void()> begin;
      std::function<void(const std::string& error)> over;
    };
    std::unique_ptr<Download> download;
    std::vector<Waiter> waiters;
  };

  void UpdateLocalConfigFileInfoList(const ConfigFileInfo& file);
  void Fetch(const ConfigFileInfo& file);
  void Fetch(const CompressedAssetFileInfo& file);
  void Await(const std::string& path, PendingFile::Waiter asker);
  void FinishPending(const std::string& path, const std::string& error);
  void Transfer(const AssetFileInfo& file, const std::string& path, std::function<void()> install);
  void Unpack(const CompressedAssetFileInfo& file);
  void OnFileDone(Batch& batch, const std::string& name, const std::string& error);

  std::map<std::string, PendingFile> pendingFiles_;  ///< by local path
  std::vector<ConfigFileInfo> localConfigFileInfoList_;
  bool listed_ = false;
  Handle avatar_;
};
