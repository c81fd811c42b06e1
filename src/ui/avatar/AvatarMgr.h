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

/// The pictures that players have at Facebook: fetched one at a time, cut round, and kept while they are
/// looked at.
class AvatarMgr : public ServiceModule<AvatarMgr>, public Alive {
 public:
  static constexpr int DefaultAvatarSize = 120, MaxCacheNum = 15, MaxReDownloadTimes = 5;
  static constexpr float ReDownloadInterval = 10;  ///< seconds until a picture is asked for once more

  using DownloadAvatarCallback = std::function<void(std::shared_ptr<Texture> picture)>;
  /// At once when the picture is known, else later; empty when there is none. Ends with `owner`.
  void DownloadAvatar(const std::string& uid, const std::string& fbId, const Alive& owner,
                      DownloadAvatarCallback callback);

  /// The pictures of friends are kept for good; who knows the friends says so.
  std::function<bool(const std::string& uid)> IsFriend = [](auto&) { return false; };
  std::string GetUrl(const std::string& fbId) const;  ///< "" when nobody here has pictures

 private:
  struct AvatarInfo {
    std::string uid, url;
    int times = 0;
    Signal<std::shared_ptr<Texture>> asked;
  };
  struct Known {
    std::shared_ptr<Texture> picture;
    int64_t access = 0;
    bool stays = false;
  };
  void DownloadNext();
  void OnAvatarDownloaded(const std::string& uid, const Pixels& avatar);
  void Finish(std::shared_ptr<Texture> picture);  ///< the first of the queue
  void Keep(const std::string& uid, std::shared_ptr<Texture> picture);

  std::list<AvatarInfo> queue_;
  std::map<std::string, Known> cache_;
  int64_t accesses_ = 0;
  Handle again_;
};
