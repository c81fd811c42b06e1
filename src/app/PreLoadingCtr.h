#pragma once
#include <string>
#include <vector>

#include "core/time/Timer.h"
#include "data/downloads/AssetFileInfo.h"
#include "ui/LoadingView.h"

/// The first screen: connects, logs in and brings what the server has new, or offers to play offline; loads
/// the game scene on top of its own, fills the bar and enters the menu.
class PreLoadingCtr : public Component {
 public:
  FIELDS(Component, view, offlineBtn)
  ACTIONS(Component, OnOffline)

  Ref<LoadingView> view;
  Ref<Node> offlineBtn;

  enum class Status { None, Downloading, OnlineLoading, OfflineLoading };
  /// The player went on without a server; the menu's first show asks.
  bool IsLoadingOffline() const { return currStatus == Status::OfflineLoading; }
  /// The game scene's interface is ready.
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
  void OfferOffline(const char* why);
  void Connect();
  void OnConnected();
  void SetRealDownloadFiles(const std::vector<CompressedAssetFileInfo>& files);
  void OnFileDownloaded(const CompressedAssetFileInfo& file);
  void AwaitPackage();
  void OnRsDownloadOver();
  void BeginLoading(Status status);
  void Advance(int step);
  void Hide();

  Status currStatus = Status::None;
  std::vector<std::string> relativePaths;  ///< built-in packages still to unpack
  bool unpackFailed = false;
  Timer connectOverTimeTimer, showOfflineTimer, packageTimer;
  int64_t needDownloadSize = 0, alreadyDownloadSize = 0;  ///< bytes
  float loaded = 0;                                       ///< progress of the scene load
  bool canOver = false, hided = false;
  int toProgress = 0, currProgress = 0;  ///< percent
  int frame = 0;
};

/// Stands in the game scene: initialises its interface and tells the loader.
class LoadOverHelper : public Component {
 public:
  void Start() override;
};
