#pragma once
#include "core/time/Timer.h"
#include "player/friends/PlayerCard.h"
#include "proto/friends.fwd.h"
#include "ui/list/RowList.h"
#include "ui/panel/DlgPanel.h"

/// A friend request in the list.
class FriendReqItem : public Component {
 public:
  FIELDS(Component, card, line)
  Ref<PlayerCard> card;
  Ref<Label> line;
};

/// The friend requests that the player has received. After "accept" the dialog waits for the server, because
/// either player may have too many friends.
class FriendReqDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, list)
  Ref<RowList> list;

  void Create() override;

 protected:
  void Init() override;

 private:
  void OnAcceptReq(const std::string& id);
  void OnResponseAcceptReq(int result);
  void OnAcceptFailed(const std::string& message);
  std::string acceptingId_;  ///< id of the player whose request is being accepted
};

/// A player in the list of search results.
class FriendSearchResultItem : public Component {
 public:
  FIELDS(Component, card, line, add, sent)
  Ref<PlayerCard> card;
  Ref<Label> line;
  Ref<Node> add, sent;
};

/// Searches for players by name or id, and sends them friend requests.
class AddFriendDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, input, search, own, information, noResult, list)
  Ref<Input> input;
  Ref<Button> search;
  Ref<Label> own;         ///< this player's id, which friends can search for
  Ref<Node> information;  ///< how to find a friend; hidden during a search and while players are listed
  Ref<Label> noResult;
  Ref<RowList> list;

  void Create() override;

 protected:
  void Init() override;

 private:
  void OnSearch();
  void OnResponseSearchFriends(const CCSearchPlayersResponse& answer);
  void ShowFoundPlayers();

  /// The last keyword that the player entered: the same search isn't repeated. Empty after a timeout, so that
  /// the player can try again.
  std::string searchingKeyword_;
  /// The keyword that was sent to the server, until its results arrive. Stays after a timeout, so that late
  /// results are still shown.
  std::string pendingKeyword_;
  std::vector<PlayerInfo> found_;
  std::vector<bool> isRequestSent_;  ///< for each player in `found_`: the player has sent a friend request
};

/// Asks the player to confirm the removal of a friend.
class RemoveFriendDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, card, keep, remove)
  Ref<PlayerCard> card;
  Ref<Button> keep, remove;

  using DlgPanel::ShowIn;
  void ShowIn(const Friend& who, float duration);
  void Create() override;

 private:
  void OnOk();
  void OnResponse(bool removed);
  Friend data_;
};
