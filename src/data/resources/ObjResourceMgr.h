#pragma once
#include <map>

/// Knows which cues can be shown. Those below 10000 are built in, the others must be downloaded; until then
/// cue 24 is shown instead. Other objects are made from layouts: `instantiate("UI/VsModeCard")`.
class ObjResourceMgr {
 public:
  /// Remembers the result for a downloaded cue; `ignoreCache` checks again.
  static bool IsCueExist(int cueId, bool ignoreCache = false);
  /// Returns the cue whose model is shown for that id.
  static int GetCueObjTemplate(int cueId) { return IsCueExist(cueId) ? cueId : 24; }
  /// Call after downloads: checks all remembered cues again.
  static void UpdateCueStatusDict();
  /// Treats a cue as downloaded, to show a screen with sample data.
  static void AssumeDownloaded(int cueId) { cueIdCheckStatusDic_[cueId] = true; }

 private:
  static inline std::map<int, bool> cueIdCheckStatusDic_;
};
