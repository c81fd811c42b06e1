#pragma once
#include "core/time/Timer.h"
#include "player/friends/PlayerCard.h"
#include "proto/friends.fwd.h"
#include "ui/list/RowList.h"
#include "ui/panel/DlgPanel.h"

/// Somebody who wants to be friends.
class FriendReqItem : public Component {
 public:
  FIELDS(Component, card, line)
  Ref<PlayerCard> card;
  Ref<Label> line;
};

/// Who wants to be friends. A yes waits for the server: either side may have too many friends.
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
  void OnAcceptFailed(const std::string& why);
  std::string processing_;  ///< whose yes waits for its answer
};

/// A player whom the search has found.
class FriendSearchResultItem : public Component {
 public:
  FIELDS(Component, card, line, add, sent)
  Ref<PlayerCard> card;
  Ref<Label> line;
  Ref<Node> add, sent;
};

/// Finds players by name or number, and asks them.
class AddFriendDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, input, search, own, information, noResult, list)
  Ref<Input> input;
  Ref<Button> search;
  Ref<Label> own;  ///< the number to read out to a friend
  Ref<Node> information;
  Ref<Label> noResult;
  Ref<RowList> list;

  void Create() override;

 protected:
  void Init() override;

 private:
  void OnSearch();
  void OnResponseSearchFriends(const CCSearchPlayersResponse& answer);
  void ShowFound();

  std::string searchingKeyword_;  ///< the last one
  std::string awaited_;           ///< the search whose answer is still to come, however late
  std::vector<PlayerInfo> found_;
  std::vector<bool> asked_;  ///< beside them
};

/// Really?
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
