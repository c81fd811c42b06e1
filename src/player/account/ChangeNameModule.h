#pragma once
#include "core/module/BusinessModule.h"

/// Changes the player's name. When a guest connects to Facebook, "guest" in the name becomes "FB". Then the
/// game offers the Facebook name. During the tutorial, the player gets the Facebook name without a question.
class ChangeNameModule : public BusinessModule {
 public:
  void Create(const Args& args) override;
  /// Returns whether the name has only English letters, digits and spaces, and isn't blank.
  static bool CanChangeName(std::string_view srcName);
  /// Changes the name in the player's record and on the server.
  static void Rename(const std::string& name);

 private:
  void OnLoginSuccess();
  void OfferFacebookName(const std::string& name);
  bool hasConnectedFacebook_ = false;  ///< the account was linked since the last login
};
