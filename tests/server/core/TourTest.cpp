#include <gtest/gtest.h>

#include "data/GameData.h"
#include "data/tables/play/VsModeData.h"
#include "engine/io/Files.h"
#include "server/core/Room.h"
#include "server/core/TestClient.h"
#include "support/Folder.h"

namespace {

constexpr int kMode = 200;
enum State { kLeft = -1, kPlaying = 0, kWon = 1, kLost = 2, kWaiting = 3 };

/// Players who enter a tournament. The clock only moves when the test says so.
class TourTest : public testing::Test {
 protected:
  TourTest() {
    setDataFolder(folder.path);
    GameData::Restart();
    GameData::Load();
    server.emplace();
    server->clock.wallMs = [] { return int64_t(1'700'000'000'000); };
  }

  std::shared_ptr<TestClient> Enter() {
    const auto client = std::make_shared<TestClient>(*server);
    client->LogIn();
    client->account->player.set_coin(20000);
    RequestMatch(*client);
    return client;
  }
  void RequestMatch(TestClient& client) {
    CCMatchRequest match;
    match.set_user_id(kIgnored);
    match.set_contest_type(kMode);
    client.SendToServer(match);
  }
  void Quit(TestClient& client) {
    CCMatchQuitRequest quit;
    quit.set_user_id(kIgnored);
    client.SendToServer(quit);
  }
  void RunCommand(const char* line, const TestClient& client) { server->Execute(line, client.account->Id()); }
  void PassTime(int seconds) { server->clock.Jump(seconds * 1000); }
  /// Waits until this player has had so many matches, and returns the seconds.
  int WaitForMatches(TestClient& client, size_t matches) {
    int seconds = 0;
    for (; client.Count<CCNewMatchResponse>() < matches && seconds < 600; ++seconds) PassTime(1);
    return seconds;
  }
  static CCTourRoomStateResponse TourState(TestClient& client) {
    return client.Last<CCTourRoomStateResponse>();
  }
  static std::vector<CCTourPlayerState> EntriesOf(TestClient& client, const TestClient& of) {
    std::vector<CCTourPlayerState> entries;
    const auto seats = TourState(client);
    for (const auto& entry : seats.tour_player_states())
      if (entry.user_id() == of.account->Id()) entries.push_back(entry);
    return entries;
  }
  static int64_t CoinsOf(const TestClient& client) { return client.account->player.coin(); }
  static CCCurPlayGameState LogInAgain(TestClient& client, const CCLoginResponse& as) {
    return client.LogIn(as).other().cur_play_game_state();
  }

  Folder folder;
  std::optional<TestServer> server;
  const VsModeData& mode() { return *VsModeData::GetVsModeDataById(kMode); }
};

TEST_F(TourTest, TwoPlayersMeetInTheFinal) {
  const auto one = Enter();
  PassTime(3);
  const auto other = Enter();
  RequestMatch(*one);
  EXPECT_EQ(EntriesOf(*one, *one).size(), 1u) << "two requests of a player take one seat";
  const int64_t before = CoinsOf(*one);
  EXPECT_LT(WaitForMatches(*one, 1), 20);
  EXPECT_EQ(CoinsOf(*one), before - mode().m_EntryFee);
  EXPECT_EQ(one->Last<CCNewMatchResponse>().self_info().coin(), CoinsOf(*one));
  EXPECT_EQ(EntriesOf(*one, *other)[0].roomnum(), 2);

  for (size_t round = 1; round <= 2; ++round) {
    SCOPED_TRACE(round);
    RunCommand("tour win", *one);
    RunCommand("tour win", *other);
    EXPECT_FALSE(one->Last<CCWinResponse>().is_tour_champion());
    EXPECT_EQ(one->Last<CCWinResponse>().reward_coin(), 0);
    EXPECT_LE(WaitForMatches(*one, round + 1), 21);
    WaitForMatches(*other, round + 1);
  }
  EXPECT_EQ(one->Last<CCNewMatchResponse>().opponent_info().id(), other->account->Id());
  EXPECT_EQ(EntriesOf(*one, *other).size(), 3u) << "the entries of earlier rounds stay";

  const int64_t coinsBefore = CoinsOf(*one), opponentCoins = CoinsOf(*other);
  RunCommand("tour win", *one);
  EXPECT_TRUE(one->Last<CCWinResponse>().is_tour_champion());
  EXPECT_GE(CoinsOf(*one), coinsBefore + mode().m_Reward);
  EXPECT_EQ(CoinsOf(*other), opponentCoins);
}

TEST_F(TourTest, APlayerWhoLeavesBeforeTheStartPaysNothing) {
  const auto one = Enter(), other = Enter();
  server->Execute("tour seats 5");
  PassTime(60);
  EXPECT_EQ(TourState(*one).tour_player_states_size(), 5);
  const int64_t before = CoinsOf(*other);
  Quit(*other);
  const size_t received = other->Count<CCTourRoomStateResponse>();
  server->Execute("tour others");
  EXPECT_LT(WaitForMatches(*one, 1), 20);
  EXPECT_EQ(CoinsOf(*other), before);
  EXPECT_EQ(other->Count<CCNewMatchResponse>(), 0u);
  EXPECT_EQ(other->Count<CCTourRoomStateResponse>(), received);
}

TEST_F(TourTest, APlayerWhoHasLostCanWatchUntilTheEnd) {
  const auto one = Enter();
  const auto login = one->Last<CCLoginResponse>();
  WaitForMatches(*one, 1);
  PassTime(45);
  EXPECT_EQ(EntriesOf(*one, *one)[0].in_room_state(), kPlaying);
  RunCommand("tour lose", *one);
  int pots = 0, silentSeconds = 0, longestSilence = 0, seconds = 0, before = 0;
  const auto isOver = [&] {
    const auto seats = TourState(*one);
    const auto& last = *seats.tour_player_states().rbegin();
    return last.roomnum() == 6 && last.in_room_state() != kWaiting && last.in_room_state() != kPlaying;
  };
  for (; seconds < 300 && !isOver(); ++seconds) {
    const size_t received = one->Count<CCTourRoomStateResponse>();
    PassTime(1);
    silentSeconds = one->Count<CCTourRoomStateResponse>() > received ? 0 : silentSeconds + 1;
    longestSilence = std::max(longestSilence, silentSeconds);
    int ballsLeft = 0;
    const auto seats = TourState(*one);
    for (const auto& entry : seats.tour_player_states()) ballsLeft += entry.left_ball_count();
    pots += ballsLeft < before;
    before = ballsLeft;
    if (seconds == 5) {
      one->Close();
      const auto state = LogInAgain(*one, login);
      EXPECT_EQ(state.state(), 0);
      EXPECT_EQ(state.tour_turn(), 1);
      EXPECT_EQ(state.pvp_state().syncdata().game_state(), 3);
    }
  }
  EXPECT_GT(seconds, 30) << "the matches between bots end too soon to watch";
  EXPECT_LT(seconds, 120) << "the matches between bots take too long";
  EXPECT_LE(longestSilence, 8);
  EXPECT_GT(pots, 20);
  const size_t received = one->Count<CCTourRoomStateResponse>();
  PassTime(20);
  EXPECT_GT(one->Count<CCTourRoomStateResponse>(), received)
      << "without messages, the game would assume a lost connection";
  one->Close();
  const auto state = LogInAgain(*one, login);
  EXPECT_EQ(state.state(), 1);
  EXPECT_TRUE(state.is_tour());
  const size_t messageCount = one->Count<CCTourRoomStateResponse>();
  PassTime(60);
  EXPECT_EQ(one->Count<CCTourRoomStateResponse>(), messageCount);
}

TEST_F(TourTest, AfterALostConnectionThePlayerReturnsToTheCurrentRound) {
  const auto one = Enter();
  const auto login = one->Last<CCLoginResponse>();
  const auto returns = [&] {
    one->Close();
    return LogInAgain(*one, login);
  };
  EXPECT_NE(returns().state(), 0) << "the player has lost the seat";
  RequestMatch(*one);
  WaitForMatches(*one, 1);
  const int64_t paid = CoinsOf(*one);
  EXPECT_EQ(returns().pvp_state().syncdata().game_state(), 1);
  RunCommand("tour win", *one);
  auto state = returns();
  EXPECT_EQ(state.state(), 0);
  EXPECT_EQ(state.tour_turn(), 1);
  EXPECT_EQ(state.pvp_state().syncdata().game_state(), 2);
  one->Close();
  PassTime(25);  // the next match begins meanwhile
  state = LogInAgain(*one, login);
  EXPECT_EQ(state.tour_turn(), 2);
  EXPECT_EQ(state.pvp_state().syncdata().game_state(), 1);
  EXPECT_GE(CoinsOf(*one), paid);
}

TEST_F(TourTest, AFinalistWhoDoesNotComeLoses) {
  const auto one = Enter(), other = Enter();
  for (size_t round = 1; round <= 2; ++round) {
    WaitForMatches(*one, round);
    WaitForMatches(*other, round);
    RunCommand("tour win", *one);
    RunCommand("tour win", *other);
  }
  WaitForMatches(*one, 3);
  one->SendToServer(CCRoundPrepareRequest());
  PassTime(60);
  EXPECT_EQ(one->Count<CCWinResponse>(), 2u)
      << "the opponent may still be reading the rewards of the last round";
  PassTime(40);
  EXPECT_TRUE(one->Last<CCWinResponse>().is_tour_champion());
  EXPECT_FALSE(other->Last<CCWinResponse>().is_win());
}

TEST_F(TourTest, WithoutAnOpponentTheFinalistWinsAtOnce) {
  const auto one = Enter();
  for (size_t round = 1; round <= 2; ++round) {
    WaitForMatches(*one, round);
    RunCommand("tour win", *one);
  }
  PassTime(1);
  RunCommand("tour win", *one);
  PassTime(60);  // the other half is still in its first round
  EXPECT_EQ(one->Count<CCNewMatchResponse>(), 2u);
  EXPECT_TRUE(one->Last<CCWinResponse>().is_tour_champion());
}

}  // namespace
