/*
 * Tests how TourRoomCtr derives a table's state from its two seats, and its winner from the data
 * of the whole tour; TakeSeat fills the seats, and those it doesn't touch keep their default
 * values.
 */
#include <gtest/gtest.h>

#include "core/values/Var.h"
#include "menu/tour/TourRoomCtr.h"

namespace {

constexpr int kLeft = Var::TOUR_PLAYER_STATE_LEAVE, kPlays = Var::TOUR_PLAYE_STATE_PLAYING,
              kWon = Var::TOUR_PLAYER_STATE_WIN, kLost = Var::TOUR_PLAYER_STATE_LOSE,
              kWaits = Var::TOUR_PLAYER_STATE_WAITTING;

// Overwrites the seat's earlier id and state, so a test can call it repeatedly for the same seat.
void TakeSeat(TourRoomPlayer& player, const char* id, int state) {
  player.isValid = true;
  player.id = id;
  player.inRoomState = state;
}

TEST(Tour, ATableHasTheStateOfItsFirstPlayer) {
  using State = TourRoomCtr::State;
  TourRoomData room;
  EXPECT_EQ(TourRoomCtr::StateOf(room), State::Empty);
  // While the first seat is empty, the state of the second player counts.
  TakeSeat(room.player2, "b", kWaits);
  EXPECT_EQ(TourRoomCtr::StateOf(room), State::Waiting);
  // The second player keeps waiting throughout, so a result other than Waiting must come from the
  // first seat.
  for (const auto& [playerState, tableState] :
       {std::pair(kPlays, State::Playing), {kWon, State::Over}, {kLeft, State::Over}}) {
    TakeSeat(room.player1, "a", playerState);
    EXPECT_EQ(TourRoomCtr::StateOf(room), tableState) << playerState;
  }
}

TEST(Tour, TheWinnerIsFoundEvenIfAPlayerHasLeft) {
  const struct {
    const char* what;
    int state1, state2;
    const char* playerAtNextTable;
    // The index of the winning seat: 0 for player1, 1 for player2. In the last case neither state
    // is kWon, so 0 can follow only from b's loss or from a's seat at the next table.
    int winner;
  } cases[] = {{"the first", kWon, kLost, "a", 0},
               {"the second", kLost, kWon, "b", 1},
               {"the second has left", kWon, kLeft, "a", 0},
               {"the first has left", kLeft, kWon, "b", 1},
               {"the first has won, and left later", kLeft, kLost, "a", 0}};
  constexpr int kTable = 3, kNextTable = 5;  // the winner at table 3 plays the next round at table 5
  for (const auto& [what, state1, state2, playerAtNextTable, winner] : cases) {
    // Fresh data for each case, so that no seat remains from the previous one.
    TourData tour;
    TakeSeat(tour.tourRoomDatas[kTable].player1, "a", state1);
    TakeSeat(tour.tourRoomDatas[kTable].player2, "b", state2);
    TakeSeat(tour.tourRoomDatas[kNextTable].player2, playerAtNextTable, kWaits);
    EXPECT_EQ(TourRoomCtr::WinnerOf(tour, kTable), winner) << what;
  }
}

}  // namespace
