#include <algorithm>

#include "core/values/Var.h"
#include "data/match/ProtoHelper.h"
#include "data/tables/play/VsModeData.h"
#include "server/core/Room.h"

// A tournament has eight players, seven tables and one prize. A match with a player takes place in a normal
// room. A match between two bots is only simulated, at a pace that is good to watch.
//
//   tables    6            final
//           4   5          2 and 3 lead to 5 ...
//          0 1 2 3         four tables, with two seats each

namespace {

constexpr int kSeats = 8, kFinal = 6;
constexpr int kBallsPerPlayer = 8;  // with the black ball
constexpr int64_t kTick = 500;      // ms
// After this time without a change, the state is sent again. The game assumes a lost connection after a
// minute without a message.
constexpr int64_t kMaxSilence = 15 * ServerClock::kSecond;
constexpr int64_t kArrivalTimeout = 90 * ServerClock::kSecond;  // the player may read rewards first
// After `kReconnectTimeout`, a disconnected player loses the match if other players take part in the
// tournament. After `kLongReconnectTimeout`, a disconnected player who isn't in a match leaves the
// tournament.
constexpr int64_t kReconnectTimeout = 40 * ServerClock::kSecond,
                  kLongReconnectTimeout = 10 * ServerClock::kMinute;

// Tables are numbered as in the diagram.
int RoundOf(int table) { return table < 4 ? 1 : table < kFinal ? 2 : 3; }
int HalfOf(int table) { return table < 4 ? table / 2 : table - 4; }
int NextTable(int table) { return 4 + table / 2; }

struct Player {
  std::weak_ptr<Account> account;  // empty: a bot
  CCPlayer record;
  bool isHuman = false;
  bool hasLeft = false;   // and can't come back
  int64_t awaySince = 0;  // time of the lost connection; 0: connected
};

struct Table {
  enum class State { Waits, Plays, Over } state = State::Waits;
  std::array<int, 2> seats{-1, -1};  // indices in players_; -1: free
  int winner = 0;                    // a seat; between two bots, it is chosen at the start
  std::shared_ptr<Room> room;        // null: a match between two bots
  int64_t begin = 0;                 // start of the match: ms, server time
  // For a match between two bots: its planned end (0: not planned yet), and the next pot or change of turn.
  int64_t end = 0, next = 0;
  std::array<int, 2> ballsLeft{kBallsPerPlayer, kBallsPerPlayer};  // by seat
  std::array<int, 2> camp{0, 0};                                   // 2: solids, 3: stripes, 0: open
  int shooter = 0;                                                 // seat
};

/// Returns the seat of this player, 0 or 1.
int SeatAt(const Table& table, int player) { return table.seats[1] == player ? 1 : 0; }

class Tour;
/// The player's tournament.
struct CurrentTour {
  std::shared_ptr<Tour> tour;
};

/// What commands have set, for all tournaments.
struct TourSettings {
  int seats = kSeats;  // bots join until this number of seats is taken
  // The round in which the next two players meet; 0: not set. No bots join before both players are there.
  int meetingRound = 0;
  bool botMatchesContinue = false;  // matches between bots don't end
  // The answer to a login between two matches doesn't contain the result of the last one.
  bool hidesLastResult = false;
};

class Tour : public std::enable_shared_from_this<Tour> {
 public:
  Tour(TestServer& server, const TourSettings& settings, int mode)
      : server_(server), settings_(settings), mode_(mode) {}

  static std::shared_ptr<Tour> Of(Account& account) { return account.state<CurrentTour>().tour; }
  bool IsFilling(int mode) const { return mode == mode_ && !hasBegun_ && FreeSeat(/*forPlayer=*/true) >= 0; }

  /// Steps twice a second, until no player takes part any more.
  void Run() {
    server_.clock.At(server_.Now() + kTick, [tour = weak_from_this()] {
      const auto self = tour.lock();
      if (self && self->Step()) self->Run();
    });
  }

  /// Whether a new search by the player changes nothing: the player is still in this tournament, or waits for
  /// the same mode.
  bool KeepsPlace(Account& account, int mode) const {
    return hasBegun_ ? IsStillPlaying(IndexOf(account)) && !IsOver() : mode == mode_;
  }

  void AddPlayer(const std::shared_ptr<Account>& account) {
    players_[size_t(FreeSeat(/*forPlayer=*/true))] = {
        .account = account, .record = account->player, .isHuman = true};
    account->state<CurrentTour>().tour = shared_from_this();
    SendState();
  }

  // ---- the players' requests and connections

  /// Removes a player who waits or watches. A player in a running match stays.
  void Quit(Account& account) {
    const int player = IndexOf(account);
    if (!hasBegun_) {
      players_[size_t(player)] = {};
    } else {
      const Table& table = tables_[size_t(TableOf(player))];
      if (table.state == Table::State::Plays) return;
      players_[size_t(player)].hasLeft = true;
    }
    account.state<CurrentTour>().tour.reset();
  }

  void HandleDisconnect(Account& account) {
    if (!hasBegun_) return Quit(account);
    players_[size_t(IndexOf(account))].awaySince = server_.Now();
  }

  /// Adds the tournament to the answer of a login. If the player's match is still running, its room has
  /// already added the match.
  void HandleReconnect(Account& account, CCCurPlayGameState& state) {
    const int player = IndexOf(account), table = TableOf(player);
    players_[size_t(player)].awaySince = 0;
    lastState_.clear();  // the next step sends the state again
    const auto tableState = tables_[size_t(table)].state;
    state.set_is_tour(true);
    state.set_room_type(mode_);
    const int lastBegunRound = tableState == Table::State::Waits ? RoundOf(table) - 1 : RoundOf(table);
    state.set_tour_turn(lastBegunRound);
    *state.mutable_tour_room_states() = TourState().tour_player_states();
    if (tableState == Table::State::Plays) return;
    constexpr int kHasWon = 2, kHasLost = 3;
    constexpr int kTourContinues = 0, kNoTour = 1;
    state.set_state(IsOver() ? kNoTour : kTourContinues);
    if (settings_.hidesLastResult)
      state.clear_pvp_state();
    else
      state.mutable_pvp_state()->mutable_syncdata()->set_game_state(IsStillPlaying(player) ? kHasWon
                                                                                           : kHasLost);
    if (IsOver()) account.state<CurrentTour>().tour.reset();  // the player needs no more messages
  }

  void HandleMatchOver(MatchOver& over) {
    const int player = IndexOf(over.account), number = TableOf(player);
    Table& table = tables_[size_t(number)];
    const int seat = SeatAt(table, player);
    EndTable(table, over.won ? seat : 1 - seat);
    if (number != kFinal || !over.won) return;
    CCStatisData& statis = *over.account.player.mutable_statis_data();
    statis.set_tourwin_8(statis.tourwin_8() + 1);
    over.answer.set_is_tour_champion(true);
    constexpr int kOpenTournamentMode = 202, kLaurelFrame = 7;
    if (mode_ == kOpenTournamentMode) over.account.Give(Var::ITEM_TYPE_ICON_FRAME, kLaurelFrame, 1);
  }

  /// A match was cancelled: the player gets the fee of the whole tournament back, whatever the round.
  void HandleMatchCancelled(MatchCancelled& event) {
    const int player = IndexOf(event.account);
    // In the first round, the room has returned the fee. Later matches have no fee.
    if (event.fee == 0) event.account.Give(Var::ITEM_TYPE_COIN, 0, Mode().m_EntryFee);
    Table& table = tables_[size_t(TableOf(player))];
    const int opponentSeat = 1 - SeatAt(table, player);
    EndTable(table, opponentSeat);
    players_[size_t(player)].hasLeft = true;
    event.account.state<CurrentTour>().tour.reset();
  }

  // ---- commands

  void EndBotMatches() {
    for (Table& table : tables_)
      if (table.state == Table::State::Plays && !table.room) EndTable(table, table.winner);
  }
  /// Lets the opponent leave before the final.
  void RemoveOtherFinalist(Account& account) {
    const int player = IndexOf(account), table = TableOf(player);
    if (table != kFinal || tables_[kFinal].state != Table::State::Waits)
      throw Command::Error("the player has no match, and doesn't wait for the final");
    isFinalistMissing_ = true;
  }

 private:
  const VsModeData& Mode() const { return *VsModeData::GetVsModeDataById(mode_); }
  bool IsOver() const { return tables_[kFinal].state == Table::State::Over; }

  int IndexOf(const Account& account) const {
    const auto found = std::ranges::find_if(players_, [&](const Player& player) {
      return player.account.lock().get() == &account && !player.hasLeft;
    });
    return int(found - players_.begin());
  }
  /// The last table that the player has reached.
  int TableOf(int player) const {
    int last = 0;
    for (int i = 0; i <= kFinal; ++i)
      if (const auto& seats = tables_[size_t(i)].seats; seats[0] == player || seats[1] == player) last = i;
    return last;
  }
  /// Whether the player hasn't lost yet.
  bool IsStillPlaying(int player) const {
    const Table& table = tables_[size_t(TableOf(player))];
    return table.state != Table::State::Over || table.seats[size_t(table.winner)] == player;
  }
  bool HasPlayers() const {
    return std::ranges::any_of(players_, [this](const Player& player) { return IsMember(player); });
  }
  bool IsMember(const Player& player) const {
    const auto account = player.account.lock();
    return account && account->state<CurrentTour>().tour.get() == this;
  }

  // ---- before the start

  /// Returns a free seat, or -1. Players get seats in different halves, unless a command says otherwise. Bots
  /// take the seats from the other end of the list.
  int FreeSeat(bool forPlayer) const {
    // Row 0: the first two players can meet in round 3, also if `meetingRound` isn't set. Row 1: in round 1.
    // Row 2: in round 2.
    constexpr int kSeatOrders[][kSeats] = {
        {0, 4, 2, 6, 1, 5, 3, 7}, {0, 1, 2, 3, 4, 5, 6, 7}, {0, 2, 4, 6, 1, 3, 5, 7}};
    for (int i = 0; i < kSeats; ++i) {
      const int seat = kSeatOrders[size_t(settings_.meetingRound) % 3][forPlayer ? i : kSeats - 1 - i];
      if (players_[size_t(seat)].record.id().empty()) return seat;
    }
    return -1;
  }

  /// Fills the next free seat with a bot, or begins if there is none. Pauses a little between two bots.
  void FillSeats() {
    if (server_.Now() < nextBotTime_) return;
    nextBotTime_ = server_.Now() + 600 + server_.Random(900);
    const int seat = FreeSeat(/*forPlayer=*/false);
    if (seat < 0) return Begin();
    if (settings_.meetingRound && std::ranges::count_if(players_, &Player::isHuman) < 2) return;
    const auto taken =
        std::ranges::count_if(players_, [](auto& player) { return !player.record.id().empty(); });
    if (taken < settings_.seats) players_[size_t(seat)].record = ChooseBot();
  }

  /// Returns a bot that isn't in this tournament yet, if possible one with an icon that no other player here
  /// has.
  CCPlayer ChooseBot() const {
    std::vector<const CCPlayer*> free, withNewIcon;
    for (const auto& [id, account] : server_.Accounts()) {
      const CCPlayer& player = account->player;
      const auto differs = [&](auto getter) {
        return std::ranges::none_of(players_, [&](const Player& other) {
          return !other.record.id().empty() && (other.record.*getter)() == (player.*getter)();
        });
      };
      if (!account->isBot || !differs(&CCPlayer::id)) continue;
      free.push_back(&player);
      if (differs(&CCPlayer::icon_id)) withNewIcon.push_back(&player);
    }
    const auto& candidates = withNewIcon.empty() ? free : withNewIcon;
    return *candidates[size_t(server_.Random(int(candidates.size())))];
  }

  /// Starts the tournament. First removes a player who can't pay the fee any more: then a later step fills
  /// the seat, and tries to start again.
  void Begin() {
    for (Player& player : players_) {
      const auto account = player.account.lock();
      if (!account || Room::CanPay(*account, Mode())) continue;
      CCNewMatchResponse noOpponent;
      noOpponent.set_result(Var::RESULT_OK);
      noOpponent.set_room_type(mode_);
      account->Send(noOpponent);
      return Quit(*account);
    }
    hasBegun_ = true;
    for (int i = 0; i < kSeats; ++i) tables_[size_t(i / 2)].seats[size_t(i % 2)] = i;
  }

  // ---- the tables

  /// Continues the tournament. Returns false when no player takes part any more.
  bool Step() {
    for (Player& player : players_) {
      const auto account = player.account.lock();
      const bool isAwayTooLong = player.awaySince && server_.Now() > player.awaySince + kLongReconnectTimeout;
      if (account && IsMember(player) &&
          (isAwayTooLong || (IsOver() && server_.Now() > endTime_ + kLongReconnectTimeout)))
        Quit(*account);
    }
    if (!HasPlayers()) return false;
    if (!hasBegun_) {
      FillSeats();
    } else {
      for (int i = 0; i <= kFinal; ++i) {
        Table& table = tables_[size_t(i)];
        if (table.state == Table::State::Waits && table.seats[0] >= 0 && table.seats[1] >= 0)
          BeginMatch(table, i);
        else if (table.state == Table::State::Plays)
          table.room ? EndStalledMatch(table) : SimulateMatch(table, i);
        if (table.state == Table::State::Over && i != kFinal)
          tables_[size_t(NextTable(i))].seats[size_t(i % 2)] = table.seats[size_t(table.winner)];
      }
    }
    SendState();
    return true;
  }

  void EndTable(Table& table, int winner) {
    table.state = Table::State::Over;
    table.winner = winner;
    table.room = nullptr;
    if (IsOver()) endTime_ = server_.Now();
  }

  void BeginMatch(Table& table, int number) {
    table.state = Table::State::Plays;
    table.begin = server_.Now();
    table.next = server_.Now() + 3000 + server_.Random(4000);
    table.winner = server_.Random(2);
    if (players_[size_t(table.seats[size_t(table.winner)])].hasLeft) table.winner = 1 - table.winner;
    const auto accountAt = [&](int seat) {
      const Player& player = players_[size_t(table.seats[size_t(seat)])];
      return player.hasLeft ? nullptr : player.account.lock();
    };
    const int seat = accountAt(0) ? 0 : 1;
    const auto player = accountAt(seat), secondPlayer = seat == 0 ? accountAt(1) : nullptr;
    if (!player) {
      // The players only watch this round, so the match ends after 20 to 30 seconds.
      if (!MustContinue(number)) table.end = server_.Now() + 20000 + server_.Random(10000);
      return;
    }
    const Player& opponent = players_[size_t(table.seats[size_t(1 - seat)])];
    const Room::Stakes stakes{.fee = number < 4 ? Mode().m_EntryFee : 0,
                              .prize = number == kFinal ? Mode().m_Reward : 0};
    if (number == kFinal && !secondPlayer && (opponent.hasLeft || isFinalistMissing_))
      return Room::WinWithoutMatch(server_, player, opponent.record, mode_, stakes);
    table.room = Room::Open(
        server_, player, secondPlayer ? Room::Participant(secondPlayer) : Room::Participant(opponent.record),
        mode_, stakes);
    for (const auto& participant : {player, secondPlayer})
      if (participant && !participant->IsOnline()) table.room->HandleDisconnect(*participant);
  }

  /// Ends a match if the opponent has left, doesn't come to the table, or is disconnected for too long.
  void EndStalledMatch(Table& table) {
    const auto room = table.room;  // keeps the room alive if the match ends here
    const bool hasOtherPlayers =
        std::ranges::count_if(players_, [this](auto& player) { return IsMember(player); }) > 1;
    for (const int seat : {0, 1}) {
      const Player& player = players_[size_t(table.seats[size_t(seat)])];
      const Player& other = players_[size_t(table.seats[size_t(1 - seat)])];
      const auto account = player.account.lock();
      if (!account || player.hasLeft) continue;
      if (other.hasLeft && room->HasBegun()) return room->End(room->SeatOf(*account), Room::kLeftTournament);
      if (!hasOtherPlayers) continue;
      if (!room->IsReady(*account) && !room->HasBegun() && server_.Now() > table.begin + kArrivalTimeout)
        return room->GiveUp(*account, Room::kLeftTournament);
      if (player.awaySince && server_.Now() > std::max(player.awaySince, table.begin) + kReconnectTimeout)
        return room->GiveUp(*account, Room::kDisconnected);
    }
  }

  /// Whether a match between two bots must continue, because a player hasn't finished this round and needs
  /// something to watch afterwards. The players in the same half of the diagram decide; if there are none,
  /// all players do.
  bool MustContinue(int number) const {
    if (settings_.botMatchesContinue) return true;
    int inHalf = 0, playing = 0, playingInHalf = 0;
    for (int i = 0; i < kSeats; ++i) {
      const Player& player = players_[size_t(i)];
      if (!player.isHuman || player.hasLeft || !IsStillPlaying(i)) continue;
      const int table = TableOf(i);
      const bool plays =
          RoundOf(table) < RoundOf(number) ||
          (RoundOf(table) == RoundOf(number) && tables_[size_t(table)].state != Table::State::Over);
      const int firstTable = i / 2;
      const bool isNear = number == kFinal || HalfOf(firstTable) == HalfOf(number);
      inHalf += isNear;
      playing += plays;
      playingInHalf += plays && isNear;
    }
    return inHalf ? playingInHalf > 0 : playing > 0;
  }

  /// Whether a player waits for the winner of this table. Then the match ends later, because the player is
  /// watching it.
  bool IsNextOpponentAwaited(int number) const {
    for (int i = 0; i < kSeats; ++i)
      if (players_[size_t(i)].isHuman && number != kFinal && TableOf(i) == NextTable(number)) return true;
    return false;
  }

  /// Continues a match between two bots: a ball is potted, or the turn changes.
  void SimulateMatch(Table& table, int number) {
    const int64_t now = server_.Now();
    const bool mayEnd = !MustContinue(number);
    if (mayEnd && !table.end) {
      // The match ends in less than 18 seconds, and not before `minSeconds`.
      const int minSeconds = IsNextOpponentAwaited(number) ? 14 : 7;
      table.end = now + 1000 * (minSeconds + server_.Random(18 - minSeconds));
      table.next = std::min(table.next, now + 1500);
    }
    if (now < table.next) return;
    const auto winner = size_t(table.winner), loser = 1 - winner;
    constexpr int kMinBalls = 4;  // balls that remain until the match may end
    const int winnerPots = table.ballsLeft[winner] - (mayEnd ? 0 : kMinBalls);
    // While the winner can pot, the loser makes at most every second pot on average. In the last 3 seconds,
    // the loser makes none.
    const bool isLate = mayEnd && now > table.end - 3000;
    const int loserPots =
        isLate ? 0 : std::min(table.ballsLeft[loser] - (mayEnd ? 1 : kMinBalls), std::max(winnerPots, 1));
    const int potsLeft = std::max(winnerPots, 0) + std::max(loserPots, 0);
    table.next =
        mayEnd ? now + std::clamp((table.end - now) / std::max(potsLeft, 1), int64_t(500), int64_t(4000))
               : now + 4000 + server_.Random(8000);
    if (potsLeft == 0) {
      table.shooter = 1 - table.shooter;
      return;
    }
    const size_t pottingSeat = server_.Random(potsLeft) < winnerPots ? winner : loser;
    table.shooter = int(pottingSeat);
    if (table.camp[0] == 0) {
      constexpr int kSolids = 2, kStripes = 3;
      table.camp = {kSolids, kStripes};
      if (server_.Random(2)) std::swap(table.camp[0], table.camp[1]);
    }
    if (--table.ballsLeft[pottingSeat] == 0) EndTable(table, int(pottingSeat));
  }

  // ---- what the players see

  /// Copies the state of a player's match from its room to the table.
  void CopyMatchState(Table& table) const {
    const auto accountAt = [&](int seat) {
      const auto account = players_[size_t(table.seats[size_t(seat)])].account.lock();
      return account && Room::Of(*account) == table.room ? account : nullptr;
    };
    const int seat = accountAt(0) ? 0 : 1;
    const auto account = accountAt(seat);
    if (!account) return;
    const CCSyncData match = table.room->StateFor(*account);
    table.shooter = match.turn() == 1 ? seat : 1 - seat;
    if (match.camp() < 2) return;
    std::array<int, 2> remaining{1, 1};  // number of solids, of stripes; each with the black ball
    for (const CCBall& ball : match.ball_pos())
      if (ball.is_available() && ball.ball_id() != 0 && ball.ball_id() != 8) ++remaining[ball.ball_id() > 8];
    const size_t playsStripes = match.camp() == 3;
    table.camp[size_t(seat)] = match.camp();
    table.camp[size_t(1 - seat)] = 5 - match.camp();  // 3 for 2, and 2 for 3
    table.ballsLeft[size_t(seat)] = remaining[playsStripes];
    table.ballsLeft[size_t(1 - seat)] = remaining[1 - playsStripes];
  }

  CCTourRoomStateResponse TourState() {
    CCTourRoomStateResponse tour;
    tour.mutable_status()->set_status(Var::STATUS_OK);
    const auto add = [&](int index, int table, int seat, int state) -> CCTourPlayerState& {
      const Player& player = players_[size_t(index)];
      CCTourPlayerState& entry = *tour.add_tour_player_states();
      entry.set_user_id(player.record.id());
      entry.set_user_name(player.record.name());
      entry.set_user_icon(player.record.icon_id());
      entry.set_is_ai(!player.isHuman);
      entry.set_roomnum(table);
      entry.set_in_room_no(seat);
      entry.set_in_room_state(state);
      entry.set_left_ball_count(kBallsPerPlayer);
      return entry;
    };
    if (!hasBegun_) {
      for (int i = 0; i < kSeats; ++i)
        if (!players_[size_t(i)].record.id().empty()) add(i, i / 2, i % 2, kWaiting);
      return tour;
    }
    for (int i = 0; i <= kFinal; ++i) {
      Table& table = tables_[size_t(i)];
      if (table.room) CopyMatchState(table);
      for (const size_t seat : {0, 1}) {
        const int player = table.seats[seat];
        if (player < 0) continue;
        const bool isOver = table.state == Table::State::Over, won = table.winner == int(seat);
        const bool hasLeft = isOver && !won && players_[size_t(player)].hasLeft;
        const int state = table.state == Table::State::Waits   ? kWaiting
                          : table.state == Table::State::Plays ? kPlaying
                          : hasLeft                            ? kLeft
                          : won                                ? kWon
                                                               : kLost;
        auto& entry = add(player, i, int(seat), state);
        entry.set_play_id(table.shooter == int(seat) ? 0 : 1);  // 0: this player shoots
        entry.set_camp(table.camp[seat]);
        entry.set_left_ball_count(table.ballsLeft[seat]);
      }
    }
    return tour;
  }

  /// Sends the state of all tables to the players when it has changed, and at least every 15 seconds.
  void SendState() {
    const auto state = TourState();
    auto bytes = state.SerializeAsString();
    if (bytes == lastState_ && server_.Now() < lastStateTime_ + kMaxSilence) return;
    lastState_ = std::move(bytes);
    lastStateTime_ = server_.Now();
    for (const Player& player : players_)
      if (IsMember(player)) player.account.lock()->Send(state);
  }

  enum SeatState { kLeft = -1, kPlaying = 0, kWon = 1, kLost = 2, kWaiting = 3 };

  TestServer& server_;
  const TourSettings& settings_;
  int mode_;
  std::array<Player, kSeats> players_;
  std::array<Table, kFinal + 1> tables_;
  bool hasBegun_ = false;
  bool isFinalistMissing_ = false;
  int64_t nextBotTime_ = 0;  // when the next bot joins: ms, server time
  int64_t endTime_ = 0;      // of the final
  std::string lastState_;
  int64_t lastStateTime_ = 0;
};

/// Returns a tournament that still has free seats, or a new one.
std::shared_ptr<Tour> FindTour(TestServer& server, const TourSettings& settings, int mode) {
  for (const auto& [id, account] : server.Accounts())
    if (const auto tour = Tour::Of(*account); tour && tour->IsFilling(mode)) return tour;
  const auto tour = std::make_shared<Tour>(server, settings, mode);
  tour->Run();
  return tour;
}

/// Registers a listener for the players who take part in a tournament: `handle(tour, event)`.
template <class Event, class F>
void ListenInTour(TestServer& server, F handle) {
  server.on<Event>([handle](Event& event) {
    if (const auto tour = Tour::Of(event.account)) handle(*tour, event);
  });
}

}  // namespace

void Tournament(TestServer& server) {
  const auto settings = std::make_shared<TourSettings>();

  server.on<SearchStarted>([&server, settings](SearchStarted& search) {
    if (search.mode < Var::TYPE_8BALL_TOUR_START_ID) return;
    if (const auto tour = Tour::Of(search.account)) {
      if (tour->KeepsPlace(search.account, search.mode)) return;
      tour->Quit(search.account);
    }
    FindTour(server, *settings, search.mode)->AddPlayer(search.account.shared_from_this());
  });
  ListenInTour<PlayerQuit>(server, [](Tour& tour, PlayerQuit& event) { tour.Quit(event.account); });
  ListenInTour<Disconnected>(server,
                             [](Tour& tour, Disconnected& event) { tour.HandleDisconnect(event.account); });
  ListenInTour<LoggedIn>(server, [](Tour& tour, LoggedIn& login) {
    tour.HandleReconnect(login.account, *login.answer.mutable_other()->mutable_cur_play_game_state());
  });
  ListenInTour<MatchOver>(server, [](Tour& tour, MatchOver& over) {
    if (over.mode >= Var::TYPE_8BALL_TOUR_START_ID) tour.HandleMatchOver(over);
  });
  ListenInTour<MatchCancelled>(server,
                               [](Tour& tour, MatchCancelled& event) { tour.HandleMatchCancelled(event); });

  // Each of these commands first resets what earlier commands have set.
  const auto addCommand = [&](const std::string& pattern, const std::string& description, auto handler) {
    server.AddCommand("tour " + pattern, description, [settings, handler](const Command& command) {
      *settings = {};
      handler(command);
    });
  };
  addCommand("seats N", "until the next \"tour\" command, only N seats of a tournament fill",
             [settings](const Command& command) { settings->seats = int(command.Number(0)); });
  addCommand("meet N",
             "until the next \"tour\" command, tournaments wait for two players, who can meet in round N",
             [settings](const Command& command) { settings->meetingRound = int(command.Number(0)); });
  addCommand("long", "until the next \"tour\" command, matches between bots don't end",
             [settings](const Command&) { settings->botMatchesContinue = true; });
  addCommand("untold", "like \"tour long\", and a login between two matches doesn't contain the last result",
             [settings](const Command&) { settings->botMatchesContinue = settings->hidesLastResult = true; });
  addCommand("others", "ends the current matches between bots", [](const Command& command) {
    if (const auto tour = Tour::Of(command.Player())) tour->EndBotMatches();
  });
  addCommand("forget", "the player, who still waits for the start, loses the seat and isn't told",
             [](const Command& command) {
               if (const auto tour = Tour::Of(command.Player())) tour->Quit(command.Player());
             });
  const auto end = [](const Command& command, bool isWon) {
    Account& account = command.Player();
    const auto tour = Tour::Of(account);
    if (!tour) throw Command::Error("the player is in no tournament");
    if (!Room::IsPlaying(account)) return tour->RemoveOtherFinalist(account);
    const auto room = Room::Of(account);
    const int seat = room->SeatOf(account);
    room->End(isWon ? seat : 1 - seat, Room::kPlayedOut);
  };
  addCommand("win", "the player wins the current match; before the final, the opponent leaves",
             [end](const Command& command) { end(command, true); });
  addCommand("lose", "the player loses the current match; before the final, the opponent leaves",
             [end](const Command& command) { end(command, false); });
}
