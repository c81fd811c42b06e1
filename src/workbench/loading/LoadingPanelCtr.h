#pragma once
#include <functional>
#include <string>

#include "ui/LoadingView.h"

/// A loading screen that asks how to log in when loading is complete.
class LoadingPanelCtr : public Component {
 public:
  FIELDS(Component, view, spinner, facebook, guest, notAgain)
  ACTIONS(Component, LoginWithFacebook, LoginAsGuest)
  Ref<LoadingView> view;
  Ref<Node> spinner, facebook, guest;
  Ref<Toggle> notAgain;  ///< "don't ask again"; stored in PlayerData, but nothing reads it yet

  void Show();
  void Hide() { node().setActive(false); }
  void UpdateUI_Progress(float value);
  /// Shows the buttons for both kinds of login. `afterLogin` runs after the player has logged in.
  void LoadFinished(std::function<void()> afterLogin);
  void LoginWithFacebook();
  void LoginAsGuest();

  const std::string& FacebookId() const { return facebookId; }
  const std::string& FacebookToken() const { return facebookToken; }
  /// Not used yet.
  bool IsLinkedAfterLogin() const { return isLinkedAfterLogin; }
  void IsLinkedAfterLogin(bool isLinked) { isLinkedAfterLogin = isLinked; }

 private:
  void ShowLogins(bool shown);
  void SaveDoNotAskAgain();
  std::function<void()> afterLogin_;
  std::string facebookId, facebookToken;
  bool isLinkedAfterLogin = false;
};

/// Simulates loading, for the demo: fills the progress bar, then shows the login buttons.
class LoadingSample : public Component {
 public:
  FIELDS(Component, panel, seconds)
  Ref<LoadingPanelCtr> panel;
  float seconds = 3;
  void Start() override { panel->Show(); }
  void Update(float dt) override;

 private:
  float time_ = 0;
};
