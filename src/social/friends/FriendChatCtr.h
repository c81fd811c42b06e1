#pragma once
#include "player/friends/PlayerCard.h"
#include "ui/list/RowList.h"

/// The open chat beside the list of friends. Between the messages, it shows when the friend went online or
/// offline while the chat was open.
class FriendChatCtr : public Component {
 public:
  FIELDS(Component, card, state, close, list, input, send)
  Ref<PlayerCard> card;
  Ref<Label> state;
  Ref<Button> close, send;
  Ref<RowList> list;
  Ref<Input> input;

  void Show(const Friend& who);
  void Hide();
  bool IsShowing() const { return bool(friend_); }
  bool IsWith(const FriendData& who) const { return friend_ && friend_->UserId == who.UserId; }
  void UpdateUi();  ///< call when the friend's data or messages may have changed
  std::function<void()> onClosed;

  void Create() override;

 private:
  void OnSendMsg();
  void UpdateStateLabel();
  void AddStatusNote();
  std::vector<FriendChatData> BuildRows() const;
  void FillRow(Node& row, const FriendChatData& line) const;

  Friend friend_;
  int lastState_ = 0;  ///< the friend's state at the last update: FriendStatus::Online, ...
  std::vector<FriendChatData> statusNotes_;  ///< "... is ONLINE" or "OFFLINE", since the chat was opened
  std::vector<FriendChatData> rows_;         ///< the rows of the list
  size_t lineCount_ = 0;                     ///< number of rows, without those that show a time
};
