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

/// Downloads the images, cues and atlases that the login's answer lists and that are missing on the device.
/// Then loads the atlases and keeps them.
class ResourcesCtr : public Alive {
 public:
  enum class RsCheckStatus { None, Checking, CheckOver };
  using Files = std::vector<CompressedAssetFileInfo>;
  /// Kinds of packages, as in CCFileItem.
  static constexpr int kAtlas = 0, kCue = 1, kTexture = 3;

  static ResourcesCtr& Instance();

  /// Checks and downloads the files. Runs `downloadOver` when each file has arrived or failed. If a file has
  /// failed, the next call checks the files again. Otherwise, further calls only run `downloadOver`, until
  /// Release is called. During a check, another call replaces `downloadOver`, and if a file fails, the check
  /// is repeated at its end.
  void DownloadResources(const std::vector<CCFileItem>& rsFileList, std::function<void()> downloadOver);
  void DownloadResources(const CCLoginResponseOther& answer, std::function<void()> downloadOver);
  /// Loads the atlases that are on the device and not loaded yet. Each check does this at its end, so call it
  /// only if the game starts without a login.
  void LoadAtlases();
  /// Ends the check without downloads.
  void SetRsCheckedOver() { status_ = RsCheckStatus::CheckOver; }
  /// Makes the next call of DownloadResources check the files again.
  void Release() { status_ = RsCheckStatus::None; }
  RsCheckStatus Status() const { return status_; }

  Notice<const Files&> onDownloadListReady;  ///< the files that this check downloads; may be empty
  Notice<const CompressedAssetFileInfo&> onFileDownloaded;  ///< a file is downloaded; once for each file
  Notice<> onLoaded;  ///< the atlases are loaded: new images and cues can be shown

  std::shared_ptr<Atlas> PromotBtnAtlas;
  /// Atlases with images of cues, and their names: "<text>_<lowest cue id>_<highest cue id>".
  std::vector<std::pair<std::string, std::shared_ptr<Atlas>>> PromotCueAtlasPairs, PieceCueAtlasPairs;

  /// Returns the downloaded atlas with the cue's image, or null.
  std::shared_ptr<Atlas> CueAtlas(int cueId) const;

  void OnFileDownloaded(const CompressedAssetFileInfo& file);

 private:
  /// Downloads the files, and then runs `next`, also after failures.
  void Download(Files files, std::function<void()> next);
  void FinishCheck();
  std::shared_ptr<Atlas> LoadAtlas(const std::string& name);  ///< null if no new version is on the device

  RsCheckStatus status_ = RsCheckStatus::None;
  bool hasFailure_ = false;  // a file of the current check couldn't be downloaded
  std::function<void()> downloadOver_;
  std::function<void()> repeatCheck_;  // DownloadResources was called again during the current check
  std::set<std::string> downloadedDigests_;
  std::set<std::string> loadedAtlases_;  // names
};
