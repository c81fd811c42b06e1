/*
 * Checks that the player's records survive storage, a second running copy of the game, account
 * changes and bad messages from the server. The storage tests put texts into storedValues() or
 * change the loaded data and save it, then call Start(), which begins a new run and returns its
 * GameData. What a later Start() returns is the proof of what really reached the data folder. The
 * tests for server messages fill a protobuf message, hand it to Update() and look at the validity
 * flags and the derived values. In both groups one input is changed at a time, so the order of the
 * steps matters.
 */
#include <sys/wait.h>
#include <unistd.h>

#include "Device.h"
#include "core/module/GlobalEvent.h"
#include "core/values/Var.h"
#include "data/NetData.h"
#include "data/match/PoolData.h"
#include "data/match/ProtoHelper.h"
#include "data/records/AchData.h"
#include "data/records/AssetData.h"
#include "data/records/PlayerBasicInfo.h"
#include "data/records/PlayerData.h"
#include "data/records/SettingData.h"
#include "data/tables/items/CueData.h"
#include "data/tables/offers/ChipPromotionData.h"
#include "data/tables/play/VsModeData.h"
#include "proto/poolproto.h"

namespace {

using Records = Device;  // the fixture: a device with an empty data folder

/// A record from an old version of the game: members in any order, some missing, some no longer used.
constexpr auto kOldPlayer = R"({"VipData":{"level":3,"exp":7,"transfered":true,"showTransferResult":false},
  "VideoData":{"nth":-1,"next_refresh_time":99,"reward_items":[]},"valid":true,"id":"77","name":"Marlowe","token":"secret-token",
  "coin":9000000000,"lv":24,"lv_progress":0.25,"faceBookId":null,"statis_8ball":null,"statis_9ball":{"win":3,"lose":1,"PlayCount":4},
  "other_data":{"dailyBouns_States":[2,1,0],"festivalActivityDatas":[{"id":5,"endTime":123456789012}],"linkFacebookState":true},
  "chipPromotPrefsData":{"id":100001,"beginTime":"02/29/2024 23:59:58","limitTime":1800},"gone":[1,2,{"x":null}],
  "prefsKey":"PlayerData"})";

// The three records mix usable members with null, unknown and missing ones. A member that can't be
// used falls back to its default and must not stop the rest of its record from being read.
TEST_F(Records, RecordsOfAnOldVersionAreRead) {
  storedValues().set("PlayerData", kOldPlayer);
  // The keys of the maps are ids as text. `framgents` is the name that the record itself uses, so
  // the stored text must spell it the same way.
  storedValues().set(
      "AssetData",
      R"({"cues":{"3":{"id":3,"durability":12,"autoCharge":true}},"framgents":{"1":{"id":1,"num":4}},
    "tables":{"0":{"id":0,"left_use_time":-1}},"avatarIds":[0,2],"prefsKey":"AssetData"})");
  storedValues().set("SettingData",
                     R"({"startGameTimes":8,"musicOn":false,"PrevClientVersionCode":"2.2.5"})");
  storedValues().flush();
  auto& data = Start();
  const auto& player = data.playerData;
  EXPECT_EQ(player.coin, 9000000000);
  // The record has null for `statis_8ball`, which must read like a record without any matches. In
  // `statis_9ball`, 3 wins and 1 loss make 4.
  EXPECT_EQ(player.statis_8ball.PlayCount(), 0);
  EXPECT_EQ(player.statis_9ball.PlayCount(), 4);
  EXPECT_EQ(player.other_data.dailyBouns_States, (std::vector{2, 1, 0}));
  EXPECT_EQ(player.other_data.festivalActivityDatas.at(0).endTime, 123456789012);
  EXPECT_EQ(player.other_data.last_weekly_winnings, -1) << "a missing member must keep its default";
  EXPECT_EQ(player.vipData.level, 0) << "the VIP level must come from the server";
  EXPECT_EQ(player.videoData.reward_items.size(), 4u) << "the stored rewards must be ignored";
  EXPECT_TRUE(player.AllowAddAsFriend);
  EXPECT_TRUE(data.assetData.IsCueAutoCharge(*CueData::GetCueDataById(3)));
  EXPECT_EQ(data.assetData.GetFragmentNum(1), 4);
  EXPECT_FALSE(data.settingData.musicOn);
  EXPECT_EQ(data.settingData.cueSensitiveLevel, 1);
  EXPECT_EQ(data.settingData.startGameTimes, 9) << "this start must count, too";
  // If a member were unreadable, the text of the record would be stored here.
  EXPECT_EQ(storedValues().get("PlayerData.broken"), "");

  // The record contains `linkFacebookState`, so its id and token belong to the Facebook account.
  EXPECT_TRUE(data.IsUsingFacebookPlayer);
  // While the Facebook account is in use, GetUUID() and GetToken() answer from FacebookPlayer.
  // That is why clearing its token below changes the result of GetToken() at once.
  EXPECT_EQ(data.GetUUID(), "77");
  EXPECT_EQ(data.GetToken(), "secret-token");
  data.FacebookPlayer.Token.clear();
  EXPECT_EQ(data.GetToken(), "1234") << "the server knows this text as \"none\"";

  // Writing must keep the format of the date, the null of an unset id, and a coin count that needs
  // more than 32 bits. The VIP level shows the reset value 0, not the 3 that was stored.
  const auto text = player.ToJsonString();
  for (const char* part :
       {R"("beginTime":"02/29/2024 23:59:58")", R"("faceBookId":null)", R"("VipData":{"level":0)",
        R"("prefsKey":"PlayerData")", R"("PlayCount":4)", R"("coin":9000000000)"})
    EXPECT_NE(text.find(part), std::string::npos) << part;
}

// Each number here is at or beyond a limit of its type, so plain arithmetic on it would overflow.
// The values must be brought into a usable range before the game calculates with them.
TEST_F(Records, HugeNumbersInARecordDoNotOverflow) {
  storedValues().set("SettingData", R"({"startGameTimes":2147483647,"helpItemTipId":-3})");
  storedValues().set("PlayerData", R"({"coin":9223372036854775807,"lv_progress":1e300,
    "statis_8ball":{"win":2147483647,"lose":2147483647,"draw":2147483647},"statis_9ball":{"win":-2147483648,"lose":-2147483648}})");
  storedValues().flush();
  auto& data = Start();
  // The start adds one to this counter. With the stored 2147483647, the largest 32-bit value, a
  // plain increment would overflow.
  EXPECT_GT(data.settingData.startGameTimes, 0);
  EXPECT_EQ(data.settingData.helpItemTipId, 0);
  // The product fits into 64 bits only if the coins are at most 9223372036854775, about a
  // thousandth of the stored number. So the loaded value must have been limited.
  EXPECT_GT(data.playerData.coin * 1000, 0);
  EXPECT_LT(data.playerData.lv_progress, 1e9);
  // The three counts add up to 6442450941, which is too much for 32 bits. The two negative counts
  // of 9-ball add up to -4294967296, so the sum must be wide enough or limited in both directions.
  EXPECT_GT(data.playerData.statis_8ball.PlayCount(), 0);
  EXPECT_LT(data.playerData.statis_9ball.PlayCount(), 0);
}

// An entry of a map is kept or dropped as a whole. Achievement "7" has a readable `num`, but its
// id is not a number, so nothing of it remains. Cue "3" is no object at all, and cue "4" has an
// unreadable id, which leaves only cue "0".
TEST_F(Records, DamagedEntriesAreSkipped) {
  storedValues().set("AssetData", R"({"cues":{"0":{"id":0,"durability":-1},"3":"?","4":{"id":"?"}}})");
  storedValues().set("AchData", R"({"achs":{"6":{"id":6,"num":2},"7":{"id":"?","num":95}}})");
  storedValues().flush();
  EXPECT_EQ(Start().assetData.CueCount(), 1);
  EXPECT_EQ(GameData::Instance().achData.achs.size(), 1u);
}

TEST_F(Records, RecordsReadBackAsTheyWereWritten) {
  auto& data = Start();
  // The name has a letter outside ASCII and a four-byte UTF-8 sequence, because both must pass
  // through the JSON text unchanged.
  data.playerData.name = "Ælfgifu \xF0\x9F\x8E\xB1";
  // The time is in the year 2025: it counts from the start of the year 1.
  data.playerData.chipPromotPrefsData.emplace().Init(/*newId=*/5, {.ms = 63900000000000}, /*limit=*/60);
  data.assetData.AddBox(1);
  data.achData.achs["6"] = {.id = 6, .state = 4, .num = 11};
  data.FacebookPlayer.Update("an id", "a token", "a Facebook id");
  // Reads the written text into a new record with default values and writes it again. Comparing
  // the two texts works for each of these record types without a comparison operator.
  // ReadJsonString() returns something empty when it could read everything.
  const auto expectSameAfterReading = [](auto& record) {
    std::remove_reference_t<decltype(record)> copy;
    const auto text = record.ToJsonString();
    EXPECT_TRUE(copy.ReadJsonString(text).empty());
    EXPECT_EQ(copy.ToJsonString(), text);
  };
  expectSameAfterReading(data.playerData);
  expectSameAfterReading(data.assetData);
  expectSameAfterReading(data.settingData);
  expectSameAfterReading(data.achData);
  expectSameAfterReading(data.GuestPlayer);
  expectSameAfterReading(data.FacebookPlayer);
}

/// Runs `change` in another process with the same data folder, saves the data there, and ends the process.
void RunInOtherProcess(const std::function<void(GameData&)>& change) {
  // The child begins with a copy of this process's memory, including the loaded GameData. It
  // therefore restarts GameData before the change, so that it acts like a second copy of the game.
  const pid_t other = fork();
  if (other == 0) {
    GameData::Restart();
    change(GameData::Instance());
    // _exit() ends the child here without running exit handlers or returning into the test
    // framework, which would go on with the remaining tests twice. The result of Save() becomes
    // the exit code.
    _exit(GameData::Instance().Save() ? 0 : 1);
  }
  // The value 1 remains if waitpid() has no child to report, for example after a failed fork(),
  // and then the expectation fails. A status of 0 means a normal end with exit code 0.
  int status = 1;
  waitpid(other, &status, 0);
  EXPECT_EQ(status, 0);
}

// Sets the same id and token in the player's record and in the current account, so that the two
// agree when they are saved.
void LogIn(GameData& data, const std::string& id, const std::string& token) {
  data.playerData.id = id;
  data.playerData.UpdateToken(token);
  data.UpdateCurrPlayer(id, token, /*fbId=*/"");
}

// Both processes start from the same saved login. This one has loaded its data before the other
// one saves, so its own Save() meets newer records in the folder and has to merge with them.
TEST_F(Records, TwoCopiesOfTheGameSaveOnlyTheirOwnChanges) {
  LogIn(Start(), "42", "a token");
  GameData::Instance().Save();
  auto& data = Start();
  RunInOtherProcess([](GameData& other) {
    other.settingData.musicOn = false;
    other.assetData.AddTable(3);
    LogIn(other, "42", "a newer token");
  });
  // The two copies change different members of the same settings and add different tables to the
  // same map. Writing whole records would lose `musicOn` and table 3, and would bring back the
  // older token, which this process has loaded but not changed.
  data.settingData.cueSensitiveLevel = 2;
  data.assetData.AddTable(4);
  data.playerData.coin = 50;
  data.Save();

  auto& next = Start();
  EXPECT_FALSE(next.settingData.musicOn);
  EXPECT_EQ(next.settingData.cueSensitiveLevel, 2);
  EXPECT_TRUE(next.assetData.IsOwnTable(3));
  EXPECT_TRUE(next.assetData.IsOwnTable(4));
  EXPECT_EQ(next.playerData.coin, 50);
  EXPECT_EQ(next.GetToken(), "a newer token") << "the old token is no longer valid";

  // Now both copies change the login. The later save must win with its id and token together,
  // since id "42" with the token of player "77" would be of no use.
  RunInOtherProcess([](GameData& other) { LogIn(other, "77", "another player's token"); });
  LogIn(next, "42", "the newest token");
  next.Save();
  EXPECT_EQ(Start().GetUUID(), "42");
  EXPECT_EQ(GameData::Instance().GetToken(), "the newest token");
}

TEST_F(Records, DeletingTheAccountClearsItsData) {
  auto& data = Start();
  data.UpdateCurrPlayer("42", "a-token", /*fbId=*/"");
  data.playerData.id = "42";
  data.playerData.coin = 5;
  data.assetData.AddFragment(3);
  EXPECT_FALSE(data.IsCreateUUID());
  // No Save() follows the deletion. The next Start() must already find the account gone.
  data.DeleteCurruntAccountData();
  auto& next = Start();
  EXPECT_TRUE(next.IsCreateUUID());
  EXPECT_EQ(next.GetUUID(), "1234");
  EXPECT_EQ(next.playerData.coin, 0);
  EXPECT_EQ(next.assetData.GetFragmentNum(3), 0);
  // The whole text of the file is searched, because a token left under some other key would not
  // show up in the loaded data.
  EXPECT_EQ(readFile(folder + "/preferences.json")->find("a-token"), std::string::npos);
}

// Both numbers include the cue ball.
constexpr int kBallsIn8Ball = 16, kBallsIn9Ball = 10;
constexpr int kRunning = 1;  // the server's number for a running match

// Returns balls with the ids 0 to count - 1, each once. Ball 0 is the cue ball.
std::vector<pool::PoolBall> Rack(int count) {
  std::vector<pool::PoolBall> balls(static_cast<size_t>(count));
  for (int i = 0; i < count; ++i) balls[size_t(i)].id = i;
  return balls;
}

TEST_F(Records, AnInvalidTableFromTheServerIsRefused) {
  auto& data = Start();
  CCSyncData validTable;
  validTable.set_game_state(kRunning);
  validTable.set_turn(1);
  *validTable.mutable_ball_pos() = ProtoHelper::CreateCCBalls(Rack(kBallsIn8Ball));
  // `shot` refers to a part of `validTable`, so later changes through it also change that message.
  auto& shot = *validTable.mutable_shoot_status();
  shot.set_has_shooted(true);
  *shot.mutable_balls() = validTable.ball_pos();
  // Each function damages one thing in a fresh copy of the valid table, so a refusal can have only
  // that cause. For the duplicate, ball 3 gets the id 4: there are still 16 balls, so counting
  // them is not enough to notice it.
  const std::pair<const char*, std::function<void(CCSyncData&)>> faults[] = {
      {"no turn", [](auto& table) { table.clear_turn(); }},
      {"no balls", [](auto& table) { table.clear_ball_pos(); }},
      {"a ball is missing", [](auto& table) { table.mutable_ball_pos()->RemoveLast(); }},
      {"a ball is duplicated", [](auto& table) { table.mutable_ball_pos(3)->set_ball_id(4); }},
      {"an incomplete result",
       [](auto& table) { table.mutable_self_player_status()->mutable_rrs()->add_balls(); }},
      {"a shot without a cue ball",
       [](auto& table) { table.mutable_shoot_status()->mutable_balls(0)->set_is_available(false); }},
  };
  for (const auto& [fault, damage] : faults) {
    // The data is reset for each fault, so that the result of an earlier round can't decide this
    // one.
    data.netData.resume_SyncData = {};
    CCSyncData table = validTable;
    damage(table);
    data.netData.resume_SyncData.Update(table);
    EXPECT_FALSE(data.netData.resume_SyncData.isValid) << fault;
  }
  validTable.mutable_ball_pos()->SwapElements(0, 5);  // the balls may be in any order
  data.netData.resume_SyncData.Update(validTable);
  EXPECT_TRUE(data.netData.resume_SyncData.isValid);

  auto& opponent = data.poolData.oppoShootData;
  // One ball less makes the shot incomplete. The list that is put back afterwards has the swapped
  // order from above, so a shot must accept its balls in any order, too.
  shot.mutable_balls()->RemoveLast();
  opponent.Update(shot);
  EXPECT_FALSE(opponent.valid);
  *shot.mutable_balls() = validTable.ball_pos();
  opponent.Update(shot);
  EXPECT_TRUE(opponent.valid);
}

TEST_F(Records, AnInterruptedMatchCanBeResumed) {
  auto& data = Start();
  CCCurPlayGameState state;
  data.netData.playGameStateData.Update(state);
  EXPECT_FALSE(data.netData.playGameStateData.isvalid) << "an empty answer must mean that there is no match";
  // Calling the mutable_ functions is enough to create the nested messages. The state now has a
  // match, but one without a turn, a running state or balls.
  auto* table = state.mutable_pvp_state()->mutable_syncdata();
  data.netData.playGameStateData.Update(state);
  EXPECT_FALSE(data.netData.playGameStateData.IsPvpOk()) << "the match has not begun";
  // Ten balls are a complete table for 9-ball, so the check must accept this number as well as the
  // 16 of 8-ball.
  table->set_game_state(kRunning);
  table->set_turn(2);
  *table->mutable_ball_pos() = ProtoHelper::CreateCCBalls(Rack(kBallsIn9Ball));
  constexpr int kOwnPrepareState = 7, kOpponentsPrepareState = 8;  // any two values
  table->mutable_self_player_status()->set_round_prepare_state(kOwnPrepareState);
  table->mutable_oppo_player_status()->set_round_prepare_state(kOpponentsPrepareState);
  data.netData.playGameStateData.Update(state);
  EXPECT_TRUE(data.netData.playGameStateData.IsPvpOk());
  auto& sync = data.netData.resume_SyncData;
  // In the message, `turn` is 1 for this player and 2 for the opponent. The game counts from 0.
  for (const auto& [turn, prepare] : {std::pair(1, kOwnPrepareState), std::pair(2, kOpponentsPrepareState)}) {
    // The prepare state must come from the player whose turn it is: turn 1 gives 0 and this
    // player's 7, turn 2 gives 1 and the opponent's 8.
    table->set_turn(turn);
    sync.Update(*table);
    EXPECT_EQ(sync.turn, turn - 1);
    EXPECT_EQ(sync.roundPrepareState, prepare);
  }
}

// The room number arrives in a message and selects an entry of `tourRoomDatas`, so a number
// outside the known rooms must be dropped before it is used.
TEST_F(Records, TournamentPlayersInUnknownRoomsAreIgnored) {
  auto& data = Start();
  std::vector<std::shared_ptr<const CCTourPlayerState>> players;
  // Room 0 belongs to the first round, and room 5 to the second.
  constexpr int kUnknownRoom = 99;
  // Seat 0 is the first player of a room and seat 1 the second, so "p5" must appear as `player2`
  // of room 5.
  for (const auto& [room, seat] : {std::pair(0, 0), std::pair(5, 1), std::pair(kUnknownRoom, 0)}) {
    auto player = std::make_shared<CCTourPlayerState>();
    player->set_user_id("p" + std::to_string(room));
    player->set_roomnum(room);
    player->set_in_room_no(seat);
    player->set_left_ball_count(8);
    players.push_back(player);
  }
  auto& tour = data.netData.tourData;
  tour.Update(players);
  EXPECT_EQ(tour.GetValidPlayerCount(), 1) << "only the rooms of the first round count";
  EXPECT_TRUE(tour.IsPlayerInRoom(5, "p5"));
  EXPECT_FALSE(tour.IsPlayerInRoom(kUnknownRoom, "p99"));
  EXPECT_EQ(tour.tourRoomDatas[5].player2.left_ball_count_str, "x7") << "the black 8-ball must not count";
}

/// The game tries to load ChipPromotion at most five times per run. The start uses two attempts: for the copy
/// in the data folder, which is missing, and for the built-in table.
TEST_F(Records, SomeTablesAreReloadedOnlyAFewTimesPerRun) {
  auto& data = Start();
  // Puts a table with a single row into the data folder and has it loaded, as after a download.
  // ReloadData() takes the file name with its extension, but TableFile() takes the name without
  // it.
  const auto download = [&](const char* table, int id) {
    // The records of a table: a description, the number of rows, the header, the rows.
    writeFile(TableFile(table), "t[sp]\n1[sp]\nm_Id,[sp]\n" + std::to_string(id) + ",[sp]\n");
    data.ReloadData(std::string(table) + ".txt");
  };
  // Three loads remain for ChipPromotion, so the ids 1, 2 and 3 are taken and the later files are
  // ignored. VsMode has no such limit and ends with id 8.
  for (int id = 1; id <= 8; ++id) {
    download("ChipPromotion", id);
    download("VsMode", id);
  }
  EXPECT_EQ(ChipPromotionData::Datas().At(0)->m_Id, 3) << "the start has used two of the five loads";
  EXPECT_EQ(VsModeData::Datas().At(0)->m_Id, 8);
}

// The message has another id than the current player. The ordinary update must then take nothing
// from it, not even the coins, while the update for a login takes both.
TEST_F(Records, OnlyALoginChangesTheAccount) {
  auto& data = Start();
  CCPlayer player;
  player.set_id("7");
  player.set_coin(50);
  data.poolData.UpdateSelfData_Base(player);
  EXPECT_EQ(data.playerData.id, "1234");
  EXPECT_EQ(data.playerData.coin, 0);
  data.poolData.UpdateSelfData_Create(player);
  EXPECT_EQ(data.playerData.id, "7");
  EXPECT_EQ(data.playerData.coin, 50);
}

TEST_F(Records, AfterALogoutTheNextStartUsesAGuestAccount) {
  auto& data = Start();
  data.SwitchToFacebookPlayer("20002", "token", "fb", /*isNew=*/true);
  // A stored `linkFacebookState` makes a start use the Facebook account. After the logout it must
  // no longer do so. The guest has never logged in here, so the next start has to ask for a new
  // account.
  data.playerData.other_data.linkFacebookState = true;
  data.SwitchToGuestPlayer();
  data.Save();
  EXPECT_TRUE(Start().IsCreateUUID());
}

TEST_F(Records, ChangingTheAccountNotifiesTheFeatures) {
  Start();
  struct : Alive {
  } owner;
  int changes = 0;
  GlobalEvent::onAccountChanged.AddListener(owner, [&] { ++changes; });
  auto& data = GameData::Instance();
  data.settingData.friendOptionsUnsaid = true;  // friend options were changed without a connection
  // Going from no account to the first one keeps what was set before the login. The second call
  // has the same id and only a newer token, so it is no change either.
  data.UpdateCurrPlayer("10001", "token", /*fbId=*/"");
  EXPECT_EQ(changes, 0) << "the very first login must not count as a change";
  EXPECT_TRUE(data.settingData.friendOptionsUnsaid);
  data.UpdateCurrPlayer("10001", "newer", /*fbId=*/"");
  EXPECT_EQ(changes, 0);
  // The id is now another one, so the listeners are told and settings that belong to the old
  // account are reset. Going back to the guest counts as a second change.
  data.SwitchToFacebookPlayer("20002", "token", "fb", /*isNew=*/false);
  EXPECT_EQ(changes, 1);
  EXPECT_FALSE(data.settingData.friendOptionsUnsaid) << "the options belong to the guest";
  data.SwitchToGuestPlayer();
  EXPECT_EQ(changes, 2);
}
}  // namespace
