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

/// Downloads the images, cues and atlases in the login's answer that are missing, loads the atlases and keeps
/// them.
class ResourcesCtr : public Alive {
 public:
  enum class RsCheckStatus { None, Checking, CheckOver };
  using Files = std::vector<CompressedAssetFileInfo>;

  static ResourcesCtr& Instance();

  /// Runs `downloadOver` when everything has arrived or failed. After one complete check it runs at once,
  /// until Release is called. While a check runs, another call only replaces `downloadOver`.
  void DownloadResources(const std::vector<CCFileItem>& rsFileList, std::function<void()> downloadOver);
  void DownloadResources(const CCLoginResponseOther& answer, std::function<void()> downloadOver);
  /// Marks the check as over: there is nothing to download.
  void SetRsCheckedOver() { status_ = RsCheckStatus::CheckOver; }
  /// The next login checks again.
  void Release() { status_ = RsCheckStatus::None; }
  RsCheckStatus Status() const { return status_; }

  Notice<const Files&> onRealDownloadFiles;  ///< the files that this check downloads; may be empty
  Notice<const CompressedAssetFileInfo&> onFileDownloaded;  ///< once for each file
  Notice<> onLoaded;  ///< a check is over: new images and cues can be shown

  std::shared_ptr<Atlas> PromotBtnAtlas;
  /// By name: "<text>_<lowest cue id>_<highest cue id>".
  std::vector<std::pair<std::string, std::shared_ptr<Atlas>>> PromotCueAtlasPairs, PieceCueAtlasPairs;

  /// The downloaded atlas with the cue's image, or null.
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
