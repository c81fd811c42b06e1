#pragma once
#include <string>
#include <vector>

#include "core/time/Timer.h"
#include "data/downloads/AssetFileInfo.h"
#include "ui/LoadingView.h"

/// The loading screen. It connects, logs in and downloads new files, or offers to play offline. Then it loads
/// the game scene and opens the menu.
class PreLoadingCtr : public Component {
 public:
  FIELDS(Component, view, offlineBtn)
  ACTIONS(Component, OnOffline)

  Ref<LoadingView> view;
  Ref<Node> offlineBtn;

  enum class Status { None, Downloading, OnlineLoading, OfflineLoading };
  /// Returns whether the player has chosen to play offline. The menu calls this when it opens for the first
  /// time.
  bool IsLoadingOffline() const { return currStatus == Status::OfflineLoading; }
  /// Call when the user interface of the game scene is ready.
  void InitOver() { canOver = true; }
  void OnOffline();

  void Create() override;
  void Start() override;
  void Update(float dt) override;
  void Destroy() override;

 private:
  void UnpackResources();
  void UnpackNext();
  void CheckResources();
  void OfferOffline(const char* text);
  void Connect();
  void OnConnected();
  /// Call when it is known which packages have to be downloaded.
  void SetRealDownloadFiles(const std::vector<CompressedAssetFileInfo>& files);
  void OnFileDownloaded(const CompressedAssetFileInfo& file);
  void RestartPackageTimeout();
  void OnRsDownloadOver();
  void BeginLoading(Status status);
  void MoveBar(int percent);
  void Hide();

  Status currStatus = Status::None;
  std::vector<std::string> relativePaths;  ///< built-in packages still to unpack
  bool unpackFailed = false;
  Timer connectOverTimeTimer;  ///< repeats `Connect` until the game is connected
  Timer showOfflineTimer, packageTimer;
  int64_t needDownloadSize = 0, alreadyDownloadSize = 0;  ///< bytes
  float sceneProgress = 0;                                ///< progress of the scene load
  bool canOver = false, hided = false;   ///< the game scene's user interface is ready; this screen has closed
  int toProgress = 0, currProgress = 0;  ///< percent: goal of the loading bar, and what it shows
  int stepCount = 0;                     ///< steps since the screen was opened
};

/// Initialises the user interface of the game scene, then notifies the loading screen.
class LoadOverHelper : public Component {
 public:
  void Start() override;
};
