#include <fmt/format.h>

#include <algorithm>
#include <deque>
#include <functional>
#include <random>
#include <set>
#include <utility>

#include "Device.h"
#include "core/values/Var.h"
#include "data/NetData.h"
#include "data/match/PoolData.h"
#include "data/records/AssetData.h"
#include "data/records/PlayerData.h"
#include "data/tables/ServerConfigureData.h"
#include "data/tables/items/CueData.h"
#include "data/tables/play/ShareData.h"
#include "data/tables/play/VsModeData.h"
#include "proto/poolproto.h"

namespace {

using Match = Device;  // the fixture: a device with an empty data folder

TEST_F(Match, TheModeDecidesGameFeeAndComputerOpponent) {
  auto& pool = Start().poolData;
  constexpr int k8Ball = PoolType::EIGHTBALL, k9Ball = PoolType::NINEBALL;
  const struct {
    int mode, poolType;
    bool tour;
    int subId, aiLv;
  } cases[] = {{0, k8Ball, false, 0, 2},   {3, k8Ball, false, 3, 1},    {12, k8Ball, false, 12, 4},
               {100, k9Ball, false, 0, 2}, {150, k9Ball, false, 50, 4}, {205, k8Ball, true, 5, 4}};
  EXPECT_EQ(pool.GetModeSubId(), -1) << "no mode is selected yet";
  EXPECT_EQ(pool.GetAILv(), 2);
  for (const auto& [id, poolType, tour, subId, aiLv] : cases) {
    VsModeData mode;
    mode.m_Id = id;
    pool.SetVsModeData(&mode);
    EXPECT_EQ(pool.poolType, poolType) << id;
    EXPECT_EQ(pool.isTour, tour) << id;
    EXPECT_EQ(pool.GetModeSubId(), subId) << id;
    EXPECT_EQ(pool.GetAILv(), aiLv) << id;
  }
  pool.SetVsModeData(VsModeData::GetVsModeDataById(0));  // the all-in mode, whose fee the server decides
  for (const int coins : {999, 1000}) {
    pool.selfData.coin = coins;
    EXPECT_EQ(pool.IsVsCoinEnough(), coins == 1000) << coins;
  }
  pool.allInEntryFee = 1000;
  EXPECT_EQ(pool.GetWinCoin(), 2000);
  EXPECT_EQ(pool.GetEntryFee(), 1000);
}

TEST_F(Match, ShotsDependOnTheCuesProperties) {
  const auto& pool = Start().poolData;
  // At level 0, the cue has the `m_...` properties. `Properties` contains those of the upgrades, from level
  // 1: here a single upgrade, which has no force.
  CueData cue;
  cue.m_Force = 10;
  cue.m_Spin = 10;
  cue.m_Time = 4;
  cue.Properties = {CueProperty{0, 0, 0, 0}};
  CueData::Datas().Replace({cue});
  constexpr int kCue = 0;
  constexpr float kFullBar = 1, kMax = 12000;  // mm/s
  EXPECT_FLOAT_EQ(pool.GetCueStrength(kCue, kFullBar, /*level=*/0), kMax);
  const float withoutForce = kMax * 4 / 14;
  EXPECT_FLOAT_EQ(pool.GetCueStrength(kCue, kFullBar, /*level=*/1), withoutForce);
  EXPECT_FLOAT_EQ(pool.GetCueStrength(kCue, kFullBar, /*level=*/9), withoutForce)
      << "a missing level counts as the last";
  EXPECT_FLOAT_EQ(pool.GetCueStrength_Unit(kCue, kMax / 2, /*level=*/0), 0.5f);
  EXPECT_FLOAT_EQ(pool.GetCueStrength_Unit(kCue, -5, /*level=*/0), 0);
  EXPECT_FLOAT_EQ(pool.GetCueStrength_Unit(kCue, kMax * 2, /*level=*/0), 1);
  EXPECT_FLOAT_EQ(pool.GetCueSpin(kCue, /*sp=*/1, /*level=*/0), 1);
  EXPECT_FLOAT_EQ(pool.GetRoundTime(kCue, /*level=*/0), 30 + 4);
  CueData::Datas().Replace({});  // an empty table must not end the match
  EXPECT_GT(pool.GetCueStrength(kCue, kFullBar, /*level=*/0), 0);
}

TEST_F(Match, OnlyThePlayerAtThisDeviceIsCalledYou) {
  auto& pool = Start().poolData;
  pool.isNetVs = true;
  pool.opponentData.name = "Ann";
  EXPECT_EQ(pool.GetCurPlayerDspName(0), "You");
  EXPECT_EQ(pool.GetCurPlayerDspName(1), "Ann");
  pool.opponentData.name = "You";
  EXPECT_EQ(pool.GetCurPlayerDspName(1), "Opponent") << "the opponent has chosen this name";
}

TEST_F(Match, SpecialSuccessesCanBeShared) {
  auto& pool = Start().poolData;
  constexpr int kNone = -1, kTenWinsInARow = 2, kCombo = 6, kMagicShot = 7;
  EXPECT_EQ(ShareData::GetSharedIds(pool), std::pair(kNone, kNone));
  pool.vsStatisData.maxComboInOneRound = 6;
  EXPECT_EQ(ShareData::GetSharedIds(pool), std::pair(kCombo, kNone));
  pool.selfData.winStreak = 10;
  pool.vsStatisData.maxPottedInOneShoot = 3;
  EXPECT_EQ(ShareData::GetSharedIds(pool), std::pair(kTenWinsInARow, kMagicShot));
  EXPECT_EQ(ShareData::GetDataById(kCombo)->GetDsp(pool), "I potted 6 shots in a row without a miss!");
}

TEST_F(Match, OnlyThePlayersOwnRecordChangesTheShop) {
  auto& data = Start();
  CCPlayer player;
  player.set_id("42");
  player.set_lv(0);  // the server's levels start at 0
  auto* cue = player.mutable_asset_data()->add_cues();
  cue->set_id(3);
  cue->set_left_use_times(17);
  player.mutable_other_data()->add_daily_bouns_states(1);  // not collected yet
  data.poolData.UpdateSelfData_Create(player);
  EXPECT_EQ(data.playerData.lv, 1);
  EXPECT_EQ(data.playerData.str_lv, "1");
  EXPECT_FALSE(data.assetData.IsOwnCue(0)) << "the server's list must replace the starter cue";
  EXPECT_TRUE(data.playerData.other_data.HasDailyBounsNotGet());
  EXPECT_EQ(CueData::GetCueDataById(3)->Str_Durability, "17/200");
  EXPECT_EQ(data.playerData.videoData.reward_items.size(), 4u)
      << "an empty list must keep the default rewards";

  cue->set_left_use_times(5);
  data.netData.otherPlayerAssetData.UpdateData(player.asset_data());
  EXPECT_EQ(data.netData.otherPlayerAssetData.Get_DDCue(3)->durability, 5);
  EXPECT_EQ(CueData::GetCueDataById(3)->Str_Durability, "17/200");
}

/// Simulates a server and a player. In random order, matches begin and end, the player leaves matches, the
/// connection breaks, logins are slow, and results arrive late or never.
struct RandomMatches {
  // A message from the server, with the player's record at the time of sending.
  struct Message {
    int match;  // 0: no match is running
    int64_t exp;
    int played;  // matches that the server has counted
    bool isNextRound = false;
  };
  GameData& data;
  const int expPerMatch, countPerMatch;  // what a match adds to `exp` and `played`; may be 0
  std::mt19937 random;
  int64_t exp = 500;  // `exp` and `played` are the server's values
  int played = 0;
  int lastMatch = 0, runningMatch = 0;  // the server's newest and running match; 0: none
  int tableMatch = 0;                   // the match whose table is open
  int foundMatch = 0;                   // a match that has begun, but whose table isn't open yet
  int unplayedFinal = 0;                // a final that is won because the opponent has left
  int unreportedMatch = 0;              // a match whose result the server never sends: the client decides it
  bool isInTour = false;                // between two tournament rounds, according to the login
  std::set<int> matchesWithResult;      // matches whose results have arrived
  std::deque<Message> begins, results, logins;  // not delivered yet

  bool CoinToss() { return random() % 2; }
  int& State() { return data.netData.resume_SyncData.game_state; }
  void End(int gainedExp, int gainedCount) {
    exp += gainedExp;
    played += gainedCount;
    results.push_back({std::exchange(runningMatch, 0), exp, played});
  }
  void EnterTable(int match) {
    State() = SyncData::kRunning;
    data.netData.OnTableEntered();
    tableMatch = match;
    foundMatch = 0;
    EXPECT_EQ(IsOver(), matchesWithResult.count(match) == 1)
        << "a result that has already arrived must be shown at its table";
  }
  /// Returns whether the match at the table has its result. In this test, `rewardCoin` contains the number of
  /// the match that a result belongs to.
  bool IsOver() {
    const WinData& result = data.netData.winData;
    EXPECT_FALSE(tableMatch && runningMatch == tableMatch && result.isValid)
        << "the result of another match has ended the running match";
    EXPECT_TRUE(!matchesWithResult.count(tableMatch) || (result.isValid && result.rewardCoin == tableMatch))
        << "the result of this match is missing";
    return result.isValid;
  }
  /// Returns whether the player isn't at a table, or has finished the match there.
  bool IsDone() { return !tableMatch || IsOver() || State() == SyncData::kWon; }
  void Deliver(std::deque<Message>& messages, const std::function<void(const Message&)>& handle) {
    const Message message = messages.front();
    messages.pop_front();
    data.playerData.exp = message.exp;
    data.playerData.statis_8ball.win = message.played;
    handle(message);
  }
  void BreakConnection() {
    begins.clear();
    results.clear();
    foundMatch = unplayedFinal = 0;
    // The match may end without a connection. Then its result is lost.
    if (CoinToss() && runningMatch) {
      End(expPerMatch, countPerMatch);
      results.clear();
    }
    exp += CoinToss();  // the player may have got experience in another way
    isInTour = !runningMatch && tableMatch && CoinToss();
    data.netData.OnLoginSent();
    logins = {{runningMatch, exp, played}};
  }
  void OnLoginAnswer(const Message& login) {
    data.netData.OnLoginAnswer(login.match, /*isNewConnection=*/true);
    if (login.match && (login.match != tableMatch || CoinToss())) EnterTable(login.match);
    if (!login.match && !data.netData.IsLoginOutdated()) tableMatch = 0;
  }
  void Step() {
    enum {
      kEndMatch,
      kStartMatch,
      kOpenTable,
      kLeaveMatch,
      kBreakConnection,
      kDeliverBegin,
      kDeliverLogin,
      kWinUnplayedFinal,
      kDeliverResult
    };
    const int action = std::min(int(random() % 10), int(kDeliverResult));  // results are twice as likely
    const bool isOnline = logins.empty();
    const bool canStartMatch = !runningMatch && begins.empty() && !foundMatch && !unplayedFinal;
    if (action == kEndMatch && runningMatch) {
      const bool isPlayedOut = runningMatch == tableMatch && CoinToss();
      if (isPlayedOut) State() = SyncData::kWon;
      // The client notices that a result is missing only if the match has changed the player's record.
      unreportedMatch = isPlayedOut && (expPerMatch || countPerMatch) && CoinToss() ? runningMatch : 0;
      End(expPerMatch, countPerMatch);
      if (unreportedMatch) results.pop_back();
    }
    // No match starts while a login answer that reports a running match is still on its way.
    if (action == kStartMatch && canStartMatch && (isOnline || !logins.front().match)) {
      // The next round may begin before the result of the last match has arrived. Some servers add a match to
      // the player's record only when they send its result, so this message may contain the old record.
      const bool isNextRound = tableMatch && (!IsOver() || CoinToss());
      const bool isLastMatchUnrecorded = isNextRound && tableMatch != unreportedMatch && CoinToss();
      const auto& record = data.playerData;
      runningMatch = ++lastMatch;
      begins.push_back({runningMatch, isLastMatchUnrecorded ? record.exp : exp,
                        isLastMatchUnrecorded ? record.statis_8ball.win : played, isNextRound});
      isInTour = false;
    }
    if (action == kOpenTable && foundMatch && IsDone()) EnterTable(foundMatch);
    // The player leaves the match. The match may then not change the player's record, and the server may
    // never send its result.
    if (action == kLeaveMatch && isOnline && tableMatch && (runningMatch == tableMatch || IsDone())) {
      if (runningMatch == tableMatch) {
        End(CoinToss() ? expPerMatch / 4 : 0, CoinToss() * countPerMatch);
        if ((expPerMatch || countPerMatch) && CoinToss()) results.pop_back();
      }
      tableMatch = 0;
    }
    if (action == kBreakConnection && CoinToss()) BreakConnection();
    if (action == kDeliverBegin && !begins.empty())
      Deliver(begins, [this](const Message& message) {
        data.netData.OnNewMatch(message.isNextRound);
        foundMatch = message.match;
      });
    if (action == kDeliverLogin && !isOnline)
      Deliver(logins, [this](const Message& message) { OnLoginAnswer(message); });
    if (action == kWinUnplayedFinal && isOnline && canStartMatch &&
        (tableMatch ? matchesWithResult.count(tableMatch) : isInTour)) {
      unplayedFinal = ++lastMatch;
      exp += expPerMatch;
      played += countPerMatch;
      results.push_back({unplayedFinal, exp, played});
    }
    // A result arrives only after the message that begins its match.
    const bool hasBegun =
        !results.empty() && (begins.empty() || begins.front().match > results.front().match);
    if (action == kDeliverResult && hasBegun && isOnline)
      Deliver(results, [this](const Message& message) {
        WinData result;
        result.isValid = result.isWin = true;
        result.isTourChampion = message.match == unplayedFinal;
        result.rewardCoin = message.match;
        data.netData.AssignResult(result);
        matchesWithResult.insert(message.match);
        if (message.match != unplayedFinal) return;
        EXPECT_EQ(std::exchange(data.netData.outPlayWinData, {}).rewardCoin, unplayedFinal)
            << "the tournament bracket must get this result";
        unplayedFinal = 0;
      });
    IsOver();
    const bool isPlayed = tableMatch && runningMatch == tableMatch && logins.empty();
    EXPECT_FALSE(isPlayed && data.netData.HasAllResults())
        << "a match that is still being played counts as over";
  }
};

TEST_F(Match, AResultReachesItsMatchInAnyOrderOfMessages) {
  auto& data = Start();
  for (unsigned seed = 0; seed < 10000 && !HasFailure(); ++seed) {
    const int expPerMatch = seed % 2 ? 20 : 0, countPerMatch = seed / 2 % 2;
    SCOPED_TRACE(fmt::format("seed {}: {} experience, {} counted", seed, expPerMatch, countPerMatch));
    data.netData = {};
    data.playerData.exp = 500;
    data.playerData.statis_8ball.win = 0;
    RandomMatches matches{data, expPerMatch, countPerMatch, std::mt19937(seed)};
    for (int step = 0; step < 60; ++step) matches.Step();
  }
}

TEST_F(Match, AMissingResultDoesNotAffectTheNextMatch) {
  auto& data = Start();
  for (int match = 0; match < 3; ++match) {
    data.netData.OnNewMatch(/*isNextRound=*/false);
    data.netData.OnTableEntered();
    if (match == 1) continue;  // its result is lost
    WinData result;
    result.isValid = true;
    data.playerData.exp += 20;  // the player's record now includes this match
    data.netData.AssignResult(result);
    EXPECT_TRUE(data.netData.winData.isValid);
  }
}

TEST_F(Match, ALateResultReplacesOnlyAProvisionalOne) {
  auto& net = Start().netData;
  WinData result;
  result.isValid = true;
  for (const bool isProvisional : {false, true}) {
    net.OnNewMatch(/*isNextRound=*/false);
    net.OnTableEntered();
    // After this login, the game expects no result any more.
    net.OnLoginSent();
    net.OnLoginAnswer(/*isMatchRunning=*/false, /*isNewConnection=*/true);
    net.winData.isProvisional = isProvisional;  // true: decided by the game, without the server
    net.AssignResult(result);
    EXPECT_EQ(std::exchange(net.winData.isValid, false), isProvisional);
    net.AssignResult(result);
    EXPECT_FALSE(net.winData.isValid || net.outPlayWinData.isValid) << "the result was used twice";
  }
}

TEST_F(Match, AnOutdatedLoginDoesNotHideTheResult) {
  auto& net = Start().netData;
  WinData result;
  result.isValid = true;
  const auto logInAgain = [&](bool isMatchRunning) {
    net.OnLoginSent();
    net.OnLoginAnswer(isMatchRunning, /*isNewConnection=*/true);
  };
  net.OnNewMatch(/*isNextRound=*/false);
  net.OnTableEntered();
  logInAgain(/*isMatchRunning=*/false);  // the server doesn't know the match yet
  logInAgain(/*isMatchRunning=*/true);
  net.OnTableEntered();
  net.AssignResult(result);
  EXPECT_TRUE(net.winData.isValid);

  net.OnNewMatch(/*isNextRound=*/false);
  net.OnLoginSent();
  net.AssignResult(result);
  // The server wrote this answer before the match was over.
  net.OnLoginAnswer(/*isMatchRunning=*/true, /*isNewConnection=*/true);
  net.OnTableEntered();
  EXPECT_TRUE(net.winData.isValid);
}

TEST_F(Match, RankingsPlaceThePlayerByTheNewestWinnings) {
  auto& data = Start();
  data.playerData.id = "me";
  data.playerData.lv = 7;
  data.playerData.avatar_id = 5;
  data.playerData.AvatarFrameId = 2;
  // Returns a server's list. The winnings fall by 1 from place to place, down to `minWinnings`. `selfId` is
  // in the third place, unless it is empty.
  const auto week = [](int players, const std::string& selfId, int64_t minWinnings) {
    std::vector<WeekScoreItem> items(size_t(players), WeekScoreItem{});
    for (int i = 0; i < players; ++i)
      items[size_t(i)].Update(std::to_string(i), /*newName=*/"", /*newLv=*/0, minWinnings + players - 1 - i,
                              /*newRegion=*/0);
    if (!selfId.empty()) items[2].id = selfId;
    return items;
  };
  WeekScoreStatis ranking;
  ranking.Update(week(50, "", 1000), /*weeklyWinnings=*/500, /*players=*/1000);
  EXPECT_EQ(ranking.selfRank, 65)
      << "a player with half the winnings of the last listed player gets an estimated place";
  EXPECT_EQ(ranking.items.size(), 50u) << "the player must not be listed";
  EXPECT_EQ(ranking.selfItem.lv, "7");
  EXPECT_EQ(ranking.selfItem.iconId, 5);
  EXPECT_EQ(ranking.selfItem.avatarFrameId, 2);
  ranking.Update(week(10, "me", 1000), /*weeklyWinnings=*/1003, /*players=*/10);
  // The six rows include the player's old row, with 1007.
  EXPECT_EQ(ranking.selfRank, 6) << "six rows of the server's list have more than 1003";
  EXPECT_EQ(ranking.items[6].id, "me") << "the player's position must follow the newest winnings";
  EXPECT_EQ(ranking.items.size(), 10u);

  auto& rank = data.netData.rankData;
  rank.last_region_Statis.UpdateLastWeek(week(10, "me", 1000), /*winnings=*/0, /*players=*/10);
  EXPECT_TRUE(rank.CanGetReward(Var::TYPE_REGION));
  data.playerData.other_data.prized_state = Var::TYPE_REGION;
  EXPECT_FALSE(rank.CanGetReward(Var::TYPE_REGION)) << "the reward was claimed before";
}

TEST_F(Match, TheSpinOfferProgressIsValidForEveryInterval) {
  OtherData other;
  other.playFreeSpinTimes = 19;
  const std::pair<int, float> cases[] = {{10, 1}, {1, 1}, {-1, 0}, {0, 0}, {20, 1}};
  for (const auto& [interval, progress] : cases) {
    ServerConfigureData::FREE_SPIN_SPECIAL_OFFER_INTERVAL = interval;
    EXPECT_FLOAT_EQ(other.GetFreeSpinSpecialOfferProgress(), progress) << interval;
  }
  ServerConfigureData::FREE_SPIN_SPECIAL_OFFER_INTERVAL = 10;  // the default again
}

}  // namespace
