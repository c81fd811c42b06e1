#pragma once
#include <functional>
#include <list>
#include <map>
#include <memory>
#include <string>

#include "core/base/ServiceModule.h"
#include "engine/base/Loop.h"
#include "engine/base/Signal.h"
#include "engine/draw/Texture.h"

/// Downloads the Facebook images of players, one at a time, rounds their corners and caches them.
class AvatarMgr : public ServiceModule<AvatarMgr>, public Alive {
 public:
  static constexpr int DefaultAvatarSize = 120, MaxCacheNum = 15, MaxReDownloadTimes = 5;
  static constexpr float ReDownloadInterval = 10;  ///< seconds until an image is requested again

  using DownloadAvatarCallback = std::function<void(std::shared_ptr<Texture> image)>;
  /// Calls `callback` with the image: at once if it is cached, otherwise after the download. Null: there is
  /// no image. Doesn't call it after `owner` has been destroyed.
  void DownloadAvatar(const std::string& uid, const std::string& fbId, const Alive& owner,
                      DownloadAvatarCallback callback);

  /// Friends' images always stay in the cache. FriendMgr sets this function.
  std::function<bool(const std::string& uid)> IsFriend = [](auto&) { return false; };
  std::string GetUrl(const std::string& fbId) const;  ///< "" without an image server or a Facebook id

 private:
  struct AvatarInfo {
    std::string uid, url;
    int times = 0;  // how often the download was started
    Signal<std::shared_ptr<Texture>> onFinished;
  };
  struct CachedImage {
    std::shared_ptr<Texture> image;
    int64_t lastAccess = 0;  // value of `accessCount_` at the last request
    bool isPermanent = false;
  };
  void DownloadNext();
  void OnAvatarDownloaded(const std::string& uid, const Pixels& avatar);
  void FinishFirst(std::shared_ptr<Texture> image);  ///< ends the first request in the queue
  void AddToCache(const std::string& uid, std::shared_ptr<Texture> image);

  std::list<AvatarInfo> queue_;  // the first is being downloaded
  std::map<std::string, CachedImage> cache_;
  int64_t accessCount_ = 0;
  Handle retry_;  // starts the download again after `ReDownloadInterval`
};
