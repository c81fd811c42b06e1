#pragma once
#include <map>

/// Which cues can be shown. Those below 10000 are built in; later ones come in downloaded bundles, and one
/// that is not here looks like cue 24. Templates of other things are layouts: `instantiate("UI/VsModeCard")`.
class ObjResourceMgr {
 public:
  /// The answer for a downloaded cue holds for the whole run, unless `ignoreCache`.
  static bool IsCueExist(int cueId, bool ignoreCache = false);
  /// The cue whose model to show for that id.
  static int GetCueObjTemplate(int cueId) { return IsCueExist(cueId) ? cueId : 24; }
  /// After downloads: asks anew for every cue that was asked for.
  static void UpdateCueStatusDict();
  /// For looking at a screen without a download.
  static void Suppose(int cueId) { cueIdCheckStatusDic_[cueId] = true; }

 private:
  static inline std::map<int, bool> cueIdCheckStatusDic_;
};
