#pragma once
#include <memory>

#include "engine/ui/Controls.h"
#include "proto/account.fwd.h"
#include "ui/Countdown.h"
#include "ui/avatar/AvatarCtr.h"
#include "ui/panel/DlgPanel.h"
#include "ui/prompts/AskDlgs.h"

/// A card that shows which account is meant.
class AccountInfoCtr : public Component {
 public:
  FIELDS(Component, avatar, facebookFlag, nameLabel, coinLabel, gemLabel)
  Ref<AvatarCtr> avatar;
  Ref<Node> facebookFlag;
  Ref<Label> nameLabel, coinLabel, gemLabel;

  void UpdateUI(const PlayerData& player);
  void UpdateUI(const std::string& name, int64_t coin, int64_t gem);
};

/// Leaving for good. The word DELETE has to be typed, and then comes one more question.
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
  bool IsTyped() const;
  void OnDeleteAccount();
  void OnConfirmOK();
  static void Deleted();
};

/// A Facebook account has a game of its own: which one goes on?
class RecoverAccountDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, account, tip1, tip2, recoverBtn, cancelDeletionBtn, cancelBtn, timeLeft)
  Ref<AccountInfoCtr> account;
  Ref<Label> tip1, tip2;
  Ref<Button> recoverBtn, cancelDeletionBtn, cancelBtn;
  Ref<Countdown> timeLeft;  ///< until it is gone

  using DlgPanel::ShowIn;
  void ShowIn(float duration, std::shared_ptr<const CCFacebookLinkResponse> res, Callback ok);
  void Create() override;

 protected:
  void Init() override;

 private:
  void OnRecover();
  std::shared_ptr<const CCFacebookLinkResponse> res_;
  Callback OkAction;
};

/// Invites to connect.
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

/// Before a new login at Facebook, when the permission was refused once.
class FacebookLoginAuthDlgCtr : public ConfirmDlgCtr {};
