#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "proto/friends.fwd.h"

/// What stands in a chat: a message, or that the friend has come or gone.
enum class FriendChatType { Normal, Online, Offline };

struct FriendChatData {
  std::string Msg;
  bool IsSelf = false;
  FriendChatType Type = FriendChatType::Normal;
  int64_t TimeStamp = 0;  ///< ms of the server's clock
  bool Read = false;
};

/// How others see a player: what the server pushes whenever somebody comes, goes or plays.
struct FriendStatus {
  static constexpr int Online = 0, Offline = 1, InMatch = 2;
  int state = Offline;
  bool isShown = false;  ///< to friends; else nobody knows the state
  std::string name;
  int lv = 0;  ///< from 0
  int iconId = 0, iconFrameId = 0;
  int64_t lastLogoutTime = 0;  ///< ms of the server's clock

  static FriendStatus From(const CCPlayerState& state);
};

/// A friend. Whoever shows one may keep the pointer: the record stays good after the friend has left the
/// list.
struct FriendData {
  std::string UserId;
  std::string ThirdId;  ///< at Facebook; empty for a friend from the game
  bool IsFbFriend = false;
  FriendStatus Status;
  int VsScoreSelf = 0, VsScoreOppo = 0;  ///< matches won against each other
  int64_t LastSendGiftTime = 0;          ///< the own last gift, ms of the server's clock

  // Of this run only
  std::vector<FriendChatData> ChatDatas;  ///< from the oldest
  int64_t SendChallengeTime = 0;          ///< device ms

  static std::shared_ptr<FriendData> ConvertFrom(const CCFriendItemEx& item);
  /// All that the server knows; the chat and the last challenge stay.
  void Update(const FriendData& now);

  const std::string& Name() const { return Status.name; }
  int Level() const { return Status.lv + 1; }
  /// Who can play now comes first, then who is in a match, who is away, and who hides it.
  int Weight() const;
  bool IsSeen(int state) const { return Status.isShown && Status.state == state; }
  bool HasUnreadMsg() const { return UnreadNum() > 0; }
  int UnreadNum() const;
  bool CanSendGift() const;        ///< once in 24 hours
  bool IsChallenged() const;       ///< within the last minute
  std::string LastSeen() const;    ///< "Last seen 2 days ago"
  std::string RecordText() const;  ///< "You're winning 3-2"
};
using Friend = std::shared_ptr<FriendData>;
