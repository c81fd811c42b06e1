#include "analytics/Flurry.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <mutex>

#include "data/GameData.h"
#include "data/match/PoolData.h"
#include "data/records/PlayerData.h"
#include "data/records/SettingData.h"
#include "engine/base/Loop.h"
#include "net/NetMgr.h"
#include "proto/Codec.h"
#include "proto/poolproto.h"

namespace {
/// Codes of events, see Flurry.cpp.
constexpr int kFound8Ball = 3, kWaited8Ball = 4, kFirstSearch9Ball = 1210, kLeave9Ball = 1502;

/// An online match of 9-ball against the computer. Events are recorded as "CODE=VALUE ".
class FlurryTest : public testing::Test {
 protected:
  FlurryTest() {
    GameData::Restart();
    static std::once_flag hasListener;  // one listener for all tests
    std::call_once(hasListener, Flurry::Listen);
    Flurry::onEvent.AddListener(
        listener, [this](int code, int value) { events += fmt::format("{}={} ", code, value); });
    Match().isNetVs = Match().isOpponentAI = true;
    Match().poolType = PoolType::NINEBALL;
  }
  static PoolData& Match() { return GameData::Instance().poolData; }
  template <class M>
  void Receive(const M& message) {
    NetMessage netMessage;
    netMessage.api = CodeOf<M>;
    netMessage.content = *Encode(message);
    NetMgr::Instance().messages.Handle(netMessage);
  }
  std::string TakeEvents() { return std::exchange(events, ""); }

  Alive listener;
  std::string events;
};

TEST_F(FlurryTest, TheFirstSearchOfAModeIsReportedOnce) {
  NetMgr& net = NetMgr::Instance();
  net.onRequest.Invoke(CodeOf<CCMatchRequest>);
  EXPECT_EQ(TakeEvents(), fmt::format("{}=0 ", kFirstSearch9Ball));
  net.onRequest.Invoke(CodeOf<CCMatchRequest>);
  EXPECT_EQ(GameData::Instance().settingData.count9BallMatchTimes, 1)
      << "a repeated request continues the same search";
  net.onRequest.Invoke(CodeOf<CCMatchQuitRequest>);
  net.onRequest.Invoke(CodeOf<CCMatchRequest>);
  EXPECT_EQ(TakeEvents(), "");
  EXPECT_EQ(GameData::Instance().settingData.count9BallMatchTimes, 2);
  net.onRequest.Invoke(CodeOf<CCMatchQuitRequest>);
  Match().poolType = PoolType::TUTORIAL;  // doesn't count as a match
  net.onRequest.Invoke(CodeOf<CCMatchRequest>);
  EXPECT_EQ(GameData::Instance().settingData.count9BallMatchTimes, 2);
  EXPECT_EQ(GameData::Instance().settingData.count8BallMatchTimes, 0);
}

TEST_F(FlurryTest, AMatchReportsItsSearchTime) {
  CCNewMatchResponse found;  // by default 8-ball against a person
  found.mutable_opponent_info()->set_id("7");
  for (const int seconds : {12, 0}) {  // the second match begins without a search
    if (seconds) NetMgr::Instance().onRequest.Invoke(CodeOf<CCMatchRequest>);
    loop().step(seconds);
    TakeEvents();
    Receive(found);
    loop().step(3);  // the opponent is shown first
    Flurry::Statis_Mode_Start_OnLine();
    const std::string reported = TakeEvents();
    // The value 1 of kFound8Ball: the opponent is a person.
    EXPECT_NE(reported.find(fmt::format("{}=1 {}={} ", kFound8Ball, kWaited8Ball, seconds)), reported.npos)
        << reported;
  }
}

TEST_F(FlurryTest, LeavingAMatchReportsReasonAndDuration) {
  NetMgr& net = NetMgr::Instance();
  net.SetNetMsgCallback_PlayScene();
  constexpr int kHour = 3600;  // s: longer matches count as an hour
  Match().vsStartTime = 0;     // long ago
  // The event's value is the sum of the room * 10000, the duration and the reason.
  const int room = Match().GetModeSubId() * 10000;
  net.onRequest.Invoke(CodeOf<CCLeaveRoomRequest>);
  EXPECT_EQ(TakeEvents(), fmt::format("{}={} ", kLeave9Ball, room + kHour + Flurry::LEAVE_REASON_LEAVEBTN));
  // The connection is lost: the event is reported now, and not again when the menu requests to
  // leave the match.
  Flurry::Statis_Play_Leave(Flurry::LEAVE_REASON_ONLINE_FAILED);
  net.SetNetMsgCallback_MenuScene();
  net.onRequest.Invoke(CodeOf<CCLeaveRoomRequest>);
  EXPECT_EQ(TakeEvents(),
            fmt::format("{}={} ", kLeave9Ball, room + kHour + Flurry::LEAVE_REASON_ONLINE_FAILED));
  Match().isNetVs = false;  // offline matches aren't reported
  Flurry::Statis_Play_Leave(Flurry::LEAVE_REASON_LEAVEBTN);
  EXPECT_EQ(TakeEvents(), "");
}

TEST_F(FlurryTest, ANewLevelIsReportedOnce) {
  Match().selfData.id = "7";
  CCPlayer player;
  player.set_id("7");
  for (const int level : {4, 5, 5}) {  // level 4 isn't new: it comes with the first record
    player.set_lv(level - 1);          // the server counts levels from 0
    Match().UpdateSelfData_Base(player);
  }
  EXPECT_EQ(TakeEvents(), fmt::format("{}=5 ", int(Flurry::USER_LEVEL)));
}

TEST_F(FlurryTest, AnUndefinedFacebookIdCountsAsNone) {
  GameData::Instance().playerData.faceBookId = "undefined";  // some servers send this when there is no id
  CCGetFriendsResponse noFriends;
  Receive(noFriends);
  const SettingData& settings = GameData::Instance().settingData;
  EXPECT_TRUE(settings.flurry_no_friends);
  EXPECT_FALSE(settings.flurry_has_friends || settings.flurry_no_Friends_facebook);
}
}  // namespace
