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

/// Keeps the downloaded files in step with the server: tables, packages, and the pictures of players.
class AssetUpdateManager : public Alive {
 public:
  static AssetUpdateManager& Instance();

  /// What did not come, and why. Empty when all is well.
  struct Failure {
    std::string Name, Reason;
  };
  using Over = std::function<void(const std::vector<Failure>&)>;

  /// The tables in the data folder, for the server to compare. `Name` ends in ".txt" here.
  const std::vector<ConfigFileInfo>& LocalConfigFileInfoList();

  /// Brings tables (ConfigFileInfo) and reloads each one that came, or brings packages and unpacks them.
  /// `over` runs once, when all have come or failed. A file that is on its way already is not asked for
  /// again, and a package that only needs unpacking is not transferred.
  template <class File>
  void DownloadFiles(std::vector<File> files, Over over);
  void DownloadFile(CompressedAssetFileInfo file, Over over) {
    DownloadFiles(std::vector{std::move(file)}, std::move(over));
  }

  /// Whether the package and its bundle are here, in this version.
  static bool IsPresent(const CompressedAssetFileInfo& file);

  /// A player's picture from elsewhere; one at a time. Nothing comes when it fails.
  void DownloadAvatar(const std::string& uid, const std::string& url,
                      std::function<void(const std::string& uid, const Pixels& picture)> callback);
  void StopDownloadAvatar() { avatar_.stop(); }

  /// Lists the tables anew at the next question; for tests.
  void Forget() { listed_ = false; }

 private:
  struct Batch;
  /// A file on its way, and everybody who waits for it. The first one's version comes; whoever wants another
  /// one begins when it is here.
  struct Arrival {
    struct Asker {
      std::string MD5;
      std::function<void()> begin;
      std::function<void(const std::string& error)> over;
    };
    std::unique_ptr<Download> download;
    std::vector<Asker> askers;
  };

  void UpdateLocalConfigFileInfoList(const ConfigFileInfo& file);
  void Fetch(const ConfigFileInfo& file);
  void Fetch(const CompressedAssetFileInfo& file);
  void Await(const std::string& path, Arrival::Asker asker);
  void Arrived(const std::string& path, const std::string& error);
  void Transfer(const AssetFileInfo& file, const std::string& path, std::function<void()> install);
  void Unpack(const CompressedAssetFileInfo& file);
  void FileOver(Batch& batch, const std::string& name, const std::string& error);

  std::map<std::string, Arrival> arrivals_;  ///< by local path
  std::vector<ConfigFileInfo> localConfigFileInfoList_;
  bool listed_ = false;
  Handle avatar_;
};
