#pragma once
#include <array>
#include <string>

#include "engine/ui/Controls.h"
#include "proto/account.fwd.h"
#include "ui/panel/DlgPanel.h"

// Small dialogs that contact others outside the game: the app store, Facebook, the support.

/// Asks the player to rate the game in the app store.
class RateDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, stars)
  ACTIONS(DlgPanel, OnRate)
  std::vector<Ref<Node>> stars;  ///< appear one after another

  void OnRate();

 protected:
  void Init() override;
};

/// A highlight of the last match, with the button that shares it.
class ShareDlgItem : public Component {
 public:
  FIELDS(Component, text, share)
  ACTIONS(Component, OnShare)
  Ref<Label> text;
  Ref<Button> share;

  void UpdateUI(int shareContentId);  ///< id of `ShareData`; -1 hides the item
  void OnShare();

 private:
  int shareId_ = -1;
};

/// Offers to share one or two highlights of the last match with friends.
class ShareDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, items)
  std::array<Ref<ShareDlgItem>, 2> items;
  void ShowIn(float duration) override { ShowIn(duration, {0, -1}); }
  /// `sharedIds`: ids of `ShareData`; -1: none.
  void ShowIn(float duration, std::pair<int, int> sharedIds);
};

/// Sends the player's report to the support.
class SupportDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, mainContent, infoContent, emailInput, titleInput, contentInput, errorLabel, device)
  ACTIONS(DlgPanel, OnShowInfo, OnCloseInfo, OnSend)
  Ref<Node> mainContent, infoContent;
  Ref<Input> emailInput, titleInput, contentInput;
  Ref<Label> errorLabel, device;

  void OnShowInfo() { ShowInfo(true); }
  void OnCloseInfo() { ShowInfo(false); }
  void OnSend();
  /// `request`: the report that the server answers; null if it isn't known.
  void OnResponse(int result, const CCSupportRequest* request);
  /// On the information page, goes back to the report, whose text stays. Otherwise closes the dialog.
  bool IOnBackHide() override;
  static bool CheckEmailValid(std::string_view address);

 protected:
  void Init() override;

 private:
  void ShowInfo(bool isVisible);
  void ShowMessage(const std::string& text, bool isError);
  void ShowThanks();
  void AnimateDots();

  bool isSending_ = false;
  std::string sentReport_;      ///< the last report since the dialog was opened; empty: none
  std::string acceptedReport_;  ///< the last report that the server has accepted
  int dots_ = 0;                ///< dots after "Reporting.", animated: 0 to 2
  Tween dotsAnimation_, timeout_;
};
