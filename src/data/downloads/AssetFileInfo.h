#pragma once
#include <cstdint>
#include <memory>
#include <string>

#include "engine/io/Files.h"

class Bundle;

/// A file that the server offers for download. `MD5` is the digest of the whole file. `Name` has no
/// extension, except in `AssetUpdateManager::LocalConfigFileInfoList`, whose entries are only for the server.
struct AssetFileInfo {
  std::string Name, MD5, RemoteUrl;
};

/// A configuration table.
struct ConfigFileInfo : AssetFileInfo {
  static std::string Folder() { return dataFolder() + "/Resources/Config/"; }
  std::string LocalPath() const { return Folder() + Name + ".txt"; }
};

/// A compressed package that contains one bundle. Each kind of package has its own folders.
struct CompressedAssetFileInfo : AssetFileInfo {
  std::string Folder;
  int64_t Size = 0;  ///< bytes, from the server

  std::string LocalPath() const { return dataFolder() + "/Resources/" + Folder + "_Zip/" + Name + ".zip"; }
  std::string DecompressPath() const {
    return dataFolder() + "/Resources/" + Folder + "/" + Name + ".assetbundle";
  }
  /// Opens the bundle. Returns null if it is missing or damaged. A damaged bundle is deleted, so that the
  /// next start of the game unpacks its package again, or downloads it if the package is missing, too.
  std::shared_ptr<Bundle> Open() const;
};

inline CompressedAssetFileInfo CueFileInfo(AssetFileInfo file) { return {std::move(file), "Cue"}; }
inline CompressedAssetFileInfo AtlasFileInfo(AssetFileInfo file) { return {std::move(file), "Atlas"}; }
inline CompressedAssetFileInfo PromotDlgFileInfo(AssetFileInfo file) {
  return {std::move(file), "PromotDlg"};
}
inline CompressedAssetFileInfo TextureFileInfo(AssetFileInfo file) { return {std::move(file), "Texture"}; }
