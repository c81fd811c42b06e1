/*
 * Fetches avatar images through a queue and a cache. `DownloadAvatar` answers from the cache or
 * adds a request, and `DownloadNext` starts the request at the front and a timer that repeats it.
 * A usable image, or too many attempts, leads to `FinishFirst`, which stores the result, calls the
 * waiting callbacks and goes on with the queue.
 */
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
  // "a b/c" becomes "a%20b%2Fc". The cast to `uint8_t` keeps bytes above 127 from being formatted
  // as negative numbers.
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
  // A cached null counts as an answer, too.
  if (const auto cached = cache_.find(uid); cached != cache_.end()) {
    cached->second.lastAccess = ++accessCount_;
    return callback(cached->second.image);
  }
  const std::string url = GetUrl(fbId);
  // Nothing is cached here, so a later request can succeed once there is a URL.
  if (url.empty()) return callback(nullptr);
  // Requests for the same player share one download, and each adds its own callback.
  auto entry = std::find_if(queue_.begin(), queue_.end(), [&](auto& info) { return info.uid == uid; });
  const bool isNew = entry == queue_.end();
  if (isNew) entry = queue_.insert(queue_.end(), AvatarInfo{.uid = uid, .url = url});
  entry->onFinished.connect(owner, std::move(callback));
  // If other requests are ahead, `FinishFirst` starts this one when its turn comes.
  if (isNew && queue_.size() == 1) DownloadNext();
}

void AvatarMgr::DownloadNext() {
  retry_.stop();
  if (queue_.empty()) return;
  AvatarInfo& request = queue_.front();
  // Five attempts are made, and the sixth call gives up, about 50 seconds after the first.
  if (++request.times > MaxReDownloadTimes) {
    Debuger::Log(kTag, "{}'s avatar was downloaded over {} times, give up.", request.uid, MaxReDownloadTimes);
    return FinishFirst(nullptr);
  }
  AssetUpdateManager::Instance().DownloadAvatar(
      request.uid, request.url,
      [this](const std::string& uid, const Pixels& avatar) { OnAvatarDownloaded(uid, avatar); });
  retry_ = loop().start(*this, [this, hasWaited = false]() mutable {
    if (!std::exchange(hasWaited, true)) return Wait::forSeconds(ReDownloadInterval);
    AssetUpdateManager::Instance().StopDownloadAvatar();
    DownloadNext();
    return Wait::done();
  });
}

void AvatarMgr::OnAvatarDownloaded(const std::string& uid, const Pixels& avatar) {
  constexpr int kMinSize = 30, kCutRadius = 18;
  // Ignores an image that is late or too small. `retry_` then starts the current download again.
  if (queue_.empty() || queue_.front().uid != uid || std::min(avatar.width, avatar.height) < kMinSize) return;
  // Scales before cutting, so the corner radius is 18 pixels of the final image, whatever the size
  // of the download.
  FinishFirst(Texture::make(CutTexture(ScaleTexture(avatar, DefaultAvatarSize), kCutRadius)));
}

void AvatarMgr::FinishFirst(std::shared_ptr<Texture> image) {
  // Moved out of the queue, because the uid and the callbacks are needed after `pop_front`. The
  // image is cached before the callbacks run, so they can already request it.
  const AvatarInfo finished = std::move(queue_.front());
  queue_.pop_front();
  AddToCache(finished.uid, image);
  finished.onFinished(image);
  DownloadNext();
}

/// Adds an image to the cache. If the cache is full, removes the image that was not requested for the longest
/// time. After a failed download, stores null, so that the next request doesn't repeat it.
void AvatarMgr::AddToCache(const std::string& uid, std::shared_ptr<Texture> image) {
  const bool isPermanent = uid == GameData::Instance().playerData.id || IsFriend(uid);
  cache_[uid] = {std::move(image), ++accessCount_, isPermanent};
  const auto removableCount =
      std::count_if(cache_.begin(), cache_.end(), [](auto& cached) { return !cached.second.isPermanent; });
  // Each call adds at most one image, so removing one is enough.
  if (removableCount <= MaxCacheNum) return;
  const auto lastAccess = [](const auto& cached) {
    // The largest value keeps permanent images from being chosen. At this point there are more
    // than `MaxCacheNum` others, so one of those is found.
    return cached.second.isPermanent ? INT64_MAX : cached.second.lastAccess;
  };
  cache_.erase(std::min_element(cache_.begin(), cache_.end(),
                                [&](auto& a, auto& b) { return lastAccess(a) < lastAccess(b); }));
}
