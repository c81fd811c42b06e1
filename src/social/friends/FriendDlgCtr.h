#pragma once
#include "social/friends/FriendChatCtr.h"
#include "ui/panel/SlideScreen.h"

/// A friend in the list. A tap on the avatar opens the profile, and a tap beside the buttons opens the chat.
class FriendItem : public Component {
 public:
  FIELDS(Component, row, card, dot, head, facebook, state, record, gift, giftIcon, chat, badge, number,
         challenge, reason, reasonText, remove)
  Ref<Sprite> row, dot, gift;
  Ref<PlayerCard> card;
  Ref<Node> head;  ///< the first line: name and level
  Ref<Node> chat, badge, challenge, remove;
  Ref<Node> facebook;  ///< icon: a Facebook friend, who can't be removed here
  /// A grey button instead of `challenge`, when the friend can't be challenged. It shows the reason, or
  /// "Challenge" for a friend who is offline or hides their state.
  Ref<Node> reason;
  Ref<Label> state, record, giftIcon, reasonText;  ///< `giftIcon`: an emoji
  Ref<Label> number;                               ///< of unread messages, on the `badge`

  void UpdateUi(const FriendData& who, bool isChatOpen, bool isEditing);

 private:
  void UpdateOnlineState(const FriendData& who);
  void UpdateChallenge(const FriendData& who);
};

/// The screen with the list of friends and, to its right, the open chat.
class FriendDlgCtr : public SlideScreen {
 public:
  FIELDS(SlideScreen, list, chat, noChat, loading, online, requests, requestNum, facebook, edit, add, done)
  Ref<RowList> list;
  Ref<FriendChatCtr> chat;
  Ref<Node> noChat, loading, requestNum;
  Ref<Label> online;
  Ref<Button> requests, facebook, edit, add, done;

  void Create() override;
  void Refresh() override;
  void Update(float dt) override;
  void HideOver() override;
  void ForceHide() override;

 protected:
  void Init() override;

 private:
  void OnButton(int index, std::string_view button);
  void SetEditing(bool on);
  void OnClickFacebook();

  std::vector<Friend> shown_;  // the rows of the list
  bool isEditing_ = false;
  float secondsSinceRefresh_ = 0;
};
