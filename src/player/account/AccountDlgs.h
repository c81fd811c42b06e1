#pragma once
#include <memory>

#include "engine/ui/Controls.h"
#include "proto/account.fwd.h"
#include "ui/Countdown.h"
#include "ui/avatar/AvatarCtr.h"
#include "ui/panel/DlgPanel.h"
#include "ui/prompts/AskDlgs.h"

/// Shows an account: avatar, name, coins and gems.
class AccountInfoCtr : public Component {
 public:
  FIELDS(Component, avatar, facebookFlag, nameLabel, coinLabel, gemLabel)
  Ref<AvatarCtr> avatar;
  Ref<Node> facebookFlag;
  Ref<Label> nameLabel, coinLabel, gemLabel;

  void UpdateUI(const PlayerData& player);
  void UpdateUI(const std::string& name, int64_t coin, int64_t gem);  ///< the avatar and the flag stay
};

/// Deletes the account. The player has to type the word DELETE and then to confirm.
class DelAccountDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, account, tip1, tip2, tip3, uiInput, deleteAccountBtn)
  Ref<AccountInfoCtr> account;
  Ref<Label> tip1, tip2, tip3;
  Ref<Input> uiInput;
  Ref<Button> deleteAccountBtn;

  void Create() override;

 protected:
  void Init() override;

 private:
  bool HasTypedDelete() const;
  void OnDeleteAccount();
  void OnConfirmOK();
  static void FinishDeletion();
};

/// Opens when the Facebook user already has an account in this game, and asks whether the player wants to
/// continue with that account. If that account is being deleted, the player can cancel the deletion by
/// continuing with it.
class RecoverAccountDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, account, tip1, tip2, recoverBtn, cancelDeletionBtn, cancelBtn, timeLeft)
  Ref<AccountInfoCtr> account;
  Ref<Label> tip1, tip2;
  Ref<Button> recoverBtn, cancelDeletionBtn, cancelBtn;
  Ref<Countdown> timeLeft;  ///< until that account is deleted

  using DlgPanel::ShowIn;
  /// `ok` is called if the player chooses the account of the Facebook user.
  void ShowIn(float duration, std::shared_ptr<const CCFacebookLinkResponse> res, Callback ok);
  void Create() override;

 protected:
  void Init() override;

 private:
  void OnRecover();
  std::shared_ptr<const CCFacebookLinkResponse> res_;
  Callback OkAction;
};

/// Suggests connecting to Facebook.
class FacebookDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, connect, dontShowAgain)
  Ref<Button> connect;
  Ref<Toggle> dontShowAgain;

  void Create() override;
  void OnClose() override;

 protected:
  void Init() override;

 private:
  void OnConnect();
};

/// Asks before a new Facebook login, after the player has cancelled an earlier login.
class FacebookLoginAuthDlgCtr : public ConfirmDlgCtr {};
