/*
 * Opens a package's unpacked bundle; only a file that exists but fails to open is deleted.
 */
#include "data/downloads/AssetFileInfo.h"

#include "engine/scene/Resources.h"

std::shared_ptr<Bundle> CompressedAssetFileInfo::Open() const {
  const std::string path = DecompressPath();
  if (!fileExists(path)) return nullptr;
  auto bundle = openBundle(path);
  if (!bundle) removeFile(path);
  return bundle;
}
