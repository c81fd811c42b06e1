#pragma once
#include "core/module/BusinessModule.h"

/// The player's name. A guest who connects to Facebook is a guest no longer: the name says so, and the one
/// from there is offered.
class ChangeNameModule : public BusinessModule {
 public:
  void Create(const Args& args) override;
  /// Only letters, digits and blanks, and at least one of them.
  static bool CanChangeName(std::string_view srcName);
  /// Here and on the server.
  static void Rename(const std::string& name);

 private:
  void OnLoginSuccess();
  void Offer(const std::string& name);
  bool facebookConnected_ = false;  ///< since the last login
};
