#pragma once
#include "player/friends/PlayerCard.h"
#include "ui/list/RowList.h"

/// The open chat beside the list of friends. It shows what the friend's record holds, and in between who came
/// and went while one looked.
class FriendChatCtr : public Component {
 public:
  FIELDS(Component, card, state, close, list, input, send)
  Ref<PlayerCard> card;
  Ref<Label> state;
  Ref<Button> close, send;
  Ref<RowList> list;
  Ref<Input> input;

  void Show(const Friend& with);
  void Hide();
  bool IsShowing() const { return bool(with_); }
  bool IsWith(const FriendData& who) const { return with_ && with_->UserId == who.UserId; }
  void UpdateUi();  ///< there may be new lines
  std::function<void()> onClosed;

  void Create() override;

 private:
  void OnSendMsg();
  void ShowState();
  void NoteState();
  std::vector<FriendChatData> Lines() const;
  void FillLine(Node& row, const FriendChatData& line) const;

  Friend with_;
  int lastState_ = 0;
  std::vector<FriendChatData> comings_;  ///< "... is ONLINE": gone when the chat is opened again
  std::vector<FriendChatData> rows_;     ///< as shown
  size_t said_ = 0;                      ///< so many lines are among them
};
