/*
 * Plays whole tournaments against a test server in the same process and checks seats, rounds,
 * coins and what a player finds after a new login. Guests join through messages, commands decide
 * their matches, and the server's clock moves only by hand. What a guest is sent is kept by
 * message code, so tests count messages or read the last of a kind. Matches 1 and 2 lead to the
 * final, which is match 3 in room 6.
 */
#include <gtest/gtest.h>

#include "data/GameData.h"
#include "data/tables/play/VsModeData.h"
#include "engine/io/Files.h"
#include "server/house/Guest.h"
#include "server/house/Room.h"
#include "support/Folder.h"

namespace {

constexpr int kMode = 200;
enum State { kLeft = -1, kPlaying = 0, kWon = 1, kLost = 2, kWaiting = 3 };

/// Players who enter a tournament. The clock only moves when the test says so.
class TourTest : public testing::Test {
 protected:
  // The tables must be loaded before the server is made, so `server` is an optional that is filled
  // here. The wall clock returns one fixed moment, so that results don't depend on the day of the
  // run.
  TourTest() {
    setDataFolder(folder.path);
    GameData::Restart();
    GameData::Load();
    server.emplace();
    server->clock.wall = [] { return int64_t(1'700'000'000'000); };
  }

  std::shared_ptr<Guest> Come() {
    const auto guest = std::make_shared<Guest>(*server);
    guest->LogIn();
    guest->account->player.set_coin(20000);
    Ask(*guest);
    return guest;
  }
  void Ask(Guest& guest) {
    CCMatchRequest match;
    match.set_user_id("-");
    match.set_contest_type(kMode);
    guest.SendToServer(match);
  }
  void Quit(Guest& guest) {
    CCMatchQuitRequest quit;
    quit.set_user_id("-");
    guest.SendToServer(quit);
  }
  void Order(const char* line, const Guest& guest) { server->Execute(line, guest.account->Id()); }
  void Pass(int seconds) { server->clock.Jump(seconds * 1000); }
  /// Waits until this player has had so many matches, and returns the seconds.
  int Await(Guest& guest, size_t matches) {
    // Matches are counted in total, so the third is awaited with 3, and one already heard of costs
    // no time. If none comes, the result is 600, which breaks the limits in the tests instead of
    // hanging.
    int seconds = 0;
    for (; guest.heard[388].size() < matches && seconds < 600; ++seconds) Pass(1);
    return seconds;
  }
  static CCTourRoomStateResponse Seats(Guest& guest) { return guest.Last<CCTourRoomStateResponse>(); }
  // Picks one player's entries from the last seats that `guest` was sent, in their order there. A
  // player gets another entry with each round reached, so index 0 is the first round.
  static std::vector<CCTourPlayerState> Entries(Guest& guest, const Guest& of) {
    std::vector<CCTourPlayerState> own;
    const auto seats = Seats(guest);
    for (const auto& entry : seats.tour_player_states())
      if (entry.user_id() == of.account->Id()) own.push_back(entry);
    return own;
  }
  static int64_t Coins(const Guest& guest) { return guest.account->player.coin(); }
  static CCCurPlayGameState Return(Guest& guest, const CCLoginResponse& as) {
    return guest.LogIn(as).other().cur_play_game_state();
  }

  Folder folder;
  std::optional<TestServer> server;
  const VsModeData& mode() { return *VsModeData::GetVsModeDataById(kMode); }
};

TEST_F(TourTest, TwoWhoComeTogetherMeetInTheFinal) {
  const auto one = Come();
  Pass(3);
  const auto other = Come();
  Ask(*one);
  EXPECT_EQ(Entries(*one, *one).size(), 1u) << "asking twice keeps one seat";
  // The fee is taken when the first match begins, not with the seat, so the purse is read between
  // the two.
  const int64_t before = Coins(*one);
  EXPECT_LT(Await(*one, 1), 20);
  EXPECT_EQ(Coins(*one), before - mode().m_EntryFee);
  EXPECT_EQ(one->Last<CCNewMatchResponse>().self_info().coin(), Coins(*one));
  EXPECT_EQ(Entries(*one, *other)[0].roomnum(), 2);

  for (size_t round = 1; round <= 2; ++round) {
    SCOPED_TRACE(round);
    Order("tour win", *one);
    Order("tour win", *other);
    EXPECT_FALSE(one->Last<CCWinResponse>().is_tour_champion());
    EXPECT_EQ(one->Last<CCWinResponse>().reward_coin(), 0);
    EXPECT_LE(Await(*one, round + 1), 21);
    Await(*other, round + 1);
  }
  EXPECT_EQ(one->Last<CCNewMatchResponse>().opponent_info().id(), other->account->Id());
  EXPECT_EQ(Entries(*one, *other).size(), 3u) << "a winner's old seats stay";

  const int64_t purse = Coins(*one), others = Coins(*other);
  Order("tour win", *one);
  EXPECT_TRUE(one->Last<CCWinResponse>().is_tour_champion());
  EXPECT_GE(Coins(*one), purse + mode().m_Reward);
  EXPECT_EQ(Coins(*other), others);
}

TEST_F(TourTest, WhoGoesBeforeItBeginsPaysNothingAndTheSeatIsFilled) {
  const auto one = Come(), other = Come();
  server->Execute("tour seats 5");
  Pass(60);
  EXPECT_EQ(Seats(*one).tour_player_states_size(), 5);
  const int64_t before = Coins(*other);
  Quit(*other);
  // Read after the quit, so that an answer to it doesn't count. From here on, no more 220 messages
  // may come.
  const size_t heard = other->heard[220].size();
  server->Execute("tour others");
  EXPECT_LT(Await(*one, 1), 20);
  EXPECT_EQ(Coins(*other), before);
  EXPECT_EQ(other->heard[388].size(), 0u);
  EXPECT_EQ(other->heard[220].size(), heard);
}

TEST_F(TourTest, WhoHasLostWatchesUntilSomebodyIsChampion) {
  const auto one = Come();
  const auto login = one->Last<CCLoginResponse>();
  Await(*one, 1);
  Pass(45);
  EXPECT_EQ(Entries(*one, *one)[0].in_room_state(), kPlaying);
  Order("tour lose", *one);
  int balls = 0, silence = 0, longest = 0, seconds = 0, before = 0;
  // The tournament is over when the last entry is in room 6, the final, and its player neither
  // waits nor plays there.
  const auto isOver = [&] {
    const auto seats = Seats(*one);
    const auto& last = *seats.tour_player_states().rbegin();
    return last.roomnum() == 6 && last.in_room_state() != kWaiting && last.in_room_state() != kPlaying;
  };
  for (; seconds < 300 && !isOver(); ++seconds) {
    const size_t heard = one->heard[220].size();
    Pass(1);
    silence = one->heard[220].size() > heard ? 0 : silence + 1;
    longest = std::max(longest, silence);
    int left = 0;
    const auto seats = Seats(*one);
    for (const auto& entry : seats.tour_player_states()) left += entry.left_ball_count();
    // Adds 1 for a second in which the sum of balls left has fallen, however far: 30 to 27 counts
    // once. A rise, as when new entries come, adds nothing.
    balls += left < before;
    before = left;
    if (seconds == 5) {
      // The line is cut six seconds after the loss. The new login must lead back into the same
      // tournament as a watcher, with `game_state` 3.
      one->Close();
      const auto state = Return(*one, login);
      EXPECT_EQ(state.state(), 0);
      EXPECT_EQ(state.tour_turn(), 1);
      EXPECT_EQ(state.pvp_state().syncdata().game_state(), 3);
    }
  }
  EXPECT_GT(seconds, 30) << "too quick to watch";
  EXPECT_LT(seconds, 120) << "too slow to watch";
  EXPECT_LE(longest, 8);
  EXPECT_GT(balls, 20);
  const size_t heard = one->heard[220].size();
  Pass(20);
  EXPECT_GT(one->heard[220].size(), heard) << "the game takes silence for a lost line";
  one->Close();
  const auto state = Return(*one, login);
  EXPECT_EQ(state.state(), 1);
  EXPECT_TRUE(state.is_tour());
  const size_t told = one->heard[220].size();
  Pass(60);
  EXPECT_EQ(one->heard[220].size(), told);
}

TEST_F(TourTest, ALostLineFindsThePlayerWhereTheTournamentIs) {
  const auto one = Come();
  const auto login = one->Last<CCLoginResponse>();
  const auto returns = [&] {
    one->Close();
    return Return(*one, login);
  };
  EXPECT_NE(returns().state(), 0) << "the seat is free again";
  // Losing the line before the start gave up the seat, so the guest must ask again.
  Ask(*one);
  Await(*one, 1);
  const int64_t paid = Coins(*one);
  // `game_state` tells where the guest comes back to: 1 is a running match, 2 the wait after a
  // win.
  EXPECT_EQ(returns().pvp_state().syncdata().game_state(), 1);
  Order("tour win", *one);
  auto state = returns();
  EXPECT_EQ(state.state(), 0);
  EXPECT_EQ(state.tour_turn(), 1);
  EXPECT_EQ(state.pvp_state().syncdata().game_state(), 2);
  one->Close();
  Pass(25);  // the next match begins meanwhile
  state = Return(*one, login);
  EXPECT_EQ(state.tour_turn(), 2);
  EXPECT_EQ(state.pvp_state().syncdata().game_state(), 1);
  EXPECT_GE(Coins(*one), paid);
}

TEST_F(TourTest, AFinalistWhoDoesNotComeLosesAndNobodyWaitsForEver) {
  const auto one = Come(), other = Come();
  for (size_t round = 1; round <= 2; ++round) {
    Await(*one, round);
    Await(*other, round);
    Order("tour win", *one);
    Order("tour win", *other);
  }
  Await(*one, 3);
  // Only one finalist reports ready. After 60 seconds the 105 messages are still those of the two
  // earlier rounds; after 100 the absent finalist must have lost.
  one->SendToServer(CCRoundPrepareRequest());
  Pass(60);
  EXPECT_EQ(one->heard[105].size(), 2u) << "the other one may still read what the last round brought";
  Pass(40);
  EXPECT_TRUE(one->Last<CCWinResponse>().is_tour_champion());
  EXPECT_FALSE(other->Last<CCWinResponse>().is_win());
}

TEST_F(TourTest, WithoutAFinalistTheTrophyComesToTheBracket) {
  const auto one = Come();
  for (size_t round = 1; round <= 2; ++round) {
    Await(*one, round);
    Order("tour win", *one);
  }
  Pass(1);
  // This win is ordered one second after the second round, before a third match has begun. The
  // title must still arrive, with only two matches heard of.
  Order("tour win", *one);
  Pass(60);  // the other half is still in its first round
  EXPECT_EQ(one->heard[388].size(), 2u);
  EXPECT_TRUE(one->Last<CCWinResponse>().is_tour_champion());
}

}  // namespace
