#include "app/PreLoadingCtr.h"

#include <fmt/format.h>

#include <cmath>
#include <sstream>

#include "analytics/Flurry.h"
#include "data/GameData.h"
#include "data/downloads/ResourcesCtr.h"
#include "data/records/SettingData.h"
#include "engine/base/Log.h"
#include "engine/io/Files.h"
#include "engine/io/Unpack.h"
#include "engine/scene/Resources.h"
#include "engine/scene/Scenes.h"
#include "net/NetMgr.h"
#include "platform/Platform.h"
#include "ui/GameMgr.h"
#include "ui/host/UIMgr2D.h"

namespace {
constexpr float kOfflineButtonDelay = 15;  // s until the offline button appears, even during a download
constexpr float kConnectInterval = 10;     // s between two attempts to connect
constexpr float kPackageTimeout = 15;      // s without a new package; then the game starts without the rest
constexpr int kMaxWaitingPercent = 90;     // the bar stops here until the game scene is ready
constexpr int kDownloadedPercent = 96;     // the game starts when the bar is here; the download continues
constexpr int kBarSpeed = 2;               // percent per step
constexpr int64_t kMaxPackageBytes = 256 << 20;

/// Returns the path for an unpacked package: "Resources/Cue_Zip/X.zip" becomes "Resources/Cue/X.assetbundle".
/// Returns "" if the path leads out of its folder.
std::string UnpackedPath(std::string path) {
  std::stringstream parts(path);
  for (std::string part; std::getline(parts, part, '/');)
    if (!isPlainFileName(part)) return "";
  if (const auto position = path.find("_Zip"); position != path.npos) path.erase(position, 4);
  if (const auto position = path.rfind(".zip"); position != path.npos)
    path.replace(position, 4, ".assetbundle");
  return path;
}

/// Returns the text for the loading bar: "Downloading: 12.4/20.0MB".
std::string SizeText(int64_t done, int64_t total) {
  constexpr double kKB = 1024, kMB = kKB * 1024;
  const bool isSmall = double(total) < kMB;
  const double unit = isSmall ? kKB : kMB;
  return fmt::format("Downloading: {:.1f}/{:.1f}{}", double(done) / unit, double(total) / unit,
                     isSmall ? "KB" : "MB");
}
}  // namespace

void PreLoadingCtr::Create() {
  GameData::Instance().settingData.CheckVersion();
  ResourcesCtr::Instance().onDownloadListReady.AddListener(
      *this, [this](const auto& files) { SetRealDownloadFiles(files); });
  ResourcesCtr::Instance().onFileDownloaded.AddListener(*this,
                                                        [this](const auto& file) { OnFileDownloaded(file); });
}

void PreLoadingCtr::Start() {
  SetItemVisible(offlineBtn.get(), false);
  view->SetProgress(0);
  if (GameData::Instance().settingData.lastUnpackResourcesVersion != Platform::GetClientVersion())
    UnpackResources();
  else
    CheckResources();
}

// ---- packages that are built into a new version

void PreLoadingCtr::UnpackResources() {
  view->SetText("Unpacking Resources...");
  const auto list = readTextFile(assetRoot() + "/FileInfo.txt");
  std::stringstream lines(list.value_or(""));
  for (std::string line; std::getline(lines, line);) {
    if (!line.empty() && line.back() == '\r') line.pop_back();
    if (!line.empty()) relativePaths.push_back(line);
  }
  UnpackNext();
}

void PreLoadingCtr::UnpackNext() {
  if (relativePaths.empty()) {
    // Stored only now, so that the next start unpacks everything again if this start is interrupted.
    if (!unpackFailed)
      GameData::Instance().settingData.lastUnpackResourcesVersion = Platform::GetClientVersion();
    return CheckResources();
  }
  const std::string path = relativePaths.front();
  relativePaths.erase(relativePaths.begin());
  const std::string target = UnpackedPath(path);
  const auto onDone = [this, path](const std::string& error) {
    if (!error.empty()) {
      unpackFailed = true;
      logLine(LogLevel::Error, "PreLoadingCtr", path + ": " + error);
    }
    UnpackNext();
  };
  if (target.empty()) return onDone("this path leads out of its folder");
  const std::string file = dataFolder() + "/" + target;
  makeFolders(file.substr(0, file.rfind('/')));
  unpackLzma(*this, assetRoot() + "/" + path, file, kMaxPackageBytes, onDone);
}

// ---- online or offline

void PreLoadingCtr::CheckResources() {
  if (Platform::GetServerAddr().empty()) return OfferOffline("You are offline");  // no server to wait for
  view->SetText("Checking Resources...");
  showOfflineTimer =
      Timer::Start(*this, kOfflineButtonDelay, [this] { OfferOffline("Still connecting..."); });
  connectOverTimeTimer = Timer::Start(
      *this, kConnectInterval, [this] { Connect(); }, /*loop=*/true);
  Connect();
}

void PreLoadingCtr::OfferOffline(const char* text) {
  if (currStatus == Status::None) view->SetText(text);
  SetItemVisible(offlineBtn.get(), true);
}

void PreLoadingCtr::Connect() {
  NetMgr::Instance().Connect([self = Ref<PreLoadingCtr>(this)](const auto& loginOther) {
    if (!self) return;
    NetMgr::Instance().FirstLoginOtherInfo = loginOther;
    self->OnConnected();
  });
}

void PreLoadingCtr::OnConnected() {
  connectOverTimeTimer.Stop();
  // Called even when some packages have failed: the game has a default image for each.
  const auto onDone = [self = Ref<PreLoadingCtr>(this)] {
    if (self) self->OnRsDownloadOver();
  };
  if (const auto& answer = NetMgr::Instance().FirstLoginOtherInfo)
    ResourcesCtr::Instance().DownloadResources(*answer, onDone);
  else
    onDone();
}

void PreLoadingCtr::SetRealDownloadFiles(const std::vector<CompressedAssetFileInfo>& files) {
  for (auto& file : files) needDownloadSize += std::max<int64_t>(file.Size, 0);
  if (needDownloadSize == 0) return OnRsDownloadOver();
  // The player may have chosen to play offline. Then the download continues in the background.
  if (currStatus != Status::None) return;
  currStatus = Status::Downloading;
  view->SetText(SizeText(0, needDownloadSize));
  RestartPackageTimeout();
}

void PreLoadingCtr::RestartPackageTimeout() {
  packageTimer.Stop();
  packageTimer = Timer::Start(*this, kPackageTimeout, [this] { OnRsDownloadOver(); });
}

void PreLoadingCtr::OnFileDownloaded(const CompressedAssetFileInfo& file) {
  if (currStatus != Status::Downloading) return;
  RestartPackageTimeout();
  alreadyDownloadSize = std::min(alreadyDownloadSize + std::max<int64_t>(file.Size, 0), needDownloadSize);
  view->SetText(SizeText(alreadyDownloadSize, needDownloadSize));
  toProgress = int(std::ceil(double(alreadyDownloadSize) / double(needDownloadSize) * 100));
}

void PreLoadingCtr::OnRsDownloadOver() { BeginLoading(Status::OnlineLoading); }

void PreLoadingCtr::OnOffline() {
  // From now on, the menu connects. A late answer must not start the loading again.
  connectOverTimeTimer.Stop();
  NetMgr::Instance().DropConnectedCallback();
  ResourcesCtr::Instance().LoadAtlases();  // the player may own a cue whose image was downloaded earlier
  BeginLoading(Status::OfflineLoading);
}

// ---- the game scene

void PreLoadingCtr::BeginLoading(Status status) {
  if (currStatus == Status::OnlineLoading || currStatus == Status::OfflineLoading) return;
  currStatus = status;
  showOfflineTimer.Stop();
  view->SetText("Loading...");
  toProgress = currProgress = 0;
  SetItemVisible(offlineBtn.get(), false);
  loop().atStepEnd(*this, [this] {
    scenes().loadOnTop("scene/SS", *this, [this](float progress) { sceneProgress = progress; });
  });
  auto& settings = GameData::Instance().settingData;
  const bool isFirstStart = settings.startGameTimes == 1;
  if (isFirstStart) Flurry::FlurryLogEvent(Flurry::FIRST_LOADING_START, 1);
  if (!settings.newVersionFirstLoadingStart) {
    settings.newVersionFirstLoadingStart = true;
    GameData::Instance().Save();
  }
}

void PreLoadingCtr::MoveBar(int percent) {
  if (currProgress < toProgress) currProgress += percent;
  view->SetProgress(currProgress);
}

void PreLoadingCtr::Update(float) {
  if (++stepCount == 2) Platform::HideFakeLoading();  // this screen has been drawn once
  if (currStatus == Status::None || hided) return;
  if (currStatus == Status::Downloading) {
    if (currProgress >= kDownloadedPercent) OnRsDownloadOver();
  } else {
    const int percent = int(sceneProgress * 100);
    toProgress = percent > kMaxWaitingPercent && !canOver ? kMaxWaitingPercent : percent;
    if (currProgress > 99) return Hide();
  }
  MoveBar(kBarSpeed);
}

void PreLoadingCtr::Hide() {
  hided = true;
  const bool isFirstStart = GameData::Instance().settingData.startGameTimes == 1;
  if (isFirstStart)
    for (const auto event : {Flurry::FIRST_LOADING_FINISH, Flurry::FIRST_SHOW_MENU})
      Flurry::FlurryLogEvent(event, 1);
  GameMgr::Instance().EnterScene_Menu();  // before `destroy`: the menu calls IsLoadingOffline()
  node().parent()->destroy();
}

void PreLoadingCtr::Destroy() { NetMgr::Instance().DropConnectedCallback(); }

void LoadOverHelper::Start() {
  UIMgr2D::Instance().Init();
  if (auto* loader = scenes().first<PreLoadingCtr>()) loader->InitOver();
}
