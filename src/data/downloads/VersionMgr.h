#pragma once
#include <string>
#include <string_view>

/// Knows whether this version of the game still works with the server. The login's answer contains
/// Var::version_state and the newest version that the server knows.
struct VersionMgr {
  /// A new version must also be added to the list in VersionMgr.cpp and to Platform::GetClientVersion.
  static constexpr const char *CLIENT_VERSION = "2.2.5", *CLIENT_SUB_CODE = "0";
  static inline std::string SERVER_VERSION = CLIENT_VERSION;
  static inline bool IS_FORCE_UPDATE = false;  ///< the update dialogs can't be skipped

  /// The version's position in the list of all versions; for an unknown version -1 (client) or INT_MAX
  /// (server). The client's positions count from the second version. So the same version has a server code
  /// that is higher by 1 than its client code.
  static int ClientVersionCode();
  static int ServerVersionCode();

  /// Returns whether the server has this version, such as "1.3.1", or a later version.
  static bool IsServerAtLeast(std::string_view version);

  /// Returns false if the player must update the game. Sets IS_FORCE_UPDATE.
  static bool CheckVersionVaild();
  /// Returns whether there is an update that the player may install later. If so, clears IS_FORCE_UPDATE.
  static bool CheckVersionCompatitable();
  static bool IsBestVersion();   ///< the server offers no update
  static bool IsVersionValid();  ///< checks Var::version_state only
};
