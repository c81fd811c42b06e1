#pragma once
#include <map>
#include <vector>

#include "engine/base/Ref.h"
#include "platform/Host.h"

/// The host on a desktop. assets/host.json contains the addresses that the game uses. A settings.json in the
/// data folder can replace them for one player, and can contain more. All entries are optional:
///   { "server": "play.example.org:5679",   // or --server; without a server, the game stays offline
///                                          // The port is required. On port 5678 there is no encryption
///     "pictures": "https://...",           // images of players who use Facebook; or --web
///     "adEvents": "https://...",           // receives the events of ads; without it they are not sent
///     "pages": {                           // a button without an https address is hidden
///       "rate": "https://...",             // RATE, after the first win
///       "update": "https://...",           // UPDATE, when there is a newer version
///       "moreGames": "https://...",        // "More games", in the menu and in the exit dialog
///       "share": "https://...",            // Share, in the settings
///       "PrivacyPolicyUrl": "https://...", "TermsOfServiceUrl": "https://...",   // also in the settings
///       "otherGame": "https://..." },      // this company's other game; not used yet
///     "log": true,                         // or --log: writes a log file to DebugerLog/ in the data folder
///     "apiLevel": 7,                       // from 9 on, there are buttons for video ads
///     "uploadToCustom": true,              // sends the events of ads to "adEvents"
///     "uploadToFirebase": true }           // keeps the events of ads in a list in memory
/// A facebook.json in the data folder simulates Facebook, for development. Without it there is no Facebook:
///   { "id": "77", "name": "Ida", "token": "...", "answer": "linked",     // or "cancelled", "failed"
///     "friends": [{ "id": "78", "name": "Jon" }] }
/// Options for a game with a server on the same machine: --web ADDRESS, --authority FILE (a further
/// certificate authority to trust), and --stand-ins (see `Platform::HasStandIns`).
class DesktopHost : public Host, public Alive {
 public:
  explicit DesktopHost(const std::vector<std::string>& arguments = {});
  std::optional<HostValue> Call(std::string_view method, std::span<const HostValue> arguments) override;

 private:
  void ReadSettings();
  static void StartLog();
  void SetServer(const std::string& hostAndPort);
  /// Returns the https address that the method opens; "" if there is none.
  std::string PageOf(std::string_view method) const;
  void OpenPage(const std::string& address);
  void SendIp();
  /// Links and unlinks a Facebook user, and sends their friends. Returns false for all other methods.
  bool HandleFacebook(std::string_view method);

  std::string server_, pictures_, adEvents_;
  std::string web_;  // the argument of --web: replaces `pictures_` and `adEvents_`
  bool hasStandIns_ = false, uploadToCustom_ = true, uploadToFirebase_ = true;
  int32_t port_ = 5678, apiLevel_;
  std::map<std::string, std::string, std::less<>> pages_;
};
