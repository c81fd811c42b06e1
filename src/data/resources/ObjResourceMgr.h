#pragma once
#include <map>

/// Knows which cues can be shown. Cues with an id below 10000 are built in. All others must be downloaded;
/// until then, cue 24 is shown instead.
class ObjResourceMgr {
 public:
  /// Returns whether the cue can be shown. Remembers the result; `ignoreCache` checks again.
  static bool IsCueExist(int cueId, bool ignoreCache = false);
  /// Returns the id of the cue whose model is shown for this cue.
  static int GetCueObjTemplate(int cueId) { return IsCueExist(cueId) ? cueId : 24; }
  /// Call after downloads: checks all remembered cues again.
  static void UpdateCueStatusDict();
  /// Treats a cue as downloaded, to show a screen with sample data.
  static void AssumeDownloaded(int cueId) { cueIdCheckStatusDic_[cueId] = true; }

 private:
  static inline std::map<int, bool> cueIdCheckStatusDic_;
};
