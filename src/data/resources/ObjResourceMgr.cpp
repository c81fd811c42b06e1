#include "data/resources/ObjResourceMgr.h"

#include "data/downloads/ResourcesCtr.h"
#include "engine/io/Files.h"

bool ObjResourceMgr::IsCueExist(int cueId, bool ignoreCache) {
  if (cueId < 10000) return cueId >= 0;
  const auto known = cueIdCheckStatusDic_.find(cueId);
  if (known != cueIdCheckStatusDic_.end() && !ignoreCache) return known->second;
  // Its image and its model are separate downloads, and the game needs both.
  const bool here = ResourcesCtr::Instance().CueAtlas(cueId) &&
                    fileExists(CueFileInfo({"Cue" + std::to_string(cueId)}).DecompressPath());
  return cueIdCheckStatusDic_[cueId] = here;
}

void ObjResourceMgr::UpdateCueStatusDict() {
  for (const auto& [cueId, here] : cueIdCheckStatusDic_) IsCueExist(cueId, true);
}
