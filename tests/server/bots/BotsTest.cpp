#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "data/GameData.h"
#include "engine/io/Files.h"
#include "server/bots/Bot.h"
#include "server/house/Guest.h"
#include "server/house/Room.h"
#include "support/Folder.h"

namespace {

/// The clock jumps from one event to the next, so a match takes milliseconds.
class BotsTest : public testing::Test {
 protected:
  BotsTest() {
    setDataFolder(folder.path);
    GameData::Restart();
    GameData::Load();
  }

  void Open(bool hasPeople) {
    server = std::make_unique<TestServer>(TestServer::Setup{.seed = 7, .hasPeople = hasPeople});
    now = server->Now();
    server->clock.wall = [this] { return now; };
    server->before = [this](Client& client, int code, const std::string& body) {
      if (client.account) Watch(*client.account, code, body);
      return false;
    };
  }

  /// A new player searches for an opponent.
  std::shared_ptr<Guest> Search() {
    auto guest = std::make_shared<Guest>(*server);
    guest->LogIn();
    CCMatchRequest match;
    match.set_user_id("-");
    match.set_contest_type(1);
    guest->SendToServer(match);
    return guest;
  }

  void Watch(Account& account, int code, const std::string& body) {
    const Room* room = Room::Of(account).get();
    if (code == 3 && Decode<CCPVPRequest>(body)->type() == 34) handedBack[room] = now;
    if (code == 87) Compare(account, Decode<CCRoundResultRequest>(body)->rrs());
    if (code != 86) return;
    reported.erase(room);
    if (const auto shot = handedBack.extract(room)) {
      EXPECT_LT(now - shot.mapped(), 2000) << "the turn passes at once";
    }
  }

  /// Compares the results of both players, who simulate each shot on a table of their own.
  void Compare(Account& account, CCRoundResultStatus result) {
    const auto room = Room::Of(account);
    if (!room || room->IsOver()) return;
    if (room->SeatOf(account) == 1) {
      result.set_turn(3 - result.turn());
      if (result.camp() > 1) result.set_camp(5 - result.camp());
      if (result.win() >= 0) result.set_win(1 - result.win());
    }
    result.clear_confirm_state();
    auto& results = reported[room.get()];
    results[room->SeatOf(account)] = result.ShortDebugString();
    if (results.size() < 2) return;
    rounds++;
    if (results[0] != results[1] && different++ == 0) ADD_FAILURE() << results[0] << "\n" << results[1];
    results.clear();
  }

  void Step() {
    const auto next = server->clock.Next();
    ASSERT_TRUE(next);
    now = std::max(now, *next - server->clock.ahead);
    server->Run();
  }

  Folder folder;
  int64_t now = 0;
  std::unique_ptr<TestServer> server;
  std::map<const Room*, std::map<int, std::string>> reported;  ///< in this round, by seat
  std::map<const Room*, int64_t> handedBack;                   ///< when a shot was handed back
  int rounds = 0, different = 0;
};

/// A new player stays in the menu for an evening, with only the friends that every new player gets.
TEST_F(BotsTest, FriendsKnockNowAndThen) {
  Open(true);
  const auto game = std::make_shared<Guest>(*server);
  game->LogIn();
  const int64_t opened = now;
  std::vector<int64_t> minutes{0};
  while (now < opened + 6 * ServerClock::kHour) {
    Step();
    if (game->heard[65].empty()) continue;
    game->heard[65].clear();
    const int64_t minute = (now - opened) / ServerClock::kMinute;
    if (minutes.size() > 1) {
      EXPECT_GE(minute - minutes.back(), 20);
    }
    minutes.push_back(minute);
  }
  EXPECT_GE(minutes[1], 4) << "whoever has just come looks around first";
  EXPECT_GE(minutes.size(), 6u);
}

TEST_F(BotsTest, TwoHundredMatchesLookTheSameFromBothSides) {
  Open(false);
  std::vector<std::shared_ptr<Bot>> bots;
  for (const Person& person : Persons()) {
    bots.push_back(std::make_shared<Bot>(*server, person, AccountOf(*server, person)));
    bots.back()->Come();
  }
  constexpr int kWanted = 200;
  int started = 0, over = 0;
  server->on<MatchOver>([&](MatchOver&) { over++; });
  for (const int64_t end = now + 30 * ServerClock::kDay; over < 2 * kWanted && now < end; Step()) {
    for (size_t i = 0; i + 1 < bots.size(); i += 2) {
      const auto &one = bots[i], &other = bots[i + 1];
      if (started == kWanted || !one->IsFree() || !other->IsFree()) continue;
      constexpr int kModes[] = {1, 101, 6, 105};  // both games, without and with a called pocket
      const int mode = kModes[started++ % 4];
      for (const auto& bot : {one, other}) {
        bot->Want(false);
        bot->Search(mode);
      }
      // In every other match, a bot loses the connection at a random moment.
      if (started % 2)
        server->clock.After(5 + server->Random(200), [=, this] { one->Lose(1 + server->Random(20)); });
    }
  }
  EXPECT_EQ(over, 2 * kWanted);
  EXPECT_GT(rounds, 10 * kWanted);
  EXPECT_EQ(different, 0) << "of " << rounds << " rounds";
}

TEST_F(BotsTest, WhoeverIsAskedForSitsDownAndNobodyElse) {
  Open(true);
  server->Execute("opponent Wilma");
  server->Execute("bot Wilma searches 102");  // she cancels this search when the player needs her
  const auto guest = Search();
  server->Execute("bot \"silent k\" searches 1");
  while (guest->heard[388].empty()) Step();
  EXPECT_EQ(guest->Last<CCNewMatchResponse>().opponent_info().name(), "Wilma");
}

TEST_F(BotsTest, ASearchLastsItsTimeThoughTheOneBeforeWasGivenUp) {
  Open(false);
  for (const char* mode : {"102", "1"}) {
    server->Execute(std::string("bot Wilma searches ") + mode);
    now += 6000;
    server->Run();
  }
  EXPECT_FALSE(Search()->heard[388].empty());
}

TEST_F(BotsTest, WhoeverWantsMoreStaysThoughTheMatchBeforeWasEnough) {
  Open(true);
  server->Execute("opponent Ida");
  const auto guest = std::make_shared<Guest>(*server);
  guest->LogIn();
  const auto play = [&](const char* rematch) {
    CCMatchRequest match;
    match.set_user_id("-");
    match.set_contest_type(1);
    guest->SendToServer(match);
    for (const size_t before = guest->heard[388].size(); guest->heard[388].size() == before;) Step();
    server->Execute(rematch);
    server->Execute("match lose");
    for (const int64_t end = now + 5000; now < end;) Step();
  };
  play("bot Ida rematch no");
  CCQuitRoomRequest quit;
  quit.set_contest_type(1);
  guest->SendToServer(quit);
  play("bot Ida rematch yes");
  for (const int64_t end = now + 30000; now < end;) Step();
  const size_t before = guest->heard[388].size();
  server->Execute("match again");
  for (const int64_t end = now + 5000; now < end;) Step();
  EXPECT_EQ(guest->heard[388].size(), before + 1);
}

TEST_F(BotsTest, WhoeverComesByThemselvesIsNotCalledAwayFromTheResult) {
  Open(true);
  server->Execute("opponent Ida");
  const auto guest = Search();
  server->Execute("bot Ida searches 1");  // before the server lets her search
  ASSERT_EQ(guest->heard[388].size(), 1u);
  server->Execute("bot Ida rematch yes");
  server->Execute("match lose");
  for (const int64_t end = now + 6000; now < end;) Step();
  EXPECT_TRUE(guest->heard[108].empty());
}

TEST_F(BotsTest, ANewcomerMeetsSomebodyGentleAndSeesThemAim) {
  Open(true);
  const auto guest = Search();
  const auto wait = [&](int code) {
    const size_t before = guest->heard[code].size();
    for (const int64_t end = now + ServerClock::kMinute; guest->heard[code].size() == before && now < end;)
      Step();
    EXPECT_GT(guest->heard[code].size(), before) << code;
  };
  wait(388);
  const auto found = guest->Last<CCNewMatchResponse>();
  EXPECT_FALSE(found.sync_data().is_ai());
  EXPECT_EQ(found.sync_data().turn(), 1) << "the newcomer breaks";
  EXPECT_TRUE(std::ranges::any_of(Persons(), [&](const Person& person) {
    return person.isGentle && person.name == found.opponent_info().name();
  })) << found.opponent_info().name();

  guest->SendToServer(CCRoundPrepareRequest());
  wait(387);  // the new player's time runs out
  guest->SendToServer(CCRoundPrepareRequest());
  wait(2384);
  std::set<int> movements;
  for (const auto& movement : guest->heard[103]) {
    CCPVPResponse seen;
    seen.ParseFromString(movement);
    movements.insert(seen.type());
  }
  EXPECT_TRUE(movements.contains(1) && movements.contains(4) && movements.contains(11)) << "turns and pulls";
}

}  // namespace
