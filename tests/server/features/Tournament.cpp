#include <algorithm>

#include "core/values/Var.h"
#include "data/tables/play/VsModeData.h"
#include "server/features/Matches.h"

// One player and seven computers. Rooms 0 to 3 are the first round, 4 and 5 the second, 6 the final; the
// other rooms are decided by chance when the player's own match is won.

namespace {

enum SeatState { kPlaying = 0, kWon = 1, kLost = 2, kWaiting = 3 };  // CCTourPlayerState.in_room_state
constexpr int kRounds = 3, kPlayers = 8;
constexpr double kArrival = 0.4, kPause = 6;  // s between two players at the door, and between two rounds

auto& Seats(Account& account) { return *account.state<Seat>().match.mutable_tour_room_states(); }

/// Tells who sits where; at the door only those who have come.
void PushSeats(Account& account, int count) {
  CCTourRoomStateResponse push;
  push.mutable_status()->set_status(Var::STATUS_OK);
  for (int i = 0; i < count; ++i) *push.add_tour_player_states() = Seats(account)[i];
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

/// Sits the player down with whoever waits in the same room.
void PlayRound(House& house, Account& account) {
  auto& seats = Seats(account);
  const auto own = std::find_if(seats.rbegin(), seats.rend(),
                                [&](auto& seat) { return seat.user_id() == account.player.id(); });
  CCPlayer opponent = Computer(house, account);
  for (auto& seat : seats) {
    if (seat.in_room_state() == kWaiting) seat.set_in_room_state(kPlaying);
    if (seat.roomnum() != own->roomnum() || seat.user_id() == own->user_id()) continue;
    opponent.set_id(seat.user_id());
    opponent.set_name(seat.user_name());
    opponent.set_icon_id(seat.user_icon());
  }
  PushSeats(account, seats.size());
  StartMatch(house, account, account.state<Seat>().match.room_type(), opponent, house.Random(2));
}

}  // namespace

void EnterTournament(House& house, const std::shared_ptr<Account>& account, int mode) {
  account->Pay(Var::ITEM_TYPE_COIN, VsModeData::GetVsModeDataById(mode)->m_EntryFee);
  account->state<Seat>().match.set_room_type(mode);
  account->state<Seat>().match.set_tour_turn(1);
  Seats(*account).Clear();
  Seats(*account).Add(Sit(account->player, false, 0));
  for (int place = 1; place < kPlayers; ++place)
    Seats(*account).Add(Sit(Computer(house, *account), true, place));
  for (int come = 1; come <= kPlayers; ++come)
    house.clock.After(come * kArrival, [account, come] { PushSeats(*account, come); });
  house.clock.After((kPlayers + 1) * kArrival, [&house, account] { PlayRound(house, *account); });
}

bool IsChampion(Account& account) { return account.state<Seat>().match.tour_turn() == kRounds; }

void GoOnInTournament(House& house, const std::shared_ptr<Account>& account) {
  auto& seats = Seats(*account);
  const int last = seats.size();
  for (int i = 0; i < last; i += 2) {
    if (seats[i].in_room_state() != kPlaying) continue;
    const bool own[] = {seats[i].user_id() == account->player.id(),
                        seats[i + 1].user_id() == account->player.id()};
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
  account->state<Seat>().match.set_tour_turn(account->state<Seat>().match.tour_turn() + 1);
  PushSeats(*account, seats.size());
  house.clock.After(kPause, [&house, account] { PlayRound(house, *account); });
}

/// Its players come through the same door as all others: see Matches.cpp.
void Tournament(House&) {}
