#include "data/resources/ObjResourceMgr.h"

#include "data/downloads/ResourcesCtr.h"
#include "engine/io/Files.h"

bool ObjResourceMgr::IsCueExist(int cueId, bool ignoreCache) {
  if (cueId < kFirstDownloadedCue) return cueId >= 0;
  const auto cached = cueIdCheckStatusDic_.find(cueId);
  if (cached != cueIdCheckStatusDic_.end() && !ignoreCache) return cached->second;
  // The cue's image and its model are separate downloads, and the game needs both.
  const bool isDownloaded = ResourcesCtr::Instance().CueAtlas(cueId) &&
                            fileExists(CueFileInfo({"Cue" + std::to_string(cueId)}).DecompressPath());
  return cueIdCheckStatusDic_[cueId] = isDownloaded;
}

void ObjResourceMgr::UpdateCueStatusDict() {
  for (const auto& [cueId, isDownloaded] : cueIdCheckStatusDic_) IsCueExist(cueId, /*ignoreCache=*/true);
}
