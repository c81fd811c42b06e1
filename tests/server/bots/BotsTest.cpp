#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "core/values/Var.h"
#include "data/GameData.h"
#include "server/bots/Bot.h"
#include "server/core/Room.h"
#include "server/core/TestClient.h"

namespace {

/// The clock jumps from one event to the next, so a match takes milliseconds.
class BotsTest : public testing::Test {
 protected:
  BotsTest() {
    GameData::Restart();
    GameData::Load();
  }

  void Open(bool hasActiveBots) {
    server = std::make_unique<TestServer>(TestServer::Setup{.seed = 7, .hasActiveBots = hasActiveBots});
    now = server->Now();
    server->clock.wallMs = [this] { return now; };
    server->intercept = [this](Client& client, int code, const std::string& body) {
      if (client.account) CheckMessage(*client.account, code, body);
      return false;
    };
  }

  /// A new player searches for an opponent.
  std::shared_ptr<TestClient> Search() {
    auto client = std::make_shared<TestClient>(*server);
    client->LogIn();
    CCMatchRequest match;
    match.set_user_id(kIgnored);
    match.set_contest_type(1);
    client->SendToServer(match);
    return client;
  }

  void CheckMessage(Account& account, int code, const std::string& body) {
    const Room* room = Room::Of(account).get();
    if (code == CodeOf<CCPVPRequest> && Decode<CCPVPRequest>(body)->type() == Var::TYPE_GIVEUPSTROKE)
      handedBack[room] = now;
    if (code == CodeOf<CCRoundResultRequest>)
      CompareResults(account, Decode<CCRoundResultRequest>(body)->rrs());
    if (code != CodeOf<CCRoundPrepareRequest>) return;
    reported.erase(room);
    if (const auto shot = handedBack.extract(room)) {
      EXPECT_LT(now - shot.mapped(), 2000) << "the turn must pass at once when a shot is handed back";
    }
  }

  /// Compares the results of both players, who simulate each shot on a table of their own.
  void CompareResults(Account& account, CCRoundResultStatus result) {
    const auto room = Room::Of(account);
    if (!room || room->IsOver()) return;
    // Each result is seen from its player. So swap the players in the result of seat 1: in `turn` 1 and 2, in
    // `camp` 2 (solids) and 3 (stripes), in `win` 0 and 1.
    if (room->SeatOf(account) == 1) {
      result.set_turn(3 - result.turn());
      if (result.camp() > 1) result.set_camp(5 - result.camp());
      if (result.win() >= 0) result.set_win(1 - result.win());
    }
    result.clear_confirm_state();  // differs if a player sends the result again after a lost connection
    auto& results = reported[room.get()];
    results[room->SeatOf(account)] = result.ShortDebugString();
    if (results.size() < 2) return;
    comparedRounds++;
    if (results[0] != results[1] && differentRounds++ == 0) ADD_FAILURE() << results[0] << "\n" << results[1];
    results.clear();
  }

  void Step() {
    const auto next = server->clock.NextCallTime();
    ASSERT_TRUE(next);
    now = std::max(now, *next - server->clock.aheadMs);
    server->RunDueCalls();
  }
  void StepFor(int64_t ms) {
    const int64_t end = now + ms;
    while (now < end) Step();
  }
  /// Steps until this player's match number `count` begins.
  void StepUntilMatch(TestClient& client, size_t count) {
    const int64_t end = now + ServerClock::kMinute;
    while (client.Count<CCNewMatchResponse>() < count && now < end) Step();
    ASSERT_EQ(client.Count<CCNewMatchResponse>(), count) << "no opponent has joined within a minute";
  }

  int64_t now = 0;
  std::unique_ptr<TestServer> server;
  std::map<const Room*, std::map<int, std::string>> reported;  ///< results of the current round, by seat
  std::map<const Room*, int64_t> handedBack;  ///< when a player handed the turn back after a push-out
  int comparedRounds = 0, differentRounds = 0;
};

/// A new player stays in the menu for an evening, with only the friends that every new player gets.
TEST_F(BotsTest, BotsChallengeAFriendNowAndThen) {
  Open(/*hasActiveBots=*/true);
  const auto game = std::make_shared<TestClient>(*server);
  game->LogIn();
  const int64_t opened = now;
  std::vector<int64_t> challengeMinutes;  // since the login
  while (now < opened + 6 * ServerClock::kHour) {
    Step();
    if (game->received[CodeOf<CCFriendMatchRequest>].empty()) continue;
    game->received[CodeOf<CCFriendMatchRequest>].clear();
    const int64_t minute = (now - opened) / ServerClock::kMinute;
    if (!challengeMinutes.empty()) {
      EXPECT_GE(minute - challengeMinutes.back(), 20) << "the bots challenge the player too often";
    }
    challengeMinutes.push_back(minute);
  }
  ASSERT_GE(challengeMinutes.size(), 5u) << "the bots hardly ever challenge the player";
  EXPECT_GE(challengeMinutes.front(), 4) << "a bot challenges a player who has just logged in";
}

TEST_F(BotsTest, BothPlayersReportTheSameResultsInTwoHundredMatches) {
  Open(/*hasActiveBots=*/false);
  std::vector<std::shared_ptr<Bot>> bots;
  for (const BotProfile& person : BotProfiles()) {
    bots.push_back(std::make_shared<Bot>(*server, person, BotAccount(*server, person)));
    bots.back()->LogIn();
  }
  constexpr int kWanted = 200;
  int started = 0, playersFinished = 0;
  server->on<MatchOver>([&](MatchOver&) { playersFinished++; });  // raised for both players of a match
  for (const int64_t end = now + 30 * ServerClock::kDay; playersFinished < 2 * kWanted && now < end; Step()) {
    for (size_t i = 0; i + 1 < bots.size(); i += 2) {
      const auto &first = bots[i], &second = bots[i + 1];
      if (started == kWanted || !first->IsFree() || !second->IsFree()) continue;
      // 8-ball and 9-ball without, then 8-ball and 9-ball with a called pocket
      constexpr int kModes[] = {1, 101, 6, 105};
      const int mode = kModes[started++ % 4];
      for (const auto& bot : {first, second}) {
        bot->SetRematch(false);
        bot->Search(mode);
      }
      // In every other match, a bot loses the connection at a random moment.
      if (started % 2)
        server->clock.AfterPause(5 + server->Random(200),
                                 [=, this] { first->LoseConnection(1 + server->Random(20)); });
    }
  }
  EXPECT_EQ(playersFinished, 2 * kWanted);
  EXPECT_GT(comparedRounds, 10 * kWanted);
  EXPECT_EQ(differentRounds, 0) << "of " << comparedRounds << " rounds";
}

TEST_F(BotsTest, OnlyTheRequestedBotJoinsThePlayer) {
  Open(/*hasActiveBots=*/true);
  server->Execute("opponent Wilma");
  server->Execute("bot Wilma searches 102");  // Wilma must cancel this search to join the player
  const auto client = Search();
  server->Execute("bot \"silent k\" searches 1");
  StepUntilMatch(*client, 1);
  EXPECT_EQ(client->Last<CCNewMatchResponse>().opponent_info().name(), "Wilma");
}

TEST_F(BotsTest, ANewSearchDoesNotEndWithTheCancelledOne) {
  Open(/*hasActiveBots=*/false);
  for (const char* mode : {"102", "1"}) {
    server->Execute(std::string("bot Wilma searches ") + mode);
    now += 6000;  // ms
    server->RunDueCalls();
  }
  // A search takes 10 s. The first one began 12 s ago, the second 6 s ago, so Wilma must still be searching.
  EXPECT_GT(Search()->Count<CCNewMatchResponse>(), 0u);
}

TEST_F(BotsTest, ABotThatWantsARematchStaysAtTheTable) {
  Open(/*hasActiveBots=*/true);
  server->Execute("opponent Ida");
  const auto client = std::make_shared<TestClient>(*server);
  client->LogIn();
  const auto play = [&](const char* rematch) {
    CCMatchRequest match;
    match.set_user_id(kIgnored);
    match.set_contest_type(1);
    client->SendToServer(match);
    StepUntilMatch(*client, client->Count<CCNewMatchResponse>() + 1);
    server->Execute(rematch);
    server->Execute("match lose");
    StepFor(5000);  // in this time, the bot decides about the rematch
  };
  play("bot Ida rematch no");
  CCQuitRoomRequest quit;
  quit.set_contest_type(1);
  client->SendToServer(quit);
  play("bot Ida rematch yes");
  StepFor(30000);  // a bot that wants no rematch leaves in this time
  const size_t before = client->Count<CCNewMatchResponse>();
  server->Execute("match again");  // the player requests a rematch
  StepFor(5000);                   // in this time, the bot accepts it
  EXPECT_EQ(client->Count<CCNewMatchResponse>(), before + 1);
}

TEST_F(BotsTest, ABotThatHasJoinedIsNotSentToTheSamePlayerAgain) {
  Open(/*hasActiveBots=*/true);
  server->Execute("opponent Ida");
  const auto client = Search();
  server->Execute("bot Ida searches 1");  // before the server sends Ida to the player
  ASSERT_EQ(client->Count<CCNewMatchResponse>(), 1u);
  server->Execute("bot Ida rematch yes");
  server->Execute("match lose");
  StepFor(6000);  // in this time, the server would have sent Ida
  EXPECT_TRUE(client->received[Room::kRematchRefused].empty()) << "Ida has left the table";
}

TEST_F(BotsTest, ANewPlayerMeetsAGentleBotAndSeesItAim) {
  Open(/*hasActiveBots=*/true);
  const auto client = Search();
  const auto waitFor = [&](int code) {
    const size_t before = client->received[code].size();
    const int64_t end = now + ServerClock::kMinute;
    while (client->received[code].size() == before && now < end) Step();
    EXPECT_GT(client->received[code].size(), before) << code;
  };
  waitFor(CodeOf<CCNewMatchResponse>);
  const auto found = client->Last<CCNewMatchResponse>();
  EXPECT_FALSE(found.sync_data().is_ai());
  EXPECT_EQ(found.sync_data().turn(), 1) << "the new player breaks";
  EXPECT_TRUE(std::ranges::any_of(BotProfiles(), [&](const BotProfile& person) {
    return person.isGentle && person.name == found.opponent_info().name();
  })) << found.opponent_info().name();

  client->SendToServer(CCRoundPrepareRequest());
  waitFor(CodeOf<CCRoundResultResponse>);  // the new player's time runs out
  client->SendToServer(CCRoundPrepareRequest());
  waitFor(CodeOf<CCPvpNewShootResponse>);
  std::set<int> movements;
  for (const auto& movement : client->received[CodeOf<CCPVPResponse>]) {
    CCPVPResponse seen;
    seen.ParseFromString(movement);
    movements.insert(seen.type());
  }
  EXPECT_TRUE(movements.contains(Var::TYPE_ADJUST_ANGLE) && movements.contains(Var::TYPE_ADJUST_STRENGTH) &&
              movements.contains(Var::TYPE_FINE_ADJUST_ANGLE))
      << "the player must see how the bot turns and pulls the cue";
}

}  // namespace
