/*
 * Copies the server's friend messages into records and derives from a record what the player sees:
 * sort weight, unread count, gift and challenge limits, and short texts. New data first becomes a
 * separate record in ConvertFrom, and Update can then copy it into a known friend. Gift and logout
 * times belong to the server's clock, challenges to the device's clock, so a check has to read the
 * clock that set its time.
 */
#include "player/friends/FriendData.h"

#include <fmt/format.h>

#include <algorithm>

#include "core/time/TimeUtil.h"
#include "core/values/Var.h"
#include "player/friends/TimeText.h"
#include "proto/friends.h"

FriendStatus FriendStatus::From(const CCPlayerState& state) {
  return {state.state(),         state.show_status_to_friend(), state.name(), state.lv(), state.icon_id(),
          state.icon_frame_id(), state.last_logout_time()};
}

Friend FriendData::ConvertFrom(const CCFriendItemEx& item) {
  const auto result = std::make_shared<FriendData>();
  result->UserId = item.item().uid();
  result->ThirdId = item.item().third_id();
  result->IsFbFriend = item.item().type() == Var::FRIENDS_TYPE_FACEBOOK;
  result->Status = FriendStatus::From(item.state());
  result->VsScoreSelf = item.item().vs_score_self();
  result->VsScoreOppo = item.item().vs_score_oppo();
  result->LastSendGiftTime = item.item().send_gift_time();
  return result;
}

// A field added to ConvertFrom is needed here too, or known friends would keep its old value.
void FriendData::Update(const FriendData& received) {
  UserId = received.UserId;
  ThirdId = received.ThirdId;
  IsFbFriend = received.IsFbFriend;
  Status = received.Status;
  VsScoreSelf = received.VsScoreSelf;
  VsScoreOppo = received.VsScoreOppo;
  LastSendGiftTime = received.LastSendGiftTime;
}

int FriendData::Weight() const {
  if (!Status.isStateVisible) return -1;
  return Status.state == FriendStatus::Online    ? 2
         : Status.state == FriendStatus::InMatch ? 1
         : Status.state == FriendStatus::Offline ? 0
                                                 : -1;
}

int FriendData::UnreadNum() const {
  return int(std::ranges::count_if(ChatDatas, [](const FriendChatData& entry) { return !entry.Read; }));
}

// A time of 0 gives a span of decades, so the first gift is allowed. Exactly 24 hours is still too
// early.
bool FriendData::CanSendGift() const {
  return TimeUtil::TimeSpanToNow_Server(LastSendGiftTime).ms > TimeUtil::SECONDS_IN_DAY * 1000;
}

bool FriendData::IsChallenged() const {
  return TimeUtil::CurrentTimeMills() - SendChallengeTime <= TimeUtil::SECONDS_IN_MINUTE * 1000;
}

// Days are tested first, so hours are named only from 1 up to 24: an absence of 30 hours counts as
// 1 day.
std::string FriendData::LastSeen() const {
  const TimeSpan absence = TimeUtil::TimeSpanToNow_Server(Status.lastLogoutTime);
  if (absence.Days() >= 1) return "Last seen " + TimeText::Count(absence.Days(), "day") + " ago";
  if (absence.TotalHours() < 1) return "Last seen minutes ago";
  return "Last seen " + TimeText::Count(absence.Hours(), "hour") + " ago";
}

// The player's wins come first: 2 and 3 give "You're losing 2-3".
std::string FriendData::RecordText() const {
  if (VsScoreSelf + VsScoreOppo < 1) return "";
  const char* standing = VsScoreSelf < VsScoreOppo   ? "You're losing"
                         : VsScoreSelf > VsScoreOppo ? "You're winning"
                                                     : "You're even";
  return fmt::format("{} {}-{}", standing, VsScoreSelf, VsScoreOppo);
}
