/*
 * Runs the friends screen: a list with one row per friend, the chat beside it, and buttons for
 * requests, adding, removing and linking Facebook. `shown_` is the copy of the friend list that
 * the rows index into, so it is replaced just before the list gets its new row count. Nearly every
 * change ends in `Refresh`, which updates the chat first and then derives what is visible from the
 * friend data and `isEditing_`. Hiding the screen also closes the chat.
 */
#include "social/friends/FriendDlgCtr.h"

#include <fmt/format.h>

#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "data/records/SettingData.h"
#include "platform/Platform.h"
#include "player/account/AccountDlgs.h"
#include "player/friends/FriendMgr.h"
#include "player/profile/PlayerInfDlgCtr.h"
#include "social/friends/ChallengeDlgs.h"
#include "social/friends/FriendDlgs.h"
#include "ui/host/DlgPanelCtr.h"

namespace {
constexpr Color kGreen{0.722f, 0.969f, 0.627f, 1}, kYellow{1, 0.886f, 0.478f, 1},
    kQuiet{0.788f, 0.835f, 1, 1};

bool CanLinkFacebook() {
  return Platform::CanFacebook() && !GameData::Instance().playerData.IsFacebookIdValid();
}
}  // namespace

// ---- a row

void FriendItem::UpdateUi(const FriendData& who, bool isChatOpen, bool isEditing) {
  row->setSprite(isChatOpen ? "kit:row_own" : "kit:row");
  card->Show(who);
  facebook->setActive(who.IsFbFriend);
  UpdateOnlineState(who);
  const std::string score = who.RecordText();
  record->setText(score.empty() ? "No match yet" : score);
  // The row has three lines of text, or two if the state is hidden. Two lines are closer to the middle.
  const bool hasState = !state->text.empty();
  // `UpdateOnlineState` has to run before this, because it sets the text that decides between the
  // two layouts.
  head->setY(hasState ? 20 : 13);
  record->node().setY(hasState ? -20 : -10);

  // Messages of the open chat are visible beside the list, so its row shows no badge.
  const int unread = isChatOpen ? 0 : who.UnreadNum();
  badge->setActive(unread > 0);
  number->setText(std::to_string(unread));
  const bool canGive = who.CanSendGift();
  gift->setSprite(canGive ? "kit:btn_green" : "kit:btn_grey");
  giftIcon->setText(canGive ? "🎁" : "✅");
  gift->node().setActive(!isEditing);
  chat->setActive(!isEditing);
  UpdateChallenge(who);
  // `UpdateChallenge` has just shown either the button or the reason. While editing, both are
  // hidden again below to make room for the remove button, which Facebook friends don't get.
  if (!isEditing) return remove->setActive(false);
  challenge->setActive(false);
  reason->setActive(false);
  remove->setActive(!who.IsFbFriend);
}

void FriendItem::UpdateOnlineState(const FriendData& who) {
  const FriendStatus& status = who.Status;
  const bool isInMatch = who.HasVisibleState(FriendStatus::InMatch),
             isOnline = who.HasVisibleState(FriendStatus::Online) || isInMatch;
  const bool isOffline = who.HasVisibleState(FriendStatus::Offline);
  dot->node().setActive(isOnline || isOffline);
  dot->setSprite(isInMatch ? "menu:Busy" : isOnline ? "menu:Online" : "menu:Away");
  state->setText(isInMatch ? "In a match" : isOnline ? "Online" : isOffline ? who.LastSeen() : "");
  state->color = isInMatch ? kYellow : isOnline ? kGreen : kQuiet;
  // A friend who hides the state looks dimmed like one who is offline, but gets neither a dot nor
  // a text.
  card->SetDimmed(!status.isStateVisible || isOffline);
}

void FriendItem::UpdateChallenge(const FriendData& who) {
  const bool isOnline = who.HasVisibleState(FriendStatus::Online),
             isInMatch = who.HasVisibleState(FriendStatus::InMatch);
  // A friend in a match is not Online in this sense: the two are different values of the same
  // state.
  const bool canChallenge = isOnline && !who.IsChallenged();
  challenge->setActive(canChallenge);
  reason->setActive(!canChallenge);
  // "Sent" is also set when a challenge is possible, but `reason` is hidden then. "Challenge"
  // remains for friends who are offline or hide their state.
  reasonText->setText(isInMatch ? "In a match" : isOnline ? "Sent" : "Challenge");
}

// ---- the screen

void FriendDlgCtr::Create() {
  SlideScreen::Create();
  list->onButton = [this](int index, std::string_view button) { OnButton(index, button); };
  list->nameOf = [this](int index) { return shown_[size_t(index)]->UserId; };
  chat->onClosed = [this] { Refresh(); };
  requests->onClick.connect(*this, [] { DlgPanelCtr::Open<FriendReqDlgCtr>(/*duration=*/0.5f); });
  facebook->onClick.connect(*this, [this] { OnClickFacebook(); });
  add->onClick.connect(*this, [] { DlgPanelCtr::Open<AddFriendDlgCtr>(/*duration=*/0.5f); });
  edit->onClick.connect(*this, [this] { SetEditing(true); });
  done->onClick.connect(*this, [this] { SetEditing(false); });
  // Changes are skipped while the screen is hidden, since `Init` reads the friends again.
  FriendMgr::Instance().onChanged.AddListener(*this, [this] {
    if (M_IsVisible()) Refresh();
  });
}

void FriendDlgCtr::Init() {
  isEditing_ = false;
  chat->Hide();
  shown_ = FriendMgr::Instance().Friends();
  // Reads `shown_` each time a row is filled, so later calls of `Refresh` need no new callback.
  list->Show(int(shown_.size()), "Brenn/_Mail&Friend/FriendItem", [this](Node& row, int index) {
    const FriendData& who = *shown_[size_t(index)];
    row.get<FriendItem>()->UpdateUi(who, chat->IsWith(who), isEditing_);
  });
  Refresh();
  // The setting stops only this automatic dialog; the Facebook button still opens it.
  if (CanLinkFacebook() && !GameData::Instance().settingData.facebookDlgDontShow) OnClickFacebook();
}

void FriendDlgCtr::Refresh() {
  const FriendMgr& friends = FriendMgr::Instance();
  // Comes first, because the chat closes itself if its friend was removed. That runs `Refresh`
  // once more through `onClosed`, and the code below then sees the chat as closed.
  chat->UpdateUi();
  shown_ = friends.Friends();
  if (shown_.empty()) isEditing_ = false;  // there is no friend to remove
  list->Refresh(int(shown_.size()));
  loading->setActive(!friends.HasFriendList());
  // An empty list counts as "no friends" only after it has arrived; until then, `loading` is
  // visible.
  list->none->setActive(friends.HasFriendList() && shown_.empty());
  noChat->setActive(!chat->IsShowing() && !shown_.empty());
  online->setText(fmt::format("{}/{} Online", friends.OnlineNum(), friends.FriendNum()));
  requests->node().setActive(!friends.Requests().empty());
  requestNum->find("caption")->get<Label>()->setText(std::to_string(friends.Requests().size()));
  facebook->node().setActive(CanLinkFacebook() && !isEditing_);
  edit->node().setActive(!isEditing_ && !shown_.empty());
  add->node().setActive(!isEditing_);
  done->node().setActive(isEditing_);
}

/// Keeps the rows up to date: "Sent" disappears after a minute, and "3 hours ago" becomes "4 hours ago".
void FriendDlgCtr::Update(float dt) {
  constexpr float kRefreshInterval = 2;  // s
  secondsSinceRefresh_ += dt;
  if (secondsSinceRefresh_ < kRefreshInterval) return;
  secondsSinceRefresh_ = 0;
  // Refills the rows without a new count, as `shown_` has not changed.
  list->Refresh();
}

void FriendDlgCtr::SetEditing(bool on) {
  isEditing_ = on;
  Refresh();
}

void FriendDlgCtr::OnButton(int index, std::string_view button) {
  // A copy, not a reference: the `Refresh` below replaces `shown_`.
  const Friend who = shown_[size_t(index)];
  if (button == "avatar") return PlayerInfDlgCtr::Open(who->UserId, who->Name());
  if (button == "remove") return void(DlgPanelCtr::Open<RemoveFriendDlgCtr>(who, /*duration=*/0.5f));
  if (button == "challenge") return void(DlgPanelCtr::Open<ChallengeFriendDlgCtr>(who, /*duration=*/0.5f));
  if (button == "gift") {
    // The gift button stays visible in grey after a gift, so a click on it must be checked here.
    if (who->CanSendGift()) FriendMgr::Instance().SendGift({who});
    return;
  }
  // Reached for any other button name, so the rest of the row opens the chat too. `Refresh` then
  // highlights the row and hides `noChat`.
  chat->Show(who);
  Refresh();
}

void FriendDlgCtr::OnClickFacebook() {
  if (CanLinkFacebook()) DlgPanelCtr::Open<FacebookDlgCtr>(/*duration=*/0.5f);
}

void FriendDlgCtr::HideOver() {
  // The chat also gives up the input's focus here, and the screen opens without a chat next time.
  chat->Hide();
  SlideScreen::HideOver();
}

void FriendDlgCtr::ForceHide() {
  chat->Hide();
  SlideScreen::ForceHide();
}
