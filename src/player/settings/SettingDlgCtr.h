#pragma once
#include "data/records/SettingData.h"
#include "engine/ui/ScrollView.h"
#include "ui/MenuLink.h"
#include "ui/panel/DlgPanel.h"

/// What the player may set: switches, aiming speed, side of the power bar; and the ways to account, tutorial,
/// support and credits. Opens over the menu and over a match. What is set counts at once and is stored with
/// the player's other records.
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
  Ref<Node> disconnectBtn;                   ///< only while the account is linked
  Ref<Node> newsBtn;                         ///< only while there is a picture of what is new
  Ref<Node> privacyBtn, termsBtn, shareBtn;  ///< only with a page that they open
  Ref<Label> connFacebookLabel, supportLabel;

  void Create() override;
  /// The cross: from the credits too.
  void OnClose() override;
  /// From the credits one step back.
  bool IOnBackHide() override;
  void Refresh() override;
  void UpdateUI();

  void OnTutorial() { LeaveFor("tutorial"); }
  void OnSupport() { LeaveFor("support"); }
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
  void Bind(Toggle& button, bool SettingData::*setting, void (SettingDlgCtr::*then)() = nullptr);
  void UpdateBtns();
  void UpdateUI_BtnState();
  /// Opens a screen of the menu once this dialog has gone.
  void LeaveFor(ScreenName door);
  void OnMusic();
  void OnNotification();
  void SendFriendOptions();
  void SetPowerBar(bool left);

  std::vector<std::pair<Ref<Toggle>, bool SettingData::*>> switches_;  // each with what it sets
  bool closes_ = false;
};
