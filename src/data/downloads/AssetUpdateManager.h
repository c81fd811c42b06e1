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

  /// Downloads tables (ConfigFileInfo) and loads them, or downloads packages and unpacks them. `onDone` runs
  /// once, when each file has arrived or failed, and gets the list of failures. A file that is already being
  /// downloaded is not requested again. A package that was downloaded but not unpacked is only unpacked.
  template <class File>
  void DownloadFiles(std::vector<File> files, DoneCallback onDone);
  void DownloadFile(CompressedAssetFileInfo file, DoneCallback onDone) {
    DownloadFiles(std::vector{std::move(file)}, std::move(onDone));
  }

  /// Returns whether this version of the package is downloaded and unpacked.
  static bool IsPresent(const CompressedAssetFileInfo& file);

  /// Downloads a player's avatar image from `url`. Stops the previous avatar download. If the download fails,
  /// `callback` doesn't run.
  void DownloadAvatar(const std::string& uid, const std::string& url,
                      std::function<void(const std::string& uid, const Pixels& avatar)> callback);
  void StopDownloadAvatar() { avatarDownload_.stop(); }

  /// Makes LocalConfigFileInfoList read the folder again; for tests.
  void DiscardFileList() { isFileListRead_ = false; }

 private:
  struct Batch;
  /// A file that is being downloaded, and the requests that wait for it. The version of the first request is
  /// downloaded. Requests for another version start afterwards.
  struct PendingFile {
    struct Waiter {
      std::string MD5;
      std::function<void()> start;
      std::function<void(const std::string& error)> onDone;
    };
    std::unique_ptr<Download> download;
    std::vector<Waiter> waiters;
  };

  void UpdateLocalConfigFileInfoList(const ConfigFileInfo& file);
  void Fetch(const ConfigFileInfo& file);
  void Fetch(const CompressedAssetFileInfo& file);
  void AddWaiter(const std::string& path, PendingFile::Waiter waiter);
  void FinishPending(const std::string& path, const std::string& error);
  void StartDownload(const AssetFileInfo& file, const std::string& path, std::function<void()> install);
  void Unpack(const CompressedAssetFileInfo& file);
  void OnFileDone(Batch& batch, const std::string& name, const std::string& error);

  std::map<std::string, PendingFile> pendingFiles_;  ///< by local path
  std::vector<ConfigFileInfo> localConfigFileInfoList_;
  bool isFileListRead_ = false;
  Handle avatarDownload_;
};
