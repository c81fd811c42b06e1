#pragma once
#include <map>
#include <vector>

#include "engine/base/Ref.h"
#include "platform/Host.h"

/// The desktop's stand-in for a phone. Its settings stand in settings.json of the data folder, all optional:
///   { "server": "play.example.org:5679",      // or --server host:port; without one the game stays offline
///     "log": true,                             // or --log: everything goes to a file in DebugerLog/ there
///     "apiLevel": 7,                           // from 9 on, Facebook and videos are offered
///     "pages": { "rate": "https://...", "update": "...", "moreGames": "...", "share": "...", "otherGame":
///     "..." },
///     "adEvents": "https://...",               // who hears how adverts do; nobody without it
///     "uploadToCustom": true, "uploadToFirebase": true }   // whether those there, or an analytics SDK, may
/// facebook.json beside it plays Facebook, for development; without it there is none:
///   { "id": "77", "name": "Ida", "token": "...", "answer": "linked",     // or "cancelled", "failed"
///     "friends": [{ "id": "78", "name": "Jon" }] }
/// For a game that plays on its own machine: --web ADDRESS, --authority FILE (whose servers to trust
/// besides), and --stand-ins; see Platform.
class DesktopHost : public Host, public Alive {
 public:
  explicit DesktopHost(const std::vector<std::string>& arguments = {});
  std::optional<HostValue> Call(std::string_view method, std::span<const HostValue> arguments) override;

 private:
  void ReadSettings();
  static void StartLog();
  void SetServer(const std::string& hostAndPort);
  std::string PageOf(std::string_view name) const;  ///< "" when the settings name none
  void OpenPage(std::string_view name);
  void SendIp();
  bool Facebook(std::string_view method);  ///< false: nothing of Facebook

  std::string server_, web_, adEvents_;
  bool hasStandIns_ = false, uploadToCustom_ = true, uploadToFirebase_ = true;
  int32_t port_ = 5678, apiLevel_;
  std::map<std::string, std::string, std::less<>> pages_;
};
