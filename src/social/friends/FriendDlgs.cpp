/*
 * Runs three dialogs about friends: answering received requests, searching for players to ask, and
 * confirming a removal. Create connects the buttons and the server's messages, and in the first
 * two dialogs Init resets what an earlier showing left behind. An action sends a request and shows
 * NetWaiting, and the answer hides it again and leads to a toast, a list or the end of the dialog.
 * Answers can come late or belong to something else, so the handlers check them against a
 * remembered id, keyword or friend.
 */
#include "social/friends/FriendDlgs.h"

#include <fmt/format.h>

#include "core/log/Debuger.h"
#include "core/time/TimeUtil.h"
#include "core/util/NameInText.h"
#include "core/util/StrUtil.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "net/NetMgr.h"
#include "platform/Platform.h"
#include "player/friends/FriendMgr.h"
#include "player/friends/TimeText.h"
#include "proto/friends.h"
#include "ui/inf/NetWaiting.h"

namespace {
constexpr auto kTag = "Friends";
// The limit is written out in these texts, while OnAcceptReq compares with `Var::MAX_FRIEND_NUM`,
// so a change of the limit has to reach both.
constexpr const char *kPlayerHasMaxFriends = "You have 100 friends. That is as many as fit in here.",
                     *kFriendHasMaxFriends = "Your friend has 100 friends, and no room for more.";

}  // namespace

// ---- friend requests

void FriendReqDlgCtr::Create() {
  DlgPanel::Create();
  list->onButton = [this](int index, std::string_view button) {
    // A copy of the id, which stays valid when accepting or rejecting changes the list of
    // requests.
    const std::string id = FriendMgr::Instance().Requests()[size_t(index)].player.id;
    if (button == "accept") OnAcceptReq(id);
    if (button == "reject") FriendMgr::Instance().RejectRequest(id);
  };
  list->nameOf = [](int index) { return FriendMgr::Instance().Requests()[size_t(index)].player.id; };
  FriendMgr::Instance().onChanged.AddListener(*this, [this] {
    if (M_IsVisible()) list->Refresh(int(FriendMgr::Instance().Requests().size()));
  });
  FriendMgr::Instance().onRequestAnswered.AddListener(*this, [this](const std::string& whose, int result) {
    // `acceptingId_` is empty when nothing is being accepted or the wait has timed out. Answers
    // for other players, such as one just rejected, are ignored too.
    if (!acceptingId_.empty() && whose == acceptingId_) OnResponseAcceptReq(result);
  });
}

void FriendReqDlgCtr::Init() {
  acceptingId_.clear();
  list->Show(int(FriendMgr::Instance().Requests().size()), "Brenn/_Mail&Friend/FriendReqItem",
             [](Node& row, int index) {
               const FriendRequest& request = FriendMgr::Instance().Requests()[size_t(index)];
               const auto& item = *row.get<FriendReqItem>();
               item.card->Show(request.player);
               // Counts elapsed time, not calendar days: a request from 23 hours ago gives 0 and
               // reads "Today", even if it was sent yesterday evening.
               const int64_t days = TimeUtil::TimeSpanToNow_Server(request.time).Days();
               item.line->setText(fmt::format("{}   Coins: {}",
                                              days > 0 ? TimeText::Count(days, "day") + " ago" : "Today",
                                              StrUtil::GetNumWithComma(request.player.coin)));
             });
}

void FriendReqDlgCtr::OnAcceptReq(const std::string& id) {
  // The player's own limit is known here and needs no request. Whether the other player has room
  // is learned from the server's result.
  if (FriendMgr::Instance().FriendNum() >= Var::MAX_FRIEND_NUM) return OnAcceptFailed(kPlayerHasMaxFriends);
  // Must be set before the answer arrives, because the listener in Create drops results for an id
  // that isn't remembered here.
  acceptingId_ = id;
  NetMgr::Instance().HandleFriendAddRequestsRequest(Var::HANDLE_FRIEND_ADD_REQUESTS_TYPE_ACCPET, {id});
  NetWaiting::Show(*this, /*overTime=*/[this] { acceptingId_.clear(); });
}

/// Only shows errors, because a new friend arrives in another message.
void FriendReqDlgCtr::OnResponseAcceptReq(int result) {
  acceptingId_.clear();
  NetWaiting::Hide(*this);
  // At most one of these matches. With any other result the waiting just ends without a message.
  if (result == Var::RESULT_ERR_EXIST) OnAcceptFailed("You are already friends.");
  if (result == Var::RESULT_ERR_SELF_TOP_LIMIT) OnAcceptFailed(kPlayerHasMaxFriends);
  if (result == Var::RESULT_ERR_OPPO_TOP_LIMIT) OnAcceptFailed(kFriendHasMaxFriends);
}

void FriendReqDlgCtr::OnAcceptFailed(const std::string& message) {
  Debuger::LogWarning(kTag, "{}", message);
  Platform::ToastShort(message);
}

// ---- searching for players

void AddFriendDlgCtr::Create() {
  DlgPanel::Create();
  search->onClick.connect(*this, [this] { OnSearch(); });
  input->onSubmit.connect(*this, [this](const std::string&) { OnSearch(); });
  list->onButton = [this](int index, std::string_view) {
    // The flag is set before the refresh, because the rows read it to swap `add` for `sent`.
    isRequestSent_[size_t(index)] = true;
    FriendMgr::Instance().SendFriendRequest(found_[size_t(index)].id);
    list->Refresh();
  };
  NetMgr::Instance().messages.On<CCSearchPlayersResponse, CCSearchPlayersRequest>(
      *this, [this](auto& answer, auto* request) {
        // Compares the keyword that this answer belongs to with the one awaited now. If "ann"
        // timed out and the player then searched for "bob", late results for "ann" are dropped.
        // Without a request to compare, the answer counts as the current one.
        const bool isOlderSearch = request && request->condition().value1() != pendingKeyword_;
        if (!M_IsVisible() || isOlderSearch || pendingKeyword_.empty()) return;
        // Lets only one answer through for each search. A second one would append its players to
        // `found_` again.
        pendingKeyword_.clear();
        OnResponseSearchFriends(answer);
      });
}

void AddFriendDlgCtr::Init() {
  searchingKeyword_.clear();
  // Results still on their way from an earlier showing are now ignored, since an empty keyword
  // accepts no answer.
  pendingKeyword_.clear();
  found_.clear();
  input->setText("");
  own->setText("Yours is " + GameData::Instance().playerData.id);
  ShowFoundPlayers();
  SetItemVisible(information, true);
  SetItemVisible(noResult, false);
}

void AddFriendDlgCtr::OnSearch() {
  constexpr const char* kBlank = " \t\n";
  std::string keyword = input->text();
  // For a blank input find_last_not_of returns npos, and npos + 1 is 0, so everything is erased. "
  // 12 " first becomes " 12", and the next line makes it "12".
  keyword.erase(keyword.find_last_not_of(kBlank) + 1);
  keyword.erase(0, keyword.find_first_not_of(kBlank));
  input->setText(keyword);
  if (keyword.empty() || keyword == searchingKeyword_) return;
  // Keeps the keyword as the player typed it, for comparison with the next input. The form sent to
  // the server is kept separately in `pendingKeyword_`.
  searchingKeyword_ = keyword;
  SetItemVisible(information, false);  // the spinner appears at its position
  SetItemVisible(noResult, false);
  found_.clear();
  ShowFoundPlayers();
  pendingKeyword_ = StrUtil::UngroupNumber(keyword);  // profiles show ids with dashes
  NetMgr::Instance().SearchPlayersRequest({.type = Var::SEARCH_TYPE_NAME, .value1 = pendingKeyword_});
  NetWaiting::Show(*this, /*overTime=*/[this] {
    searchingKeyword_.clear();  // allows the same search again
    SetItemVisible(information, true);
  });
}

/// Shows the first twenty players, without those who can't get a friend request.
void AddFriendDlgCtr::OnResponseSearchFriends(const CCSearchPlayersResponse& answer) {
  constexpr int kMaxPlayers = 20;
  NetWaiting::Hide(*this);
  const char* message = "Nobody of that name";
  // The limit counts the server's entries, not the rows: if 2 of the first 20 are friends already,
  // at most 18 are listed. After a failed search the loop doesn't run, and the first message
  // stays.
  for (int i = 0; answer.result() == Var::RESULT_OK && i < std::min(answer.items_size(), kMaxPlayers); ++i) {
    const PlayerInfo who = PlayerInfo::From(answer.items(i));
    // A skipped player leaves the reason in `message`, which is visible only if nobody is listed.
    // A robot is skipped without a reason of its own.
    if (FriendMgr::Instance().IsFriend(who.id))
      message = "You are already friends.";
    else if (who.id == GameData::Instance().playerData.id)
      message = "That is you.";
    else if (!who.IsRobot())
      found_.push_back(who);
  }
  noResult->setText(message);
  SetItemVisible(information, found_.empty());
  SetItemVisible(noResult, found_.empty());
  ShowFoundPlayers();
}

void AddFriendDlgCtr::ShowFoundPlayers() {
  // Has to come before the list is shown, because each row reads the flag at its own index. New
  // results therefore start with no request marked as sent.
  isRequestSent_.assign(found_.size(), false);
  list->Show(int(found_.size()), "Brenn/_Mail&Friend/FriendSearchResultItem", [this](Node& row, int index) {
    const PlayerInfo& who = found_[size_t(index)];
    const auto& item = *row.get<FriendSearchResultItem>();
    item.card->Show(who);
    item.line->setText(fmt::format("ID: {}   Coins: {}", who.id, StrUtil::GetNumWithComma(who.coin)));
    item.add->setActive(!isRequestSent_[size_t(index)]);
    item.sent->setActive(isRequestSent_[size_t(index)]);
  });
}

// ---- removing a friend

void RemoveFriendDlgCtr::Create() {
  DlgPanel::Create();
  keep->onClick.connect(*this, [this] { OnClose(); });
  remove->onClick.connect(*this, [this] { OnOk(); });
  NetMgr::Instance().messages.On<CCHandleFriendsResponse>(*this, [this](auto& answer) {
    // The same message also answers other operations on friends, so the type is checked. `data_`
    // is compared only while the dialog is open, after ShowIn has set it.
    if (!IsOpen() || answer.type() != Var::HANDLE_FRIEND_TYPE_DELETE) return;
    if (answer.items().empty()) return OnResponse(/*removed=*/false);
    for (const auto& item : answer.items())
      if (item.target_id() == data_->UserId) return OnResponse(item.result() == Var::RESULT_OK);
  });
  // If the answer was lost with the connection, the list after the next login shows that the friend has gone.
  FriendMgr::Instance().onChanged.AddListener(*this, [this] {
    // Without HasFriendList, a friend who is missing only because the list hasn't arrived would be
    // reported as removed.
    const FriendMgr& friends = FriendMgr::Instance();
    if (IsOpen() && friends.HasFriendList() && !friends.IsFriend(data_->UserId)) OnResponse(/*removed=*/true);
  });
}

void RemoveFriendDlgCtr::ShowIn(const Friend& who, float duration) {
  // Set before the dialog opens, because the listeners in Create compare with `data_` as soon as
  // it is open.
  data_ = who;
  card->Show(*who);
  ShowIn(duration);
}

void RemoveFriendDlgCtr::OnOk() {
  NetMgr::Instance().HandleFriendsRequest(Var::HANDLE_FRIEND_TYPE_DELETE, {data_->UserId});
  NetWaiting::Show(*this);
}

// After a failure the dialog stays open, so the player can try again or keep the friend.
void RemoveFriendDlgCtr::OnResponse(bool removed) {
  NetWaiting::Hide(*this);
  if (!removed) return Platform::ToastShort("Your friend could not be removed.");
  Platform::ToastShort(NameInText(data_->Name()) + " has been removed.");
  OnClose();
}
