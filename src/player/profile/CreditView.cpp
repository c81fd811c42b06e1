/*
 * Lets the player rate the opponent after a match, and shows what the opponent's like has brought.
 * The buttons of the bar act through `CreditModule` and `FriendMgr`, and the check marks also
 * serve as the memory of what has been tapped. The report dialog receives the opponent's id and
 * name when it opens, and tells the bar when a report has been submitted. The explanation dialog
 * only highlights the label of the player's own level.
 */
#include "player/profile/CreditView.h"

#include <fmt/format.h>

#include <algorithm>

#include "core/module/ModuleManager.h"
#include "data/GameData.h"
#include "data/match/PoolData.h"
#include "engine/base/Utf8.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/UiTweens.h"
#include "player/friends/FriendMgr.h"
#include "player/profile/CreditModule.h"
#include "ui/UIMsgBox.h"
#include "ui/host/DlgPanelCtr.h"

namespace {
const PlayerData& Opponent() { return GameData::Instance().poolData.GetOppoData(); }
CreditModule* Module() { return ModuleManager::Instance().GetModule<CreditModule>(); }
constexpr float kHiddenX = 260;  // x of the reward before it slides in
}  // namespace

void CreditView::Create() {
  like->onClick.connect(*this, [this] { OnLike(); });
  addFriend->onClick.connect(*this, [this] { OnAddFriend(); });
  report->onClick.connect(*this,
                          [] { DlgPanelCtr::Open<ReportDlgCtr>(0.5f, Opponent().id, Opponent().name); });
}

void CreditView::Show() {
  ShowAsInLayout(node());
  // Ends a fade-out that may still be running; its last step would switch the node off again.
  fade_.kill();
  fade_ = tween(*this, alpha(*bar), 1.0f, 0.4f).from(0.0f);
  liked->setActive(false);
  added->setActive(false);
  reward->setActive(false);
  addFriend->node().setActive(Opponent().AllowAddAsFriend &&
                              !FriendMgr::Instance().IsFriendOrRequestedAdd(Opponent().id));
}

void CreditView::Hide() {
  fade_.kill();
  fade_ = tween(*this, alpha(*bar), 0.0f, 0.4f).then([this] { node().setActive(false); });
}

void CreditView::OnLike() {
  // The check mark is the only record of the like, so a second tap sends nothing.
  if (liked->activeSelf()) return;
  liked->setActive(true);
  report->node().setActive(false);
  if (CreditModule* credit = Module()) credit->Like(Opponent().id);
}

void CreditView::OnAddFriend() {
  if (added->activeSelf()) return;
  if (!GameData::Instance().poolData.isOpponentAI)
    FriendMgr::Instance().AddFriend(Opponent().id, FriendMgr::kFromResult);
  added->setActive(true);  // also for a computer opponent, who gets no request
}

void CreditView::OnReportOver() {
  report->node().setActive(false);
  like->node().setActive(false);
}

void CreditView::LikedByOppo(int creditDiff, int64_t hamperCoinNum) {
  constexpr float kSlideTime = 0.5f, kShownTime = 2.5f;
  rewardCredit->setText(fmt::format("{:+}", creditDiff));
  rewardStars->setText(fmt::format("{:+}", hamperCoinNum));  // vouchers, whose icon is a star
  ShowAsInLayout(*reward);
  // A second reward restarts the animation; the last step of the old one would hide the new reward
  // too early. One run takes 3.5 s: 0.5 s in, 2.5 s at rest, 0.5 s out.
  slide_.kill();
  slide_ = sequence(*this);
  slide_.append(tween(*this, localX(*reward), 0.0f, kSlideTime).from(kHiddenX));
  slide_.wait(kShownTime);
  slide_.append(tween(*this, localX(*reward), kHiddenX, kSlideTime));
  slide_.then([this] { reward->setActive(false); });
}

// ---- the report

void ReportDlgCtr::Create() {
  DlgPanel::Create();
  submit->onClick.connect(*this, [this] { OnSubmit(); });
}

void ReportDlgCtr::ShowIn(float duration, const std::string& id, const std::string& name) {
  // Both are set before the dialog is shown, because `Init` reads the name.
  id_ = id;
  name_ = name;
  ShowIn(duration);
}

void ReportDlgCtr::Init() {
  nameLabel->setText(name_);
  detailInput->setText("");
  cheat->set(true, /*notify=*/false);
  other->set(false, /*notify=*/false);
}

void ReportDlgCtr::OnSubmit() {
  constexpr int kMinLength = 10;  // characters
  const std::string& text = detailInput->text();
  // Only the reason "other" needs a text: 9 characters bring up the warning, 10 are enough. The
  // dialog stays open after the warning, so the player can add to the text.
  if (other->on && countCharacters(text) < kMinLength) {
    UIAPI::ShowMsgBox("Warning", "Please give us more details.", "OK");
    return;
  }
  if (CreditModule* credit = Module())
    credit->Report(id_, other->on ? CreditModule::OTHER : CreditModule::CHEATING, text);
  if (auto* bar = scenes().first<CreditView>()) bar->OnReportOver();
  OnClose();
}

// ---- the explanation

void CreditInfoDlgCtr::Init() {
  for (const auto& level : levels) {
    // Compares the text of the label with the name of the level, so the labels must be spelled
    // exactly as `CreditModule::LevelOf` returns them.
    const bool isOwnLevel = level->text == CreditModule::GetCreditLevel();
    level->color = isOwnLevel ? Color{1, 0.886f, 0.478f, 1} : Color{0.788f, 0.835f, 1, 1};
    level->setAlpha(isOwnLevel ? 1 : 0.7f);
  }
}
