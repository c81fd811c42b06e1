#pragma once
#include <cstdint>
#include <memory>
#include <string>

#include "engine/io/Files.h"

class Bundle;

/// A file that the server offers. `Name` has no extension, `MD5` is the digest of the complete file.
struct AssetFileInfo {
  std::string Name, MD5, RemoteUrl;
};

/// A configuration table.
struct ConfigFileInfo : AssetFileInfo {
  static std::string Folder() { return dataFolder() + "/Resources/Config/"; }
  std::string LocalPath() const { return Folder() + Name + ".txt"; }
};

/// A package that unpacks to one bundle. Each kind has its folders.
struct CompressedAssetFileInfo : AssetFileInfo {
  std::string Folder;
  int64_t Size = 0;  ///< bytes, as the server says

  std::string LocalPath() const { return dataFolder() + "/Resources/" + Folder + "_Zip/" + Name + ".zip"; }
  std::string DecompressPath() const {
    return dataFolder() + "/Resources/" + Folder + "/" + Name + ".assetbundle";
  }
  /// Opens the bundle; null if there is none. A damaged bundle is removed, and the next login downloads it
  /// again.
  std::shared_ptr<Bundle> Open() const;
};

inline CompressedAssetFileInfo CueFileInfo(AssetFileInfo file) { return {std::move(file), "Cue"}; }
inline CompressedAssetFileInfo AtlasFileInfo(AssetFileInfo file) { return {std::move(file), "Atlas"}; }
inline CompressedAssetFileInfo PromotDlgFileInfo(AssetFileInfo file) {
  return {std::move(file), "PromotDlg"};
}
inline CompressedAssetFileInfo TextureFileInfo(AssetFileInfo file) { return {std::move(file), "Texture"}; }
