#include "server/features/Tournament.h"

#include <algorithm>

#include "core/values/Var.h"
#include "data/tables/play/VsModeData.h"
#include "server/house/Room.h"

// One player and seven computers. Rooms 0 to 3 are the first round, 4 and 5 the second, 6 the final; the
// other rooms are decided by chance when the player's own match is won.

namespace {

enum SeatState { kPlaying = 0, kWon = 1, kLost = 2, kWaiting = 3 };  // CCTourPlayerState.in_room_state
constexpr int kRounds = 3, kPlayers = 8;
constexpr double kArrival = 0.4, kPause = 6;  // s between two players at the door, and between two rounds

struct Tour {
  int mode = 0;
  int round = 0;  ///< from 1; 0: none
  google::protobuf::RepeatedPtrField<CCTourPlayerState> seats;
};

/// Tells who sits where; at the door only those who have come.
void PushSeats(Account& account, int count) {
  CCTourRoomStateResponse push;
  push.mutable_status()->set_status(Var::STATUS_OK);
  for (int i = 0; i < count; ++i) *push.add_tour_player_states() = account.state<Tour>().seats[i];
  account.Send(220, push);
}

CCTourPlayerState Sit(const CCPlayer& player, bool isComputer, int place) {
  CCTourPlayerState seat;
  seat.set_user_id(player.id());
  seat.set_user_name(player.name());
  seat.set_user_icon(player.icon_id());
  seat.set_is_ai(isComputer);
  seat.set_roomnum(place / 2);
  seat.set_in_room_no(place % 2);
  seat.set_in_room_state(kWaiting);
  seat.set_left_ball_count(8);
  return seat;
}

CCPlayer Computer(House& house, const Account& likeWhom, int number) {
  constexpr const char* kNames[] = {"Maren", "Old Tobias",   "Quick Nell", "Ferryman",
                                    "Ida",   "Captain Rook", "Jon",        "Wilma"};
  CCPlayer computer;
  computer.set_id("computer" + std::to_string(house.Random(1 << 30)));
  computer.set_name(kNames[number % int(std::size(kNames))]);
  computer.set_lv(likeWhom.player.lv());
  computer.set_region(-1);
  computer.set_icon_id(number);
  computer.mutable_asset_data()->set_cue_id(0);
  return computer;
}

/// Sits the player down with whoever waits in the same room.
void PlayRound(House& house, const std::shared_ptr<Account>& account) {
  auto& tour = account->state<Tour>();
  const auto own = std::find_if(tour.seats.rbegin(), tour.seats.rend(),
                                [&](auto& seat) { return seat.user_id() == account->Id(); });
  CCPlayer opponent = Computer(house, *account, 0);
  for (auto& seat : tour.seats) {
    if (seat.in_room_state() == kWaiting) seat.set_in_room_state(kPlaying);
    if (seat.roomnum() != own->roomnum() || seat.user_id() == own->user_id()) continue;
    opponent.set_id(seat.user_id());
    opponent.set_name(seat.user_name());
    opponent.set_icon_id(seat.user_icon());
  }
  PushSeats(*account, tour.seats.size());
  const auto& mode = *VsModeData::GetVsModeDataById(tour.mode);
  Room::Open(house, account, opponent, tour.mode,
             Room::Stakes{.fee = tour.round == 1 ? mode.m_EntryFee : 0,
                          .prize = tour.round == kRounds ? mode.m_Reward : 0});
}

/// Winners move on to the next table.
void GoOn(House& house, const std::shared_ptr<Account>& account) {
  auto& tour = account->state<Tour>();
  auto& seats = tour.seats;
  const int last = seats.size();
  for (int i = 0; i < last; i += 2) {
    if (seats[i].in_room_state() != kPlaying) continue;
    const bool own[] = {seats[i].user_id() == account->Id(), seats[i + 1].user_id() == account->Id()};
    const int winner = own[0] ? 0 : own[1] ? 1 : house.Random(2);
    seats[i + winner].set_in_room_state(kWon);
    seats[i + 1 - winner].set_in_room_state(kLost);
    auto next = seats[i + winner];
    const int place =
        kPlayers + seats[i].roomnum();  // rooms 0 and 1 lead to room 4, 2 and 3 to 5, 4 and 5 to 6
    next.set_roomnum(place / 2);
    next.set_in_room_no(place % 2);
    next.set_in_room_state(kWaiting);
    *seats.Add() = next;
  }
  ++tour.round;
  PushSeats(*account, seats.size());
  house.clock.After(kPause, [&house, account] { PlayRound(house, account); });
}

}  // namespace

void EnterTournament(House& house, const std::shared_ptr<Account>& account, int mode) {
  auto& tour = account->state<Tour>();
  tour = {.mode = mode, .round = 1};
  tour.seats.Add(Sit(account->player, false, 0));
  for (int place = 1; place < kPlayers; ++place)
    tour.seats.Add(Sit(Computer(house, *account, place), true, place));
  for (int come = 1; come <= kPlayers; ++come)
    house.clock.After(come * kArrival, [account, come] { PushSeats(*account, come); });
  house.clock.After((kPlayers + 1) * kArrival, [&house, account] { PlayRound(house, account); });
}

void Tournament(House& house) {
  house.on<MatchOver>([&house](MatchOver& over) {
    auto& tour = over.account.state<Tour>();
    if (over.mode < Var::TYPE_8BALL_TOUR_START_ID || tour.round == 0) return;
    if (over.won && tour.round == kRounds) {
      CCStatisData& statis = *over.account.player.mutable_statis_data();
      statis.set_tourwin_8(statis.tourwin_8() + 1);
      over.answer.set_is_tour_champion(true);
      constexpr int kOpen = 202, kLaurel = 7;
      if (over.mode == kOpen) over.account.Give(Var::ITEM_TYPE_ICON_FRAME, kLaurel, 1);
    }
    if (!over.won || tour.round == kRounds) {
      tour.round = 0;
      return;
    }
    // The result leaves first
    house.clock.After(0, [&house, account = over.account.shared_from_this()] { GoOn(house, account); });
  });
  house.on<LoggedIn>([](LoggedIn& login) {
    const auto& tour = login.account.state<Tour>();
    auto& match = *login.answer.mutable_other()->mutable_cur_play_game_state();
    match.set_is_tour(tour.round > 0);
    match.set_tour_turn(tour.round);
    *match.mutable_tour_room_states() = tour.seats;
  });
}
