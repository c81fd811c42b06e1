/*
 * Runs the dialogs that delete an account, recover the one a Facebook user already has, and
 * suggest connecting to Facebook. The first two show an account on the same card, filled from the
 * local record or from a server answer. Each dialog connects its buttons in `Create` and fills its
 * controls in `Init`, so what `Init` reads must be stored before the dialog is shown. Deleting
 * passes through the typed word, a confirmation and the server's answer before local data is
 * touched.
 */
#include "player/account/AccountDlgs.h"

#include "core/log/Debuger.h"
#include "core/time/TimeUtil.h"
#include "core/util/StrUtil.h"
#include "core/values/Dsp.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "data/records/SettingData.h"
#include "net/NetMgr.h"
#include "platform/Platform.h"
#include "player/account/FacebookAccount.h"
#include "proto/account.h"
#include "proto/player.h"
#include "ui/host/DlgPanelCtr.h"
#include "ui/inf/NetWaiting.h"
#include "ui/prompts/FakeLoadingCtr.h"

// ---- the card

void AccountInfoCtr::UpdateUI(const std::string& name, int64_t coin, int64_t gem) {
  nameLabel->setText(name);
  coinLabel->setText(StrUtil::GetNumWithComma(coin));
  gemLabel->setText(StrUtil::GetNumWithComma(gem));
}

// Adds the flag and the avatar to what the other overload sets. A caller of that overload must set
// these two itself, as `RecoverAccountDlgCtr::Init` does.
void AccountInfoCtr::UpdateUI(const PlayerData& player) {
  UpdateUI(player.name, player.coin, player.gem);
  facebookFlag->setActive(player.other_data.linkFacebookState);
  avatar->UpdateUi(player);
  avatar->SetEnabled(true, /*clickEnabled=*/false);
}

// ---- deleting

void DelAccountDlgCtr::Create() {
  DlgPanel::Create();
  uiInput->onChange.connect(*this,
                            [this](const std::string&) { deleteAccountBtn->setClickable(HasTypedDelete()); });
  deleteAccountBtn->onClick.connect(*this, [this] { OnDeleteAccount(); });
}

bool DelAccountDlgCtr::HasTypedDelete() const {
  std::string typed = uiInput->text();
  // Only ASCII letters change case and nothing is trimmed: "Delete" passes, but "delete " with a
  // trailing space doesn't.
  for (char& c : typed)
    if (c >= 'a' && c <= 'z') c = char(c - 'a' + 'A');
  return typed == "DELETE";
}

void DelAccountDlgCtr::Init() {
  const PlayerData& self = GameData::Instance().playerData;
  uiInput->setText("");
  // Set directly, so that the button is off even if emptying the text doesn't trigger `onChange`.
  deleteAccountBtn->setClickable(false);
  tip1->setText(Dsp::DELETE_ACCOUNT_DLG_TIP1);
  tip2->setText(Dsp::DELETE_ACCOUNT_DLG_TIP2);
  tip3->setText(Dsp::DELETE_ACCOUNT_DLG_TIP3);
  constexpr float kTip1Y = 42, kTip1YWithoutTip2 = 14;
  const bool linked = self.other_data.linkFacebookState;
  tip2->node().setActive(linked);  // an account without a link can't be recovered
  // Without tip2, tip1 moves from 42 to 14.
  tip1->node().setY(linked ? kTip1Y : kTip1YWithoutTip2);
  account->UpdateUI(self);
}

void DelAccountDlgCtr::OnDeleteAccount() {
  if (!HasTypedDelete()) return;
  if (auto* question = DlgPanelCtr::Instance()->get<ConfirmDlgCtr>())
    question->ShowWarning(0.3f, Dsp::DELETE_ACCOUNT_CONFIRM_DLG_TITLE, Dsp::DELETE_ACCOUNT_CONFIRM_DLG_TIP1,
                          [this] { OnConfirmOK(); });
}

void DelAccountDlgCtr::OnConfirmOK() {
  // Without a connection, the request would wait for the next login, when the player may have changed their
  // mind.
  if (!NetMgr::Instance().IsLoginSuccessed()) return Platform::ToastShort(Dsp::ERROR_NONET);
  NetWaiting::Show(*this);
  // Handles the answer even if this dialog has closed: the account is deleted in any case.
  NetMgr::Instance().DeleteAccountRequest([dialog = Ref<DelAccountDlgCtr>(this)](int result) {
    Debuger::Log("DelAccountDlgCtr", "result: {}", result);
    // The dialog may be gone by now, so `dialog` must be tested before use. The steps below don't
    // need it.
    if (dialog) NetWaiting::Hide(*dialog);
    if (result != Var::RESULT_OK) return Platform::ToastShort("Your account has not been deleted.");
    FinishDeletion();
  });
}

// Static, because it also runs when the dialog no longer exists. Call it only after the server has
// confirmed, since it removes the local data.
void DelAccountDlgCtr::FinishDeletion() {
  GameData::Instance().DeleteCurruntAccountData();
  auto* dialog = DlgPanelCtr::Open<ResultDlgCtr>(0.3f, Dsp::DELETE_ACCOUNT_RESULT_DLG_TITLE,
                                                 Dsp::DELETE_ACCOUNT_RESULT_DLG_TIP1);
  // The account is gone. So the game must start again, however the player closes the dialog.
  dialog->callBack_HideOver = [] { DlgPanelCtr::Open<FakeLoadingCtr>(3.0f); };
}

// ---- recovering

void RecoverAccountDlgCtr::Create() {
  DlgPanel::Create();
  recoverBtn->onClick.connect(*this, [this] { OnRecover(); });
  // Both buttons do the same. `Init` shows only the one that fits the state of the account.
  cancelDeletionBtn->onClick.connect(*this, [this] { OnRecover(); });
  cancelBtn->onClick.connect(*this, [this] { OnClose(); });
}

void RecoverAccountDlgCtr::ShowIn(float duration, std::shared_ptr<const CCFacebookLinkResponse> res,
                                  Callback ok) {
  // Both members must be set before the dialog is shown, because `Init` reads `res_`.
  res_ = std::move(res);
  OkAction = std::move(ok);
  ShowIn(duration);
}

void RecoverAccountDlgCtr::Init() {
  // The inherited `ShowIn` can show the dialog without an answer.
  if (!res_) return;
  const CCPlayer& player = res_->player();
  const bool linked = player.other_data().link_facebook_state(), deleting = res_->is_deleting();
  account->UpdateUI(player.name(), player.coin(), player.gem());
  account->facebookFlag->setActive(linked);
  account->avatar->UpdateUi(player.id(), player.face_book_id(), player.icon_id(), player.icon_frame_id(),
                            linked);
  account->avatar->SetEnabled(true, /*clickEnabled=*/false);
  tip1->setText(deleting ? Dsp::RECOVER_ACCOUNT_DLG_TIP1_1 : Dsp::RECOVER_ACCOUNT_DLG_TIP1_2);
  tip2->setText(Dsp::RECOVER_ACCOUNT_DLG_TIP2);
  recoverBtn->node().setActive(!deleting);
  cancelDeletionBtn->node().setActive(deleting);
  // The countdown of an earlier showing may have turned the button off.
  cancelDeletionBtn->setClickable(true);
  timeLeft->node().setActive(deleting);
  // The remaining time is added to the server's clock, so a wrong device clock doesn't matter.
  // With 60000 ms left, the button goes dead one minute from now.
  if (deleting)
    timeLeft->CountDownTo(TimeUtil::CurrentTimeMills_Server() + res_->deleting_left_mills(),
                          [this] { cancelDeletionBtn->setClickable(false); });
}

void RecoverAccountDlgCtr::OnRecover() {
  // Taken out before closing, so a second click finds an empty callback and can't switch accounts
  // twice.
  const Callback ok = std::exchange(OkAction, nullptr);
  OnClose();
  if (ok) ok();
}

// ---- connecting

void FacebookDlgCtr::Create() {
  DlgPanel::Create();
  connect->onClick.connect(*this, [this] { OnConnect(); });
}

void FacebookDlgCtr::Init() {
  // Restores the stored choice without running the toggle's change handlers.
  dontShowAgain->set(GameData::Instance().settingData.facebookDlgDontShow, /*notify=*/false);
}

void FacebookDlgCtr::OnClose() {
  GameData::Instance().settingData.facebookDlgDontShow = dontShowAgain->on;
  DlgPanel::OnClose();
}

void FacebookDlgCtr::OnConnect() {
  // `Connect` may open a dialog of its own, so it waits until this one is hidden. Set it before
  // closing starts.
  callBack_HideOver = [] { FacebookAccount::Connect(); };
  DlgPanel::OnClose();  // unlike this class's `OnClose`, doesn't store `dontShowAgain`
}
