#include <algorithm>

#include "core/values/Var.h"
#include "data/match/ProtoHelper.h"
#include "data/tables/play/VsModeData.h"
#include "server/house/Room.h"

// A tournament has eight players, seven tables and one prize. A match with a player takes place in a normal
// room. A match between two bots is only simulated, at a pace that is good to watch.
//
//   tables    6            final
//           4   5          2 and 3 lead to 5 ...
//          0 1 2 3         four tables, with two seats each

namespace {

constexpr int kSeats = 8, kFinal = 6;
constexpr int64_t kTick = 500;  // ms
// After this time without a change, the state is sent again. The game assumes a lost connection after a
// minute without a message.
constexpr int64_t kSilence = 15 * ServerClock::kSecond;
constexpr int64_t kToTheTable = 90 * ServerClock::kSecond;  // the player may read rewards first
constexpr int64_t kAway = 40 * ServerClock::kSecond;        // for a disconnected player, while others wait
constexpr int64_t kForgotten = 10 * ServerClock::kMinute;   // the same, while nobody waits

int RoundOf(int table) { return table < 4 ? 1 : table < kFinal ? 2 : 3; }
int HalfOf(int table) { return table < 4 ? table / 2 : table - 4; }
int NextOf(int table) { return 4 + table / 2; }

struct Player {
  std::weak_ptr<Account> account;  // empty: a bot
  CCPlayer card;
  bool isHuman = false;
  bool hasLeft = false;   // and can't come back
  int64_t awaySince = 0;  // time of the lost connection; 0: connected
};

struct Table {
  enum class State { Waits, Plays, Over } state = State::Waits;
  std::array<int, 2> seats{-1, -1};  // indices in players_; -1: free
  int winner = 0;                    // a seat; between two bots, it is chosen at the start
  std::shared_ptr<Room> room;        // null: a match between two bots
  int64_t begin = 0, end = 0;        // end: of a match between bots; 0: not decided yet
  int64_t next = 0;                  // next event in a match between bots
  std::array<int, 2> left{kSeats, kSeats}, camp{0, 0};
  int shooter = 0;
};

class Tour;
/// The player's tournament.
struct TakesPart {
  std::shared_ptr<Tour> tour;
};

/// What commands have set, for all tournaments.
struct Wishes {
  int seats = kSeats;  // number of seats that fill by themselves
  // The round in which the next two players meet; 0: not set. No bots join before both players are there.
  int meet = 0;
  bool isLong = false;  // matches between bots don't end
  // The answer to a login between two matches doesn't contain the result of the last one.
  bool isUntold = false;
};

class Tour : public std::enable_shared_from_this<Tour> {
 public:
  Tour(TestServer& server, const Wishes& wishes, int mode) : server_(server), wishes_(wishes), mode_(mode) {}

  static std::shared_ptr<Tour> Of(Account& account) { return account.state<TakesPart>().tour; }
  bool IsFilling(int mode) const { return mode == mode_ && !hasBegun_ && FreeSeat(true) >= 0; }

  void Run() {
    server_.clock.At(server_.Now() + kTick, [tour = weak_from_this()] {
      const auto self = tour.lock();
      if (self && self->Step()) self->Run();
    });
  }

  /// Whether a new search by the player changes nothing: the player is still in this tournament, or waits for
  /// the same mode.
  bool Keeps(Account& account, int mode) const {
    return hasBegun_ ? IsIn(NumberOf(account)) && !IsOver() : mode == mode_;
  }

  void SitDown(const std::shared_ptr<Account>& account) {
    players_[size_t(FreeSeat(true))] = {.account = account, .card = account->player, .isHuman = true};
    account->state<TakesPart>().tour = shared_from_this();
    Push();
  }

  // ---- the players' requests and connections

  /// Removes a player who waits or watches (11). A player in a running match stays.
  void Quit(Account& account) {
    const int player = NumberOf(account);
    if (!hasBegun_) {
      players_[size_t(player)] = {};
    } else {
      const Table& table = tables_[size_t(TableOf(player))];
      if (table.state == Table::State::Plays) return;
      players_[size_t(player)].hasLeft = true;
    }
    account.state<TakesPart>().tour.reset();
  }

  void LineLost(Account& account) {
    if (!hasBegun_) return Quit(account);
    players_[size_t(NumberOf(account))].awaySince = server_.Now();
  }

  /// Adds the tournament to the answer of a login. If the player's match is still running, its room has
  /// already added the match.
  void LineFound(Account& account, CCCurPlayGameState& state) {
    const int player = NumberOf(account), table = TableOf(player);
    players_[size_t(player)].awaySince = 0;
    told_.clear();
    const auto stands = tables_[size_t(table)].state;
    state.set_is_tour(true);
    state.set_room_type(mode_);
    state.set_tour_turn(RoundOf(table) - (stands == Table::State::Waits));
    *state.mutable_tour_room_states() = Seats().tour_player_states();
    if (stands == Table::State::Plays) return;
    constexpr int kHasWon = 2, kHasLost = 3;
    state.set_state(IsOver() ? 1 : 0);
    if (wishes_.isUntold)
      state.clear_pvp_state();
    else
      state.mutable_pvp_state()->mutable_syncdata()->set_game_state(IsIn(player) ? kHasWon : kHasLost);
    if (IsOver()) account.state<TakesPart>().tour.reset();  // the player needs no more messages
  }

  void MatchIsOver(MatchOver& over) {
    const int player = NumberOf(over.account), at = TableOf(player);
    Table& table = tables_[size_t(at)];
    const int seat = table.seats[1] == player;
    Close(table, over.won ? seat : 1 - seat);
    if (at != kFinal || !over.won) return;
    CCStatisData& statis = *over.account.player.mutable_statis_data();
    statis.set_tourwin_8(statis.tourwin_8() + 1);
    over.answer.set_is_tour_champion(true);
    constexpr int kOpen = 202, kLaurel = 7;
    if (mode_ == kOpen) over.account.Give(Var::ITEM_TYPE_ICON_FRAME, kLaurel, 1);
  }

  /// A match was cancelled: the player gets the fee of the whole tournament back, whatever the round.
  void MatchIsBroken(MatchBroken& broken) {
    const int player = NumberOf(broken.account);
    if (broken.fee == 0) broken.account.Give(Var::ITEM_TYPE_COIN, 0, Mode().m_EntryFee);
    Close(tables_[size_t(TableOf(player))], 1 - (tables_[size_t(TableOf(player))].seats[1] == player));
    players_[size_t(player)].hasLeft = true;
    broken.account.state<TakesPart>().tour.reset();
  }

  // ---- commands

  void EndOthers() {
    for (Table& table : tables_)
      if (table.state == Table::State::Plays && !table.room) Close(table, table.winner);
  }
  /// Lets the opponent leave before the final.
  void LeaveFinal(Account& account) {
    const int player = NumberOf(account), table = TableOf(player);
    if (table != kFinal || tables_[kFinal].state != Table::State::Waits)
      throw Order::Error("there is no match, and no final to wait for");
    othersGoHome_ = true;
  }

 private:
  const VsModeData& Mode() const { return *VsModeData::GetVsModeDataById(mode_); }
  bool IsOver() const { return tables_[kFinal].state == Table::State::Over; }

  int NumberOf(const Account& account) const {
    const auto at = std::ranges::find_if(players_, [&](const Player& player) {
      return player.account.lock().get() == &account && !player.hasLeft;
    });
    return int(at - players_.begin());
  }
  /// The last table that the player has reached.
  int TableOf(int player) const {
    int last = 0;
    for (int i = 0; i <= kFinal; ++i)
      if (const auto& seats = tables_[size_t(i)].seats; seats[0] == player || seats[1] == player) last = i;
    return last;
  }
  /// Whether the player hasn't lost yet.
  bool IsIn(int player) const {
    const Table& table = tables_[size_t(TableOf(player))];
    return table.state != Table::State::Over || table.seats[size_t(table.winner)] == player;
  }
  bool IsWatched() const {
    return std::ranges::any_of(players_, [this](const Player& player) { return IsMember(player); });
  }
  bool IsMember(const Player& player) const {
    const auto account = player.account.lock();
    return account && account->state<TakesPart>().tour.get() == this;
  }

  // ---- before the start

  /// Returns a free seat, or -1. Players get seats in different halves, unless a command says otherwise. Bots
  /// take the seats from the other end of the list.
  int FreeSeat(bool forPlayer) const {
    constexpr int kPlayersFirst[][kSeats] = {
        {0, 4, 2, 6, 1, 5, 3, 7}, {0, 1, 2, 3, 4, 5, 6, 7}, {0, 2, 4, 6, 1, 3, 5, 7}};
    for (int i = 0; i < kSeats; ++i) {
      const int seat = kPlayersFirst[size_t(wishes_.meet) % 3][forPlayer ? i : kSeats - 1 - i];
      if (players_[size_t(seat)].card.id().empty()) return seat;
    }
    return -1;
  }

  void Fill() {
    if (server_.Now() < arrival_) return;
    arrival_ = server_.Now() + 600 + server_.Random(900);
    const int seat = FreeSeat(false);
    if (seat < 0) return Begin();
    if (wishes_.meet && std::ranges::count_if(players_, &Player::isHuman) < 2) return;
    const auto taken =
        std::ranges::count_if(players_, [](auto& player) { return !player.card.id().empty(); });
    if (taken < wishes_.seats) players_[size_t(seat)].card = SomebodyElse();
  }

  /// Returns a bot that isn't in this tournament yet, if possible one with an icon that no other player here
  /// has.
  CCPlayer SomebodyElse() const {
    std::vector<const CCPlayer*> free, newFaces;
    for (const auto& [id, account] : server_.Everybody()) {
      const CCPlayer& who = account->player;
      const auto differs = [&](auto what) {
        return std::ranges::none_of(players_, [&](const Player& other) {
          return !other.card.id().empty() && (other.card.*what)() == (who.*what)();
        });
      };
      if (!account->isBot || !differs(&CCPlayer::id)) continue;
      free.push_back(&who);
      if (differs(&CCPlayer::icon_id)) newFaces.push_back(&who);
    }
    const auto& some = newFaces.empty() ? free : newFaces;
    return *some[size_t(server_.Random(int(some.size())))];
  }

  void Begin() {
    for (Player& player : players_) {
      const auto account = player.account.lock();
      if (!account || Room::CanPay(*account, Mode())) continue;
      CCNewMatchResponse nobody;
      nobody.set_result(Var::RESULT_OK);
      nobody.set_room_type(mode_);
      account->Send(nobody);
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
      const bool isForgotten = player.awaySince && server_.Now() > player.awaySince + kForgotten;
      if (account && IsMember(player) && (isForgotten || (IsOver() && server_.Now() > over_ + kForgotten)))
        Quit(*account);
    }
    if (!IsWatched()) return false;
    if (!hasBegun_) {
      Fill();
    } else {
      for (int i = 0; i <= kFinal; ++i) {
        Table& table = tables_[size_t(i)];
        if (table.state == Table::State::Waits && table.seats[0] >= 0 && table.seats[1] >= 0)
          Begin(table, i);
        else if (table.state == Table::State::Plays)
          table.room ? Watch(table) : Pretend(table, i);
        if (table.state == Table::State::Over && i != kFinal)
          tables_[size_t(NextOf(i))].seats[size_t(i % 2)] = table.seats[size_t(table.winner)];
      }
    }
    Push();
    return true;
  }

  void Close(Table& table, int winner) {
    table.state = Table::State::Over;
    table.winner = winner;
    table.room = nullptr;
    if (IsOver()) over_ = server_.Now();
  }

  void Begin(Table& table, int number) {
    table.state = Table::State::Plays;
    table.begin = server_.Now();
    table.next = server_.Now() + 3000 + server_.Random(4000);
    table.winner = server_.Random(2);
    if (players_[size_t(table.seats[size_t(table.winner)])].hasLeft) table.winner = 1 - table.winner;
    const auto account = [&](int seat) {
      const Player& player = players_[size_t(table.seats[size_t(seat)])];
      return player.hasLeft ? nullptr : player.account.lock();
    };
    const int seat = account(0) ? 0 : 1;
    const auto one = account(seat), other = seat == 0 ? account(1) : nullptr;
    if (!one) {
      // The players only watch this round, so the match ends after 20 to 30 seconds.
      if (!TakesItsTime(number)) table.end = server_.Now() + 20000 + server_.Random(10000);
      return;
    }
    const Player& opponent = players_[size_t(table.seats[size_t(1 - seat)])];
    const Room::Stakes stakes{.fee = number < 4 ? Mode().m_EntryFee : 0,
                              .prize = number == kFinal ? Mode().m_Reward : 0};
    if (number == kFinal && !other && (opponent.hasLeft || othersGoHome_))
      return Room::WinAlone(server_, one, opponent.card, mode_, stakes);
    table.room =
        Room::Open(server_, one, other ? Room::Guest(other) : Room::Guest(opponent.card), mode_, stakes);
    for (const auto& player : {one, other})
      if (player && !player->IsHere()) table.room->LineLost(*player);
  }

  /// Ends a match if the opponent has left, doesn't come to the table, or is disconnected for too long.
  void Watch(Table& table) {
    const auto room = table.room;  // keeps the room alive if the match ends here
    const bool isReal =
        std::ranges::count_if(players_, [this](auto& player) { return IsMember(player); }) > 1;
    for (const int seat : {0, 1}) {
      const Player& player = players_[size_t(table.seats[size_t(seat)])];
      const Player& other = players_[size_t(table.seats[size_t(1 - seat)])];
      const auto account = player.account.lock();
      if (!account || player.hasLeft) continue;
      if (other.hasLeft && room->HasBegun()) return room->End(room->SeatOf(*account), Room::kLeftTournament);
      if (!isReal) continue;
      if (!room->IsReady(*account) && !room->HasBegun() && server_.Now() > table.begin + kToTheTable)
        return room->GiveUp(*account, Room::kLeftTournament);
      if (player.awaySince && server_.Now() > std::max(player.awaySince, table.begin) + kAway)
        return room->GiveUp(*account, Room::kLostTheLine);
    }
  }

  /// Whether a match between two bots must continue, because a player hasn't finished this round and needs
  /// something to watch afterwards.
  bool TakesItsTime(int number) const {
    if (wishes_.isLong) return true;
    int inHalf = 0, playing = 0, playingInHalf = 0;
    for (int i = 0; i < kSeats; ++i) {
      const Player& player = players_[size_t(i)];
      if (!player.isHuman || player.hasLeft || !IsIn(i)) continue;
      const int table = TableOf(i);
      const bool plays =
          RoundOf(table) < RoundOf(number) ||
          (RoundOf(table) == RoundOf(number) && tables_[size_t(table)].state != Table::State::Over);
      const bool isNear = number == kFinal || HalfOf(i / 2) == HalfOf(number);
      inHalf += isNear;
      playing += plays;
      playingInHalf += plays && isNear;
    }
    return inHalf ? playingInHalf > 0 : playing > 0;
  }

  /// Whether a player waits for the winner of this table. Then the match ends later, because the player is
  /// watching it.
  bool FindsOpponent(int number) const {
    for (int i = 0; i < kSeats; ++i)
      if (players_[size_t(i)].isHuman && number != kFinal && TableOf(i) == NextOf(number)) return true;
    return false;
  }

  /// Continues a match between two bots: a ball is potted, or the turn changes.
  void Pretend(Table& table, int number) {
    const int64_t now = server_.Now();
    const bool hurries = !TakesItsTime(number);
    if (hurries && !table.end) {
      const int soonest = FindsOpponent(number) ? 14 : 7;
      table.end = now + 1000 * (soonest + server_.Random(18 - soonest));
      table.next = std::min(table.next, now + 1500);
    }
    if (now < table.next) return;
    const auto winner = size_t(table.winner), loser = 1 - winner;
    constexpr int kKept = 4;  // balls that remain until the match may end
    const int own = table.left[winner] - (hurries ? 0 : kKept);
    // In the last seconds only the winner pots.
    const bool isLate = hurries && now > table.end - 3000;
    const int others = isLate ? 0 : std::min(table.left[loser] - (hurries ? 1 : kKept), std::max(own, 1));
    const int falls = std::max(own, 0) + std::max(others, 0);
    table.next = hurries
                     ? now + std::clamp((table.end - now) / std::max(falls, 1), int64_t(500), int64_t(4000))
                     : now + 4000 + server_.Random(8000);
    if (falls == 0) {
      table.shooter = 1 - table.shooter;
      return;
    }
    const size_t pots = server_.Random(falls) < own ? winner : loser;
    table.shooter = int(pots);
    if (table.camp[0] == 0) {
      const int solids = server_.Random(2);
      table.camp = {2 + solids, 3 - solids};
    }
    if (--table.left[pots] == 0) Close(table, int(pots));
  }

  // ---- what the players see

  /// Copies the state of a player's match from its room to the table.
  void Look(Table& table) const {
    const auto sitsHere = [&](int seat) {
      const auto account = players_[size_t(table.seats[size_t(seat)])].account.lock();
      return account && Room::Of(*account) == table.room ? account : nullptr;
    };
    const int seat = sitsHere(0) ? 0 : 1;
    const auto account = sitsHere(seat);
    if (!account) return;
    const CCSyncData match = table.room->For(*account);
    table.shooter = match.turn() == 1 ? seat : 1 - seat;
    if (match.camp() < 2) return;
    std::array<int, 2> left{1, 1};  // solids and stripes, each with the black ball
    for (const CCBall& ball : match.ball_pos())
      if (ball.is_available() && ball.ball_id() != 0 && ball.ball_id() != 8) ++left[ball.ball_id() > 8];
    const size_t own = match.camp() == 3;
    table.camp[size_t(seat)] = match.camp();
    table.camp[size_t(1 - seat)] = 5 - match.camp();
    table.left[size_t(seat)] = left[own];
    table.left[size_t(1 - seat)] = left[1 - own];
  }

  CCTourRoomStateResponse Seats() {
    CCTourRoomStateResponse all;
    all.mutable_status()->set_status(Var::STATUS_OK);
    const auto add = [&](int player, int at, int seat, int state) -> CCTourPlayerState& {
      const Player& who = players_[size_t(player)];
      CCTourPlayerState& entry = *all.add_tour_player_states();
      entry.set_user_id(who.card.id());
      entry.set_user_name(who.card.name());
      entry.set_user_icon(who.card.icon_id());
      entry.set_is_ai(!who.isHuman);
      entry.set_roomnum(at);
      entry.set_in_room_no(seat);
      entry.set_in_room_state(state);
      entry.set_left_ball_count(kSeats);
      return entry;
    };
    if (!hasBegun_) {
      for (int i = 0; i < kSeats; ++i)
        if (!players_[size_t(i)].card.id().empty()) add(i, i / 2, i % 2, kWaiting);
      return all;
    }
    for (int i = 0; i <= kFinal; ++i) {
      Table& table = tables_[size_t(i)];
      if (table.room) Look(table);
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
        entry.set_play_id(table.shooter == int(seat) ? 0 : 1);
        entry.set_camp(table.camp[seat]);
        entry.set_left_ball_count(table.left[seat]);
      }
    }
    return all;
  }

  /// Sends the state of all tables to the players when it has changed, and at least every 15 seconds.
  void Push() {
    const auto all = Seats();
    auto now = all.SerializeAsString();
    if (now == told_ && server_.Now() < toldAt_ + kSilence) return;
    told_ = std::move(now);
    toldAt_ = server_.Now();
    for (const Player& player : players_)
      if (IsMember(player)) player.account.lock()->Send(all);
  }

  enum SeatState { kLeft = -1, kPlaying = 0, kWon = 1, kLost = 2, kWaiting = 3 };

  TestServer& server_;
  const Wishes& wishes_;
  int mode_;
  std::array<Player, kSeats> players_;
  std::array<Table, kFinal + 1> tables_;
  bool hasBegun_ = false;
  bool othersGoHome_ = false;
  int64_t arrival_ = 0;  // when the next bot joins
  int64_t over_ = 0;
  std::string told_;
  int64_t toldAt_ = 0;
};

/// Returns a tournament that still has free seats, or a new one.
std::shared_ptr<Tour> Find(TestServer& server, const Wishes& wishes, int mode) {
  for (const auto& [id, account] : server.Everybody())
    if (const auto tour = Tour::Of(*account); tour && tour->IsFilling(mode)) return tour;
  const auto tour = std::make_shared<Tour>(server, wishes, mode);
  tour->Run();
  return tour;
}

}  // namespace

void Tournament(TestServer& server) {
  const auto wishes = std::make_shared<Wishes>();

  server.on<SearchStarted>([&server, wishes](SearchStarted& search) {
    if (search.mode < Var::TYPE_8BALL_TOUR_START_ID) return;
    if (const auto tour = Tour::Of(search.account)) {
      if (tour->Keeps(search.account, search.mode)) return;
      tour->Quit(search.account);
    }
    Find(server, *wishes, search.mode)->SitDown(search.account.shared_from_this());
  });
  const auto hear = [&server]<class Event>(auto what) {
    server.on<Event>([what](Event& event) {
      if (const auto tour = Tour::Of(event.account)) what(*tour, event);
    });
  };
  hear.operator()<PlayerQuit>([](Tour& tour, PlayerQuit& quits) { tour.Quit(quits.account); });
  hear.operator()<Disconnected>([](Tour& tour, Disconnected& gone) { tour.LineLost(gone.account); });
  hear.operator()<LoggedIn>([](Tour& tour, LoggedIn& login) {
    tour.LineFound(login.account, *login.answer.mutable_other()->mutable_cur_play_game_state());
  });
  hear.operator()<MatchOver>([](Tour& tour, MatchOver& over) {
    if (over.mode >= Var::TYPE_8BALL_TOUR_START_ID) tour.MatchIsOver(over);
  });
  hear.operator()<MatchBroken>([](Tour& tour, MatchBroken& broken) { tour.MatchIsBroken(broken); });

  const auto obeys = [&](const std::string& what, const std::string& text, auto act) {
    server.AddCommand("tour " + what, text, [wishes, act](const Order& order) {
      *wishes = {};
      act(order);
    });
  };
  obeys("seats N", "so many of a tournament's seats fill, until the next line about tournaments",
        [wishes](const Order& order) { wishes->seats = int(order.Number(0)); });
  obeys("meet N", "two players come before all others, and meet in that round, until the next such line",
        [wishes](const Order& order) { wishes->meet = int(order.Number(0)); });
  obeys("long", "the tables where no player sits play on, until the next line about tournaments",
        [wishes](const Order&) { wishes->isLong = true; });
  obeys("untold", "the same, and a login between two tables says nothing of it",
        [wishes](const Order&) { wishes->isLong = wishes->isUntold = true; });
  obeys("others", "the tables where no player sits end now", [](const Order& order) {
    if (const auto tour = Tour::Of(order.Player())) tour->EndOthers();
  });
  const auto end = [](const Order& order, bool wins) {
    Account& account = order.Player();
    const auto tour = Tour::Of(account);
    if (!tour) throw Order::Error("there is no tournament");
    if (!Room::IsPlaying(account)) return tour->LeaveFinal(account);
    const auto room = Room::Of(account);
    const int seat = room->SeatOf(account);
    room->End(wins ? seat : 1 - seat, Room::kPlayedOut);
  };
  obeys("win", "the player's match ends at once, won; before the final the other one goes home",
        [end](const Order& order) { end(order, true); });
  obeys("lose", "the match is lost", [end](const Order& order) { end(order, false); });
}
