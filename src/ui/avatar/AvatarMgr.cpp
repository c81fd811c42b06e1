#include "ui/avatar/AvatarMgr.h"

#include <fmt/format.h>

#include <algorithm>

#include "core/log/Debuger.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/downloads/AssetUpdateManager.h"
#include "data/records/PlayerData.h"
#include "platform/Platform.h"
#include "ui/avatar/AvatarPicture.h"

namespace {
constexpr auto kTag = "AvatarMgr";

/// Encodes a text for use as one part of a URL's path.
std::string Encoded(const std::string& text) {
  std::string encoded;
  for (const char c : text)
    if ((c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '-' || c == '_')
      encoded += c;
    else
      encoded += fmt::format("%{:02X}", uint8_t(c));
  return encoded;
}
}  // namespace

std::string AvatarMgr::GetUrl(const std::string& fbId) const {
  const std::string host = Platform::GetWebAddr();
  if (host.empty() || fbId.empty() || fbId == Var::INVALID_FACEBOOK_ID) return "";
  return fmt::format("{}/{}/picture?width={}&height={}", host, Encoded(fbId), DefaultAvatarSize,
                     DefaultAvatarSize);
}

void AvatarMgr::DownloadAvatar(const std::string& uid, const std::string& fbId, const Alive& owner,
                               DownloadAvatarCallback callback) {
  if (const auto known = cache_.find(uid); known != cache_.end()) {
    known->second.access = ++accesses_;
    return callback(known->second.picture);
  }
  const std::string url = GetUrl(fbId);
  if (url.empty()) return callback(nullptr);
  auto entry = std::find_if(queue_.begin(), queue_.end(), [&](auto& info) { return info.uid == uid; });
  const bool isNew = entry == queue_.end();
  if (isNew) entry = queue_.insert(queue_.end(), AvatarInfo{.uid = uid, .url = url});
  entry->asked.connect(owner, std::move(callback));
  if (isNew && queue_.size() == 1) DownloadNext();
}

void AvatarMgr::DownloadNext() {
  again_.stop();
  if (queue_.empty()) return;
  AvatarInfo& first = queue_.front();
  if (++first.times > MaxReDownloadTimes) {
    Debuger::Log(kTag, "{}'s avatar was downloaded over {} times, give up.", first.uid, MaxReDownloadTimes);
    return Finish(nullptr);
  }
  AssetUpdateManager::Instance().DownloadAvatar(
      first.uid, first.url,
      [this](const std::string& uid, const Pixels& avatar) { OnAvatarDownloaded(uid, avatar); });
  again_ = loop().start(*this, [this, waited = false]() mutable {
    if (!std::exchange(waited, true)) return Wait::forSeconds(ReDownloadInterval);
    AssetUpdateManager::Instance().StopDownloadAvatar();
    DownloadNext();
    return Wait::done();
  });
}

void AvatarMgr::OnAvatarDownloaded(const std::string& uid, const Pixels& avatar) {
  constexpr int kSmallest = 30, kCutRadius = 18;
  if (queue_.empty() || queue_.front().uid != uid || std::min(avatar.width, avatar.height) < kSmallest)
    return;
  Finish(Texture::make(CutTexture(ScaleTexture(avatar, DefaultAvatarSize), kCutRadius)));
}

void AvatarMgr::Finish(std::shared_ptr<Texture> picture) {
  const AvatarInfo done = std::move(queue_.front());
  queue_.pop_front();
  Keep(done.uid, picture);
  done.asked(picture);
  DownloadNext();
}

/// Adds an image to the cache. If the cache is full, removes the image that was not requested for the longest
/// time.
void AvatarMgr::Keep(const std::string& uid, std::shared_ptr<Texture> picture) {
  const bool stays = uid == GameData::Instance().playerData.id || IsFriend(uid);
  cache_[uid] = {std::move(picture), ++accesses_, stays};
  if (std::count_if(cache_.begin(), cache_.end(), [](auto& known) { return !known.second.stays; }) <=
      MaxCacheNum)
    return;
  const auto access = [](const auto& known) { return known.second.stays ? INT64_MAX : known.second.access; };
  cache_.erase(std::min_element(cache_.begin(), cache_.end(),
                                [&](auto& left, auto& right) { return access(left) < access(right); }));
}
