#include "data/downloads/AssetUpdateManager.h"

#include <strings.h>

#include <algorithm>
#include <span>

#include "core/log/Debuger.h"
#include "data/GameData.h"
#include "data/downloads/BuiltInCopies.h"
#include "data/downloads/Download.h"
#include "data/downloads/ResourcesCtr.h"
#include "engine/draw/Texture.h"
#include "engine/io/Http.h"
#include "engine/io/Unpack.h"

namespace {

constexpr auto kTag = "AssetUpdateManager";
constexpr int64_t kLargestBundle = 512 << 20;

}  // namespace

/// Files on their way together. Whoever works for it holds it; the last one to finish ends it.
struct AssetUpdateManager::Batch {
  Over over;
  size_t left = 0;
  std::vector<std::unique_ptr<Download>> downloads;
  std::vector<Failure> failures;
};

AssetUpdateManager& AssetUpdateManager::Instance() {
  static auto& instance = *new AssetUpdateManager;
  return instance;
}

const std::vector<ConfigFileInfo>& AssetUpdateManager::LocalConfigFileInfoList() {
  if (!std::exchange(listed_, true)) {
    const std::string folder = dataFolder() + "/Resources/Config/";
    localConfigFileInfoList_.clear();
    for (const auto& name : listFiles(folder, ".txt"))
      localConfigFileInfoList_.push_back({{name, md5OfFile(folder + name), ""}});
  }
  return localConfigFileInfoList_;
}

void AssetUpdateManager::UpdateLocalConfigFileInfoList(const ConfigFileInfo& file) {
  LocalConfigFileInfoList();
  ConfigFileInfo entry = file;
  entry.Name += ".txt";
  const auto known = std::find_if(localConfigFileInfoList_.begin(), localConfigFileInfoList_.end(),
                                  [&entry](const auto& other) { return other.Name == entry.Name; });
  if (known != localConfigFileInfoList_.end())
    *known = entry;
  else
    localConfigFileInfoList_.push_back(entry);
}

void AssetUpdateManager::DownloadFiles(std::vector<ConfigFileInfo> files, Over over) {
  if (files.empty()) return over({});
  const auto batch = std::make_shared<Batch>(Batch{std::move(over), files.size(), {}, {}});
  for (const auto& file : files)
    batch->downloads.push_back(
        std::make_unique<Download>(file, file.LocalPath(), [=, this](const std::string& error) {
          if (error.empty()) {
            builtInCopies().Downloaded(file.MD5);
            GameData::Instance().ReloadData(file.Name);
            UpdateLocalConfigFileInfoList(file);
          }
          FileOver(batch, file.Name, error);
        }));
}

bool AssetUpdateManager::IsPresent(const CompressedAssetFileInfo& file) {
  return fileExists(file.DecompressPath()) &&
         strcasecmp(md5OfFile(file.LocalPath()).c_str(), file.MD5.c_str()) == 0;
}

void AssetUpdateManager::DownloadFiles(std::vector<CompressedAssetFileInfo> files, Over over) {
  if (files.empty()) return over({});
  const auto batch = std::make_shared<Batch>(Batch{std::move(over), files.size(), {}, {}});
  for (const auto& file : files) {
    const bool plain = plainFileName(file.Name);
    if (plain && strcasecmp(md5OfFile(file.LocalPath()).c_str(), file.MD5.c_str()) == 0)
      Unpack(batch, file);  // a crash or a full disk came between the package and its bundle
    else
      batch->downloads.push_back(
          std::make_unique<Download>(file, file.LocalPath(), [=, this](const std::string& error) {
            if (error.empty())
              Unpack(batch, file);
            else
              FileOver(batch, file.Name, error);
          }));
  }
}

void AssetUpdateManager::Unpack(const std::shared_ptr<Batch>& batch, const CompressedAssetFileInfo& file) {
  unpackLzma(*this, file.LocalPath(), file.DecompressPath(), kLargestBundle,
             [=, this](const std::string& error) {
               if (error.empty()) ResourcesCtr::Instance().OnFileDownloaded(file);
               FileOver(batch, file.Name, error.empty() ? "" : "it does not unpack: " + error);
             });
}

void AssetUpdateManager::FileOver(const std::shared_ptr<Batch>& batch, const std::string& name,
                                  const std::string& error) {
  if (!error.empty()) {
    Debuger::LogWarning(kTag, "Download file failed: {}: {}", name, error);
    batch->failures.push_back({name, error});
  }
  if (--batch->left > 0) return;
  // The downloads hold the batch in their callbacks; this one is still inside its own.
  const auto ended = std::make_shared<std::vector<std::unique_ptr<Download>>>(std::move(batch->downloads));
  loop().atStepEnd(*this, [ended] { ended->clear(); });
  std::exchange(batch->over, {})(batch->failures);
}

void AssetUpdateManager::DownloadAvatar(
    const std::string& uid, const std::string& url,
    std::function<void(const std::string&, std::shared_ptr<Texture>)> callback) {
  StopDownloadAvatar();
  avatar_ =
      httpSend(*this, {.url = url, .sizeLimit = 4 << 20, .allowPlainHttp = true}, [=](HttpAnswer& answer) {
        if (answer.failed)
          return Debuger::LogWarning(kTag, "DownloadAvatar Failed, Uid: {}, {}, {}", uid, answer.error, url);
        const auto* bytes = reinterpret_cast<const uint8_t*>(answer.bytes.data());
        const auto pixels = decodePicture({bytes, answer.bytes.size()}, 1024);
        if (!pixels)
          return Debuger::LogWarning(kTag, "DownloadAvatar Failed, Uid: {}, no picture, {}", uid, url);
        callback(uid, Texture::make(*pixels));
      });
}
