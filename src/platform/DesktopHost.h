#pragma once
#include <map>
#include <vector>

#include "engine/base/Ref.h"
#include "platform/Host.h"

/// The desktop's stand-in for a phone. The game's addresses stand in assets/host.json; settings.json of the
/// data folder may say otherwise for one player, and more. Everything is optional:
///   { "server": "play.example.org:5679",   // or --server; without one the game stays offline
///                                          // Always with its port; 5678 is the one without encryption
///     "pictures": "https://...",           // where the pictures of players with Facebook are, or --web
///     "adEvents": "https://...",           // who hears how adverts do; nobody without it
///     "pages": {                           // a link without an https address is not shown
///       "rate": "https://...",             // RATE, after the first win
///       "update": "https://...",           // UPDATE, when there is a newer version
///       "moreGames": "https://...",        // "More games", in the menu and when one leaves
///       "share": "https://...",            // Share, in the settings
///       "PrivacyPolicyUrl": "https://...", "TermsOfServiceUrl": "https://...",   // there too
///       "otherGame": "https://..." },      // a card of the menu; no game is named for it yet
///     "log": true,                         // or --log: everything goes to a file in DebugerLog/ there
///     "apiLevel": 7,                       // from 9 on, Facebook and videos are offered
///     "uploadToCustom": true, "uploadToFirebase": true }   // may adEvents, or an analytics SDK, be told?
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
  std::string PageOf(std::string_view method) const;  ///< what it opens; "" without an address
  void OpenPage(const std::string& page);
  void SendIp();
  bool Facebook(std::string_view method);  ///< false: nothing of Facebook

  std::string server_, web_, pictures_, adEvents_;
  bool hasStandIns_ = false, uploadToCustom_ = true, uploadToFirebase_ = true;
  int32_t port_ = 5678, apiLevel_;
  std::map<std::string, std::string, std::less<>> pages_;
};
