#pragma once
#include <string>
#include <string_view>

/// Whether this version of the game may go on with the server's. The login answer brings Var::version_state
/// and the server's newest version.
struct VersionMgr {
  /// A new one also ends the list in VersionMgr.cpp, and is what Platform::GetClientVersion says by itself.
  static constexpr const char *CLIENT_VERSION = "2.2.5", *CLIENT_SUB_CODE = "0";
  static inline std::string SERVER_VERSION = CLIENT_VERSION;
  static inline bool IS_FORCE_UPDATE = false;  ///< the update dialogs then offer no way round

  /// Place among all versions; -1 and the largest number for unknown ones. The server's count started one
  /// version earlier, so the same version has a higher code there.
  static int ClientVersionCode();
  static int ServerVersionCode();

  /// Whether the server is of that version, "1.3.1", or a later one.
  static bool IsServerFrom(std::string_view version);

  /// False when the player must update; decides IS_FORCE_UPDATE.
  static bool CheckVersionVaild();
  /// An update exists but may wait.
  static bool CheckVersionCompatitable();
  static bool IsBestVersion();
  static bool IsVersionValid();  ///< by the state alone
};
