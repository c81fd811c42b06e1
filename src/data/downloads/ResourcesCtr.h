#pragma once
#include <functional>
#include <memory>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "core/base/Notice.h"
#include "data/downloads/AssetFileInfo.h"
#include "proto/login.fwd.h"
#include "proto/shared.fwd.h"

class Atlas;

/// The pictures, cues and atlases that the login answer names: brings what is missing, loads the atlases and
/// keeps them.
class ResourcesCtr : public Alive {
 public:
  enum class RsCheckStatus { None, Checking, CheckOver };
  using Files = std::vector<CompressedAssetFileInfo>;

  static ResourcesCtr& Instance();

  /// Runs `downloadOver` when everything has come or failed; at once after the first check of a login. While
  /// a check runs, a further call only replaces its `downloadOver`.
  void DownloadResources(const std::vector<CCFileItem>& rsFileList, std::function<void()> downloadOver);
  void DownloadResources(const CCLoginResponseOther& answer, std::function<void()> downloadOver);
  /// There is nothing to check.
  void SetRsCheckedOver() { status_ = RsCheckStatus::CheckOver; }
  /// The next login checks anew.
  void Release() { status_ = RsCheckStatus::None; }
  RsCheckStatus Status() const { return status_; }

  Notice<const Files&> onRealDownloadFiles;  ///< what a check will really download; may be none
  Notice<const CompressedAssetFileInfo&> onFileDownloaded;  ///< each one that came, once
  Notice<> onLoaded;  ///< a check is over: pictures and cues that came can be shown

  std::shared_ptr<Atlas> PromotBtnAtlas;
  /// By name: "<text>_<lowest cue id>_<highest cue id>".
  std::vector<std::pair<std::string, std::shared_ptr<Atlas>>> PromotCueAtlasPairs, PieceCueAtlasPairs;

  /// The downloaded atlas with that cue's picture, or null.
  std::shared_ptr<Atlas> CueAtlas(int cueId) const;

  void OnFileDownloaded(const CompressedAssetFileInfo& file);

 private:
  void Download(Files files, std::function<void()> next);
  void LoadAtlases();
  std::shared_ptr<Atlas> LoadAtlas(const std::string& name);

  RsCheckStatus status_ = RsCheckStatus::None;
  std::function<void()> downloadOver_;
  std::set<std::string> downloaded_;  // digests
  std::set<std::string> opened_;      // atlases
};
