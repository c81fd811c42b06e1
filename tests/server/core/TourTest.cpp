/*
 * Plays tournaments from the first request to the final, with one or two test clients and bots in
 * the other seats. A client asks for a seat, PassTime() moves the server's clock so that bots join
 * and play, and the "tour" commands decide the matches of the clients. The tests then read the
 * messages that a client has received and the coins of its account. A new round needs time after a
 * decided match, so the tests alternate between commands and WaitForMatches().
 */
#include <gtest/gtest.h>

#include "data/GameData.h"
#include "data/tables/play/VsModeData.h"
#include "server/core/Room.h"
#include "server/core/TestClient.h"

namespace {

// Serves both as the contest type of a match request and as the id of the VsModeData row with the
// fee and the prize.
constexpr int kMode = 200;                        // a tournament
// Three knockout rounds have 4, 2 and 1 tables. Counted from 0, the final is table 6, and tables 2
// and 3 are the other half of the first round.
constexpr int kTableInOtherHalf = 2, kFinal = 6;  // CCTourPlayerState::roomnum
constexpr int kCanContinue = 0, kNoMatch = 1;     // CCCurPlayGameState::state
/// CCTourPlayerState::in_room_state
enum State { kLeft = -1, kPlaying = 0, kWon = 1, kLost = 2, kWaiting = 3 };

/// Players who enter a tournament. The clock only moves when the test says so.
class TourTest : public testing::Test {
 protected:
  TourTest() {
    GameData::Restart();
    GameData::Load();
    server.emplace();
    // With a constant here, a slow computer can't move a tournament on between two lines of a
    // test.
    server->clock.wallMs = [] { return int64_t(1'700'000'000'000); };  // any time
  }

  // Sets the coins instead of adding to them, so a player has 20000 whatever a new account starts
  // with.
  std::shared_ptr<TestClient> Enter() {
    const auto client = std::make_shared<TestClient>(*server);
    client->LogIn();
    client->account->player.set_coin(20000);  // enough for the fee
    RequestMatch(*client);
    return client;
  }
  // Separate from Enter(), so that a player who is already logged in can ask twice, or ask again
  // after losing the seat.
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
  /// Waits until this number of the player's matches has begun, and returns the seconds that it took.
  int WaitForMatches(TestClient& client, size_t matches) {
    // Counts all matches since the client was created, so 2 means the match of the second round.
    // The result is 0 if that match has already begun. After 600 seconds the loop gives up, so a
    // tournament that is stuck fails a test instead of blocking it.
    int seconds = 0;
    for (; client.Count<CCNewMatchResponse>() < matches && seconds < 600; ++seconds) PassTime(1);
    return seconds;
  }
  static CCTourRoomStateResponse TourState(TestClient& client) {
    return client.Last<CCTourRoomStateResponse>();
  }
  /// Returns the entries of `player` in the state that `client` has received: one for each round.
  static std::vector<CCTourPlayerState> EntriesOf(TestClient& client, const TestClient& player) {
    std::vector<CCTourPlayerState> entries;
    const auto seats = TourState(client);
    for (const auto& entry : seats.tour_player_states())
      if (entry.user_id() == player.account->Id()) entries.push_back(entry);
    return entries;
  }
  static int64_t CoinsOf(const TestClient& client) { return client.account->player.coin(); }
  // Needs the answer of an earlier login, which leads back to the same account. The tests close
  // the connection first, as if it had been lost.
  static CCCurPlayGameState LogInAgain(TestClient& client, const CCLoginResponse& login) {
    return client.LogIn(login).other().cur_play_game_state();
  }

  // Optional, because members are constructed before the constructor's body, and the game data
  // must be loaded before the server exists.
  std::optional<TestServer> server;
  const VsModeData& mode() { return *VsModeData::GetVsModeDataById(kMode); }
};

TEST_F(TourTest, TwoPlayersMeetInTheFinal) {
  const auto player = Enter();
  PassTime(3);  // meanwhile, bots take some of the seats
  const auto opponent = Enter();
  RequestMatch(*player);
  EXPECT_EQ(EntriesOf(*player, *player).size(), 1u) << "two requests of a player take one seat";
  // Read when the player already has a seat. The fee is missing only after the match has begun, so
  // it is taken at the start and not with the request.
  const int64_t before = CoinsOf(*player);
  EXPECT_LT(WaitForMatches(*player, 1), 20);
  EXPECT_EQ(CoinsOf(*player), before - mode().m_EntryFee);
  EXPECT_EQ(player->Last<CCNewMatchResponse>().self_info().coin(), CoinsOf(*player));
  // Players in different halves can't meet before the final, which the rest of this test relies
  // on.
  EXPECT_EQ(EntriesOf(*player, *opponent)[0].roomnum(), kTableInOtherHalf);

  for (size_t round = 1; round <= 2; ++round) {
    SCOPED_TRACE(round);
    RunCommand("tour win", *player);
    RunCommand("tour win", *opponent);
    EXPECT_FALSE(player->Last<CCWinResponse>().is_tour_champion());
    EXPECT_EQ(player->Last<CCWinResponse>().reward_coin(), 0) << "only the final has a prize";
    // The first match is part of the count, so after round 1 this waits for match 2, and after
    // round 2 for the final.
    EXPECT_LE(WaitForMatches(*player, round + 1), 21) << "the matches between bots must end soon";
    WaitForMatches(*opponent, round + 1);
  }
  EXPECT_EQ(player->Last<CCNewMatchResponse>().opponent_info().id(), opponent->account->Id());
  EXPECT_EQ(EntriesOf(*player, *opponent).size(), 3u) << "the entries of earlier rounds stay";

  const int64_t coinsBefore = CoinsOf(*player), opponentCoins = CoinsOf(*opponent);
  RunCommand("tour win", *player);
  EXPECT_TRUE(player->Last<CCWinResponse>().is_tour_champion());
  EXPECT_GE(CoinsOf(*player), coinsBefore + mode().m_Reward);
  EXPECT_EQ(CoinsOf(*opponent), opponentCoins);
}

TEST_F(TourTest, APlayerWhoLeavesBeforeTheStartPaysNothing) {
  const auto player = Enter(), leaver = Enter();
  server->Execute("tour seats 5");  // so the tournament doesn't begin yet
  // Without the limit a tournament begins in less than 20 seconds, so a full minute shows that it
  // really waits. The five seats are two players and three bots.
  PassTime(60);
  EXPECT_EQ(TourState(*player).tour_player_states_size(), 5);
  const int64_t before = CoinsOf(*leaver);
  Quit(*leaver);
  // Counted after quitting, so a message that answers the request itself is allowed, but none
  // after it.
  const size_t received = leaver->Count<CCTourRoomStateResponse>();
  server->Execute("tour others");  // each "tour" command also ends the limit of five seats
  EXPECT_LT(WaitForMatches(*player, 1), 20);
  EXPECT_EQ(CoinsOf(*leaver), before);
  EXPECT_EQ(leaver->Count<CCNewMatchResponse>(), 0u);
  EXPECT_EQ(leaver->Count<CCTourRoomStateResponse>(), received);
}

TEST_F(TourTest, APlayerWhoHasLostCanWatchUntilTheEnd) {
  const auto player = Enter();
  const auto login = player->Last<CCLoginResponse>();
  WaitForMatches(*player, 1);
  PassTime(45);
  EXPECT_EQ(EntriesOf(*player, *player)[0].in_room_state(), kPlaying)
      << "the player may come to the table late";
  RunCommand("tour lose", *player);
  int pots = 0, silentSeconds = 0, longestSilence = 0, seconds = 0, ballsBefore = 0;
  // Entries of later rounds come last, so the last entry tells how far the tournament is. A win at
  // table 5 doesn't end it; at table 6 it does. There must be at least one entry.
  const auto isOver = [&] {
    const auto seats = TourState(*player);
    const auto& last = *seats.tour_player_states().rbegin();
    return last.roomnum() == kFinal && last.in_room_state() != kWaiting && last.in_room_state() != kPlaying;
  };
  // The 300 seconds only stop a tournament that never ends. The stricter limits are checked after
  // the loop.
  for (; seconds < 300 && !isOver(); ++seconds) {
    const size_t received = player->Count<CCTourRoomStateResponse>();
    PassTime(1);
    silentSeconds = player->Count<CCTourRoomStateResponse>() > received ? 0 : silentSeconds + 1;
    longestSilence = std::max(longestSilence, silentSeconds);
    int ballsLeft = 0;
    const auto seats = TourState(*player);
    for (const auto& entry : seats.tour_player_states()) ballsLeft += entry.left_ball_count();
    // Counts seconds in which balls were potted, not balls: sums of 40, 38, 38 and 37 give 2. The
    // first sum is compared with 0 and a new round raises the sum, so neither counts.
    pots += ballsLeft < ballsBefore;
    ballsBefore = ballsLeft;
    if (seconds == 5) {  // the player can return while others still play
      player->Close();
      const auto state = LogInAgain(*player, login);
      EXPECT_EQ(state.state(), kCanContinue);
      EXPECT_EQ(state.tour_turn(), 1);
      EXPECT_EQ(state.pvp_state().syncdata().game_state(), Var::PLAY_GAME_STATE_LOSE);
    }
  }
  EXPECT_GT(seconds, 30) << "the matches between bots end too soon to watch";
  EXPECT_LT(seconds, 120) << "the matches between bots take too long";
  EXPECT_LE(longestSilence, 8) << "the player must see that the other matches continue";
  EXPECT_GT(pots, 20) << "the player must see how many balls are left in the other matches";
  const size_t received = player->Count<CCTourRoomStateResponse>();
  PassTime(20);
  EXPECT_GT(player->Count<CCTourRoomStateResponse>(), received)
      << "without messages, the game would assume a lost connection";
  player->Close();
  // Once the tournament is over, a login still tells that it was one, but offers no match to
  // continue, unlike the login during the loop.
  const auto state = LogInAgain(*player, login);
  EXPECT_EQ(state.state(), kNoMatch);
  EXPECT_TRUE(state.is_tour());
  const size_t messageCount = player->Count<CCTourRoomStateResponse>();
  PassTime(60);
  EXPECT_EQ(player->Count<CCTourRoomStateResponse>(), messageCount) << "the player has left the tournament";
}

TEST_F(TourTest, AfterALostConnectionThePlayerReturnsToTheCurrentRound) {
  const auto player = Enter();
  const auto login = player->Last<CCLoginResponse>();
  const auto reconnect = [&] {
    player->Close();
    return LogInAgain(*player, login);
  };
  // Before the tournament begins, a player who loses the connection also loses the seat.
  EXPECT_NE(reconnect().state(), kCanContinue) << "the player has lost the seat";
  RequestMatch(*player);
  WaitForMatches(*player, 1);
  // Read after the match has begun, since the fee is taken at that moment. A second fee at a later
  // login would show as fewer coins.
  const int64_t coinsAfterFee = CoinsOf(*player);
  EXPECT_EQ(reconnect().pvp_state().syncdata().game_state(), Var::PLAY_GAME_STATE_PLAYING);
  RunCommand("tour win", *player);
  // The next match hasn't begun yet, so the player comes back to the finished first round and its
  // result.
  auto state = reconnect();
  EXPECT_EQ(state.state(), kCanContinue);
  EXPECT_EQ(state.tour_turn(), 1);
  EXPECT_EQ(state.pvp_state().syncdata().game_state(), Var::PLAY_GAME_STATE_WIN);
  player->Close();
  // Longer than the 21 seconds in which the next match has to begin after a win.
  PassTime(25);  // the next match begins meanwhile
  state = LogInAgain(*player, login);
  EXPECT_EQ(state.tour_turn(), 2);
  EXPECT_EQ(state.pvp_state().syncdata().game_state(), Var::PLAY_GAME_STATE_PLAYING);
  EXPECT_GE(CoinsOf(*player), coinsAfterFee) << "the fee is paid only once";
}

TEST_F(TourTest, AFinalistWhoDoesNotComeLoses) {
  const auto player = Enter(), opponent = Enter();
  for (size_t round = 1; round <= 2; ++round) {
    WaitForMatches(*player, round);
    WaitForMatches(*opponent, round);
    RunCommand("tour win", *player);
    RunCommand("tour win", *opponent);
  }
  WaitForMatches(*player, 3);
  player->SendToServer(CCRoundPrepareRequest());  // the player is at the table, the opponent never comes
  PassTime(60);
  EXPECT_EQ(player->Count<CCWinResponse>(), 2u)
      << "the opponent may still be reading the rewards of the last round";
  // Now 100 seconds have passed since the final began. The limit for a missing opponent must lie
  // between 60 and 100 seconds.
  PassTime(40);
  EXPECT_TRUE(player->Last<CCWinResponse>().is_tour_champion());
  EXPECT_FALSE(opponent->Last<CCWinResponse>().is_win());
}

TEST_F(TourTest, WithoutAnOpponentTheFinalistWinsAtOnce) {
  const auto player = Enter();
  for (size_t round = 1; round <= 2; ++round) {
    WaitForMatches(*player, round);
    RunCommand("tour win", *player);
  }
  PassTime(1);                      // the player now has a seat in the final
  RunCommand("tour win", *player);  // before the final, this command makes the opponent leave
  PassTime(60);                     // first, the matches in the other half must end
  // Two matches, although the player wins three rounds: the final is decided without a match.
  EXPECT_EQ(player->Count<CCNewMatchResponse>(), 2u);
  EXPECT_TRUE(player->Last<CCWinResponse>().is_tour_champion());
}

}  // namespace
