#pragma once
#include "core/base/Notice.h"

/// Events of the whole application. A listener ends when its owner is destroyed.
struct GlobalEvent {
  /// Invoked after each login, also when reconnecting, and after the account was linked to Facebook.
  static inline Notice<> onLoginSuccess;
  static inline Notice<> onEnterMenuScene;
  static inline Notice<> onFacebookConnected;  ///< linked, or switched to the account of the Facebook user
  static inline Notice<> onLogout;
  /// The player has switched to another account: features must clear the old account's data. Not invoked at
  /// the very first login, because the player keeps what was earned before it.
  static inline Notice<> onAccountChanged;
  static inline Notice<> onUpdateVipData;
  static inline Notice<> onLevelUpgraded;      ///< the player has closed the level-up dialog after a match
  static inline Notice<int, int> onPurchased;  ///< kind (Var::ITEM_TYPE_...) and id of what was bought

  /// Removes the listeners of login, menu, Facebook and logout. Called when the player logs out. Objects that
  /// continue to exist must add their listeners again.
  static void Release() {
    onLoginSuccess.RemoveAllListeners();
    onEnterMenuScene.RemoveAllListeners();
    onFacebookConnected.RemoveAllListeners();
    onLogout.RemoveAllListeners();
  }
};
