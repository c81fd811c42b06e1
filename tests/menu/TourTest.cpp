#include <gtest/gtest.h>

#include "core/values/Var.h"
#include "menu/tour/TourRoomCtr.h"

namespace {

constexpr int kLeft = Var::TOUR_PLAYER_STATE_LEAVE, kPlays = Var::TOUR_PLAYE_STATE_PLAYING,
              kWon = Var::TOUR_PLAYER_STATE_WIN, kLost = Var::TOUR_PLAYER_STATE_LOSE,
              kWaits = Var::TOUR_PLAYER_STATE_WAITTING;

void Sit(TourRoomPlayer& player, const char* id, int state) {
  player.isValid = true;
  player.id = id;
  player.inRoomState = state;
}

TEST(Tour, TheStateOfATableFollowsItsFirstPlayer) {
  using State = TourRoomCtr::State;
  TourRoomData room;
  EXPECT_EQ(TourRoomCtr::StateOf(room), State::Empty);
  Sit(room.player2, "b", kWaits);
  EXPECT_EQ(TourRoomCtr::StateOf(room), State::Waiting);
  for (const auto& [state, table] :
       {std::pair(kPlays, State::Playing), {kWon, State::Over}, {kLeft, State::Over}}) {
    Sit(room.player1, "a", state);
    EXPECT_EQ(TourRoomCtr::StateOf(room), table) << state;
  }
}

TEST(Tour, TheWinnerIsFoundEvenIfAPlayerHasLeft) {
  const struct {
    const char* what;
    int state1, state2;
    const char* next;  // the player at the next table
    int winner;
  } cases[] = {{"the first", kWon, kLost, "a", 0},
               {"the second", kLost, kWon, "b", 1},
               {"the second has left", kWon, kLeft, "a", 0},
               {"the first has left", kLeft, kWon, "b", 1},
               {"the first has won, and left later", kLeft, kLost, "a", 0}};
  for (const auto& [what, state1, state2, next, winner] : cases) {
    TourData tour;
    Sit(tour.tourRoomDatas[3].player1, "a", state1);
    Sit(tour.tourRoomDatas[3].player2, "b", state2);
    Sit(tour.tourRoomDatas[5].player2, next, kWaits);
    EXPECT_EQ(TourRoomCtr::WinnerOf(tour, 3), winner) << what;
  }
}

}  // namespace
