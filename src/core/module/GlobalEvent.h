#pragma once
#include "core/base/Notice.h"

/// What happens to the whole application. Listeners end with their owners.
struct GlobalEvent {
  static inline Notice<> onLoginSuccess;  ///< each successful login, reconnections too
  static inline Notice<> onEnterMenuScene;
  static inline Notice<> onFacebookConnected;  ///< the account was linked
  static inline Notice<> onLogout;
  /// One account has taken another's place: features forget the old one's things. Not at the very first
  /// login: what was earned before it stays.
  static inline Notice<> onAccountChanged;
  static inline Notice<> onUpdateVipData;
  static inline Notice<> onLevelUpgraded;      ///< the level-up dialog after a match has closed
  static inline Notice<int, int> onPurchased;  ///< kind (Var::ITEM_TYPE_...) and id of what was bought

  /// On logout: forgets the listeners of login, menu, Facebook and logout. Those who live on add themselves
  /// again.
  static void Release() {
    onLoginSuccess.RemoveAllListeners();
    onEnterMenuScene.RemoveAllListeners();
    onFacebookConnected.RemoveAllListeners();
    onLogout.RemoveAllListeners();
  }
};
