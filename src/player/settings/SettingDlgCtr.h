#pragma once
#include "data/records/SettingData.h"
#include "engine/ui/ScrollView.h"
#include "ui/MenuLink.h"
#include "ui/panel/DlgPanel.h"

/// The settings: switches, aiming speed and side of the power bar. Buttons lead to the account, the tutorial,
/// the support and the credits. The dialog opens over the menu and over a match. A change applies at once and
/// is stored with the player's other records.
class SettingDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, commonContent, creditsContent, scrollBarObj, list, musicBtn, soundBtn, vibrateBtn,
         notifyBtn, tapToAimBtn, disableChatBtn, disableGuideLineBtn, allowAddAsFriendBtn,
         showOnlineStatusBtn, cueSensitiveSlowBtn, cueSensitiveNormalBtn, cueSensitiveFastBtn,
         powerBarLeftBtn, powerBarRightBtn, connFacebookBtn, connFacebookLabel, tutorial_Btn, support_Btn,
         supportLabel, deleteAccountBtn, disconnectBtn, newsBtn, privacyBtn, termsBtn, shareBtn)
  ACTIONS(DlgPanel, OnTutorial, OnSupport, OnFacebook, OnDisconnect, OnDeleteAccount, OnCreadit,
          OnPrivacyPolicy, OnTermsOfService, OnShare, ViewVersionNew)

  Ref<Node> commonContent, creditsContent, scrollBarObj;
  Ref<ScrollView> list;
  Ref<Toggle> musicBtn, soundBtn, vibrateBtn, notifyBtn, tapToAimBtn, disableChatBtn, disableGuideLineBtn,
      allowAddAsFriendBtn, showOnlineStatusBtn;
  Ref<Toggle> cueSensitiveSlowBtn, cueSensitiveNormalBtn, cueSensitiveFastBtn;
  Ref<Toggle> powerBarLeftBtn, powerBarRightBtn;
  Ref<Button> connFacebookBtn, tutorial_Btn, support_Btn, deleteAccountBtn;
  Ref<Node> disconnectBtn;                   ///< only in the menu, while the account is linked
  Ref<Node> newsBtn;                         ///< only if the image with the version's news is available
  Ref<Node> privacyBtn, termsBtn, shareBtn;  ///< each only if it has a page to open
  Ref<Label> connFacebookLabel, supportLabel;

  void Create() override;
  /// Closes the dialog, also from the credits page.
  void OnClose() override;
  /// Called by the back key and by `OnClose`. The back key leads from the credits page to the settings, and
  /// closes the dialog only from there.
  bool IOnBackHide() override;
  void Refresh() override;
  void UpdateUI();  ///< leaves the credits page and shows the present settings

  void OnTutorial() { CloseAndOpen("tutorial"); }
  void OnSupport() { CloseAndOpen("support"); }
  void OnFacebook();
  void OnDisconnect();
  void OnDeleteAccount();
  void OnCreadit() { ShowCredits(true); }
  void ShowCredits(bool shown);
  void OnPrivacyPolicy();
  void OnTermsOfService();
  void OnShare();
  void ViewVersionNew();

 protected:
  void Init() override;

 private:
  void Bind(Toggle& button, bool SettingData::*setting, void (SettingDlgCtr::*onChanged)() = nullptr);
  void UpdateBtns();         ///< sets all toggles to the present settings
  void UpdateUI_BtnState();  ///< hides or disables the buttons that the player can't use now
  /// Closes this dialog, then opens a screen of the menu.
  void CloseAndOpen(ScreenName screen);
  void OnMusic();
  void OnNotification();
  void SendFriendOptions();
  void SetPowerBar(bool isLeft);

  std::vector<std::pair<Ref<Toggle>, bool SettingData::*>> switches_;  // each with the setting it changes
  bool isClosing_ = false;  // `OnClose` is running: `IOnBackHide` must close the dialog, not only the credits
};
