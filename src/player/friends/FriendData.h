#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "proto/friends.fwd.h"

/// The kind of a chat entry: a message, or a note that the friend has come online or gone offline.
enum class FriendChatType { Normal, Online, Offline };

/// An entry of a chat.
struct FriendChatData {
  std::string Msg;
  bool IsSelf = false;  ///< written by this player
  FriendChatType Type = FriendChatType::Normal;
  int64_t TimeStamp = 0;  ///< ms of the server's clock
  bool Read = false;
};

/// A friend's name, avatar and online state. The server sends them again on each change.
struct FriendStatus {
  static constexpr int Online = 0, Offline = 1, InMatch = 2;
  int state = Offline;
  bool isStateVisible = false;  ///< the friend allows their friends to see `state`
  std::string name;
  int lv = 0;  ///< 0 is level 1
  int iconId = 0, iconFrameId = 0;
  int64_t lastLogoutTime = 0;  ///< ms of the server's clock

  static FriendStatus From(const CCPlayerState& state);
};

/// A friend of the player. A screen may keep the pointer to it: the record stays valid after the friend has
/// been removed from the list.
struct FriendData {
  std::string UserId;
  std::string ThirdId;  ///< Facebook id; empty if the friend hasn't linked Facebook
  bool IsFbFriend = false;
  FriendStatus Status;
  /// Results of the matches between the player and this friend: how many the player has won, and how many the
  /// friend has won.
  int VsScoreSelf = 0, VsScoreOppo = 0;
  int64_t LastSendGiftTime = 0;  ///< the player's last gift to this friend: ms of the server's clock

  // Not stored: lost when the game ends.
  std::vector<FriendChatData> ChatDatas;  ///< the oldest first
  int64_t SendChallengeTime = 0;          ///< the player's last challenge to this friend: ms, device clock

  static std::shared_ptr<FriendData> ConvertFrom(const CCFriendItemEx& item);
  /// Takes over everything that the server sends about a friend. The chat and the last challenge stay.
  void Update(const FriendData& received);

  const std::string& Name() const { return Status.name; }
  int Level() const { return Status.lv + 1; }
  /// The sort order of the friends list, highest first: online, in a match, offline, state hidden.
  int Weight() const;
  /// Returns whether the friend is in this state and allows the player to see it.
  bool HasVisibleState(int state) const { return Status.isStateVisible && Status.state == state; }
  bool HasUnreadMsg() const { return UnreadNum() > 0; }
  int UnreadNum() const;
  bool CanSendGift() const;        ///< the last gift is over 24 hours old
  bool IsChallenged() const;       ///< the player has challenged this friend within the last minute
  std::string LastSeen() const;    ///< "Last seen 2 days ago"
  std::string RecordText() const;  ///< "You're winning 3-2"
};
using Friend = std::shared_ptr<FriendData>;
