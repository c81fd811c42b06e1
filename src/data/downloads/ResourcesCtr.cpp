/*
 * Compares the login's list of files with the packages on the device, downloads what is missing
 * and loads the atlases. DownloadResources sorts the files by kind and chains three calls of
 * Download; the last one leads to FinishCheck, which sets the status, loads the atlases and then
 * repeats the check or runs the callback. `status_` decides whether a call starts a check, joins
 * the current one or returns at once. OnFileDownloaded records the digests that later batches and
 * checks skip.
 */
#include "data/downloads/ResourcesCtr.h"

#include <algorithm>
#include <charconv>

#include "core/log/Debuger.h"
#include "data/downloads/AssetUpdateManager.h"
#include "data/resources/ObjResourceMgr.h"
#include "data/tables/items/DynamicRsData.h"
#include "engine/draw/Atlas.h"
#include "engine/scene/Resources.h"
#include "proto/login.h"
#include "proto/shared.h"

namespace {

constexpr auto kTag = "ResourcesCtr";
constexpr int kFirstPieceCue = 20000;  // lower ids of downloaded cues belong to promotion cues
/// Atlases that screens use like built-in atlases.
constexpr const char* kAtlases[] = {
    "DailyEventAtlas",  // event centre
    "HamperAtlas",
    "MidsummerAtlas",  // winter festival, in spite of its name
    "MeadowAtlas",     // midsummer festival
    "PiggyAtlas",
};

/// Reads the range of cue ids from the name of an atlas: "X_10000_10010" contains the cues 10000 to 10010.
/// Returns false if the name has no range.
bool CueRange(std::string_view name, int& lowest, int& highest) {
  // In "X_10000_10010", `last` is 7 and `first` is 1, so the numbers are the five characters from
  // 2 and the text from 8.
  const size_t last = name.rfind('_');
  // If `last` were 0, `last - 1` would wrap around to the largest size_t.
  if (last == name.npos || last == 0) return false;
  const size_t first = name.rfind('_', last - 1);
  if (first == name.npos) return false;
  const auto number = [](std::string_view text, int& value) {
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    // The whole text must be a number: "10010b" and an empty text fail. `lowest` may already be
    // set when the function returns false.
    return error == std::errc() && end == text.data() + text.size();
  };
  return number(name.substr(first + 1, last - first - 1), lowest) && number(name.substr(last + 1), highest);
}

// Removes only the last extension: "a.b.zip" becomes "a.b". A name without a dot stays as it is.
std::string BaseName(const std::string& name) { return name.substr(0, name.rfind('.')); }

}  // namespace

ResourcesCtr& ResourcesCtr::Instance() {
  static auto& instance = *new ResourcesCtr;
  return instance;
}

void ResourcesCtr::DownloadResources(const CCLoginResponseOther& answer, std::function<void()> downloadOver) {
  DownloadResources(std::vector<CCFileItem>(answer.rs_file_items().begin(), answer.rs_file_items().end()),
                    std::move(downloadOver));
}

void ResourcesCtr::DownloadResources(const std::vector<CCFileItem>& rsFileList,
                                     std::function<void()> downloadOver) {
  if (status_ == RsCheckStatus::CheckOver) {
    if (downloadOver) downloadOver();
    return;
  }
  // Stored before the status is tested, so a check that is already running calls the new callback
  // at its end.
  downloadOver_ = std::move(downloadOver);
  if (status_ == RsCheckStatus::Checking) {
    // Keeps its own copy of the list, because the caller's list may be gone by then. The callback
    // is taken from `downloadOver_` only when the repeat runs, so it is the latest one.
    repeatCheck_ = [=, this] { DownloadResources(rsFileList, std::exchange(downloadOver_, {})); };
    return;
  }
  status_ = RsCheckStatus::Checking;

  Files textures, cues, atlases;
  for (const auto& item : rsFileList) {
    if (downloadedDigests_.contains(item.md5())) continue;
    const AssetFileInfo file{BaseName(item.name()), item.md5(), item.url()};
    if (!isPlainFileName(file.Name)) {
      Debuger::LogWarning(kTag, "not a plain file name: {}", item.name());
      continue;
    }
    const int kind = item.rs_type_type();
    Files* const list = kind == kAtlas     ? &atlases
                        : kind == kCue     ? &cues
                        : kind == kTexture ? &textures
                                           : nullptr;
    // An unknown kind also gets the file info of a texture, but `list` is null then, so the
    // package is neither looked up on the device nor queued.
    CompressedAssetFileInfo package = kind == kAtlas ? AtlasFileInfo(file)
                                      : kind == kCue ? CueFileInfo(file)
                                                     : TextureFileInfo(file);
    package.Size = item.rs_size();
    if (list && AssetUpdateManager::IsPresent(package)) continue;
    Debuger::Log(kTag, "Need download : {}, {},{}", item.name(), item.md5(), item.url());
    if (list) list->push_back(std::move(package));  // a file of an unknown kind is only logged
  }
  // Must be built before the textures are moved into Download below. Its order is not the order of
  // the downloads.
  Files all = cues;
  all.insert(all.end(), atlases.begin(), atlases.end());
  all.insert(all.end(), textures.begin(), textures.end());
  onDownloadListReady.Invoke(all);

  // First the textures, then the cues, then the atlases.
  Download(std::move(textures),
           [=, this] { Download(cues, [=, this] { Download(atlases, [this] { FinishCheck(); }); }); });
}

void ResourcesCtr::FinishCheck() {
  // After a failure, the next login checks the files again.
  status_ = std::exchange(hasFailure_, false) ? RsCheckStatus::None : RsCheckStatus::CheckOver;
  // The status is already set here, so the listeners and callbacks that run from now on see that
  // the check is over.
  LoadAtlases();
  const auto repeatCheck = std::exchange(repeatCheck_, {});
  // The repeat takes `downloadOver_` along, so the callback waits for the second check. Without a
  // repeat, the callback also runs after a failure.
  if (status_ == RsCheckStatus::None && repeatCheck) return repeatCheck();
  if (const auto callback = std::exchange(downloadOver_, {})) callback();
}

void ResourcesCtr::Download(Files files, std::function<void()> next) {
  // An earlier batch may have downloaded the same package.
  std::erase_if(files, [this](const auto& file) { return downloadedDigests_.contains(file.MD5); });
  AssetUpdateManager::Instance().DownloadFiles(std::move(files), [this, next](const auto& failures) {
    // Keeps a failure of an earlier batch. `next` runs in any case, so a missing texture doesn't
    // hold up the cues and atlases.
    hasFailure_ |= !failures.empty();
    next();
  });
}

void ResourcesCtr::OnFileDownloaded(const CompressedAssetFileInfo& file) {
  loadedAtlases_.erase(file.Name);  // so that `LoadAtlases` loads the new version
  // `second` is true only for a new digest, so listeners hear of each digest once.
  if (downloadedDigests_.insert(file.MD5).second) onFileDownloaded.Invoke(file);
}

// Returns null both for an atlas that is already loaded and for one that can't be loaded, so the
// callers keep what they have.
std::shared_ptr<Atlas> ResourcesCtr::LoadAtlas(const std::string& name) {
  if (loadedAtlases_.contains(name)) return nullptr;
  const auto file = AtlasFileInfo({name});
  const auto bundle = file.Open();
  if (!bundle) return nullptr;  // missing or damaged
  if (auto atlas = bundle->atlas(name)) {
    atlases().add(atlas);
    // Recorded only after a success, so that the next LoadAtlases tries a missing atlas again.
    loadedAtlases_.insert(name);
    return atlas;
  }
  Debuger::LogError(kTag, "Cannot load {},{}", name, file.DecompressPath());
  removeFile(file.DecompressPath());  // its images are damaged: the next start unpacks the package again
  return nullptr;
}

void ResourcesCtr::LoadAtlases() {
  if (auto atlas = LoadAtlas("PromotBtnAtlas")) PromotBtnAtlas = std::move(atlas);
  for (const char* name : kAtlases) LoadAtlas(name);
  for (const auto& fileName : DynamicRsData::GetCueAtlasNames()) {
    const auto name = BaseName(fileName);
    int lowest = 0, highest = 0;
    // Promotion cues have ids from 10000, piece cues from 20000.
    const bool isPromotion = name.find("10000") != name.npos, isPiece = name.find("20000") != name.npos;
    // The range is only tested here; CueAtlas reads it from the name again.
    if ((!isPromotion && !isPiece) || !isPlainFileName(name) || !CueRange(name, lowest, highest)) {
      Debuger::LogWarning(kTag, "the name of a cue atlas has no valid range of cues: {}", fileName);
      continue;
    }
    auto atlas = LoadAtlas(name);
    if (!atlas) continue;
    auto& pairs = isPromotion ? PromotCueAtlasPairs : PieceCueAtlasPairs;
    // CueAtlas returns the first match, so an older entry with the same name would hide the new
    // atlas.
    std::erase_if(pairs, [&name](const auto& pair) { return pair.first == name; });  // an older version
    pairs.emplace_back(name, std::move(atlas));
  }
  // Comes after the loop and before the notice, so that listeners find the cues updated.
  ObjResourceMgr::UpdateCueStatusDict();
  onLoaded.Invoke();
}

std::shared_ptr<Atlas> ResourcesCtr::CueAtlas(int cueId) const {
  // Cue 19999 is looked up among the promotion cues, 20000 among the piece cues. Both ends of a
  // range belong to it: "X_10000_10010" contains cue 10010.
  for (const auto& [name, atlas] : cueId < kFirstPieceCue ? PromotCueAtlasPairs : PieceCueAtlasPairs)
    if (int lowest = 0, highest = 0; CueRange(name, lowest, highest) && cueId >= lowest && cueId <= highest)
      return atlas;
  return nullptr;
}
