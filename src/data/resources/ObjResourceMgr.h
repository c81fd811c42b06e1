#pragma once
#include <map>

#include "core/values/Var.h"

/// Knows which cues can be shown. All cues from kFirstDownloadedCue must be downloaded, the others are built
/// in. Var::INSTEAD_CUE_ID is shown instead of a cue that isn't downloaded yet.
class ObjResourceMgr {
 public:
  static constexpr int kFirstDownloadedCue = 10000;

  /// Returns whether the cue can be shown. Remembers the result; `ignoreCache` checks again.
  static bool IsCueExist(int cueId, bool ignoreCache = false);
  /// Returns the id of the cue whose model is shown for this cue.
  static int GetCueObjTemplate(int cueId) { return IsCueExist(cueId) ? cueId : Var::INSTEAD_CUE_ID; }
  /// Call after downloads: checks all remembered cues again.
  static void UpdateCueStatusDict();
  /// Treats a cue as downloaded, to show a screen with sample data.
  static void AssumeDownloaded(int cueId) { cueIdCheckStatusDic_[cueId] = true; }

 private:
  static inline std::map<int, bool> cueIdCheckStatusDic_;
};
