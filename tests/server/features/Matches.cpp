#include <strings.h>

#include <set>

#include "core/values/Var.h"
#include "data/tables/play/VsModeData.h"
#include "server/core/Room.h"

// Finds opponents, and passes the players' messages on to their table: see core/Room.h.

namespace {

constexpr double kComputerDelay = 8;        // s until a computer joins, if no other opponent is found
constexpr int64_t kConfirmTimeout = 15000;  // ms; see `ConfirmSearch`

CCPlayer MakeComputer(TestServer& server, const Account& player) {
  constexpr const char* kNames[] = {"Maren", "Old Tobias",   "Quick Nell", "Ferryman",
                                    "Ida",   "Captain Rook", "Jon",        "Wilma"};
  const int nameIndex = server.Random(int(std::size(kNames)));
  CCPlayer computer;
  computer.set_id("computer" + std::to_string(server.Random(1 << 30)));
  computer.set_name(kNames[nameIndex]);
  computer.set_lv(player.player.lv());
  computer.set_coin(player.player.coin());
  computer.set_region(-1);
  computer.set_icon_id(nameIndex);
  computer.mutable_asset_data()->set_cue_id(0);
  computer.mutable_statis_data()->set_win_8(1 + server.Random(200));
  return computer;
}

/// The players who search for an opponent, by mode.
class Search {
 public:
  explicit Search(TestServer& server) : server_(server) {}

  /// Whom the players find, chosen by a command. "none": the search ends at once without an opponent;
  /// "nobody": the player waits until another player searches; "ai": a computer; a name: this bot; empty:
  /// anybody.
  std::string opponent;

  void Start(Account& account, int modeId) {
    const auto* mode = VsModeData::GetVsModeDataById(modeId);
    Remove(account);
    if (!mode || !Room::CanPay(account, *mode) || opponent == "none") return SendNoOpponent(account, modeId);
    const auto self = account.shared_from_this();
    // Tournament.cpp handles this event: the player enters a tournament.
    if (modeId >= Var::TYPE_8BALL_TOUR_START_ID) return server_.Raise(SearchStarted{account, modeId});
    server_.Raise(PlayerQuit{account});  // leaves a tournament, even if it hasn't begun
    if (account.isBot && !MayJoin(account)) return;
    if (const auto other = waiting_[modeId].lock();
        other && other->IsOnline() && Room::CanPay(*other, *mode)) {
      Remove(*other);
      Room::Open(server_, other, self, modeId);
      return;
    }
    waiting_[modeId] = self;
    ++searchCount_[modeId];
    if (opponent == "ai") return ScheduleComputer(0, self, modeId);
    if (opponent != "nobody") server_.Raise(SearchStarted{account, modeId, opponent});
    if (!account.isBot) ScheduleComputer(kComputerDelay, self, modeId);
  }

  void Remove(const Account& account) {
    std::erase_if(waiting_, [&](const auto& entry) { return entry.second.lock().get() == &account; });
  }

  void Confirm(const Account& account) { confirmed_.insert(account.Id()); }

 private:
  /// Whether this bot may join. When a command has chosen an opponent for the player, other bots must not.
  bool MayJoin(const Account& bot) const {
    return opponent.empty() || opponent == bot.Id() ||
           strcasecmp(opponent.c_str(), bot.player.name().c_str()) == 0;
  }

  void ScheduleComputer(double seconds, const std::shared_ptr<Account>& self, int mode) {
    server_.clock.AfterPause(seconds, [this, self, mode, search = searchCount_[mode]] {
      if (waiting_[mode].lock() != self || searchCount_[mode] != search) return;
      if (opponent == "nobody") return ConfirmSearch(self, mode);
      Remove(*self);
      Room::Open(server_, self, MakeComputer(server_, *self), mode);
    });
  }

  /// Asks the game whether the player still waits. Without an answer, the search ends.
  void ConfirmSearch(const std::shared_ptr<Account>& self, int mode) {
    CCMatchConfirmResponse request;
    request.set_result(Var::RESULT_OK);
    request.set_contest_type(mode);
    self->Send(request);
    confirmed_.erase(self->Id());
    server_.clock.At(server_.Now() + kConfirmTimeout, [this, self, mode, search = searchCount_[mode]] {
      if (waiting_[mode].lock() != self || searchCount_[mode] != search) return;
      // While the command "opponent nobody" is active, `ScheduleComputer` asks the game again.
      confirmed_.contains(self->Id()) ? ScheduleComputer(0, self, mode) : Remove(*self);
    });
  }

  static void SendNoOpponent(const Account& account, int mode) {
    CCNewMatchResponse answer;
    answer.set_result(Var::RESULT_OK);
    answer.set_room_type(mode);
    account.Send(answer);
  }

  TestServer& server_;
  std::map<int, std::weak_ptr<Account>> waiting_;
  std::map<int, int> searchCount_;   // by mode; a timer checks that its search is still running
  std::set<std::string> confirmed_;  // players whose games have answered `ConfirmSearch`
};

/// Returns the table of the command's player. Throws if there is none.
std::shared_ptr<Room> RoomOf(const Command& command) {
  const auto room = Room::Of(command.Player());
  if (!room) throw Command::Error("the player has no match");
  return room;
}

/// Registers the handler of a message for the player's table. Without a table, it is ignored.
template <class M, class F>
void HandleAtTable(TestServer& server, F handle) {
  server.Handle<M>([handle](Account& account, const M& message) {
    if (const auto room = Room::Of(account)) handle(*room, account, message);
  });
}

}  // namespace

void Matches(TestServer& server) {
  server.Answer<CCRoomMgrStateRequest, CCRoomMgrStateResponse>([&server](auto&, auto&, auto& answer) {
    std::map<int, int> playing;
    for (const auto& [id, account] : server.Accounts())
      if (Room::IsPlaying(*account)) ++playing[Room::Of(*account)->Mode()];
    for (const auto& mode : VsModeData::Datas()) {
      auto& state = *answer.add_room_mgr_states();
      state.set_id(mode.m_Id);
      state.set_player_num(playing[mode.m_Id]);
    }
  });

  // ---- finding an opponent
  const auto search = std::make_shared<Search>(server);
  server.Handle<CCMatchRequest>(
      [search](auto& account, auto& request) { search->Start(account, request.contest_type()); });
  server.Handle<CCMatchQuitRequest>([&server, search](auto& account, auto&) {
    search->Remove(account);
    server.Raise(SearchStopped{account});
    server.Raise(PlayerQuit{account});
  });
  server.on<MatchBegun>([search](MatchBegun& match) { search->Remove(match.account); });
  server.Handle<CCMatchConfirmRequest>([search](auto& account, auto&) { search->Confirm(account); });

  server.AddCommand("opponent NAME", "from now on, players who search for an opponent find this bot",
                    [search](const Command& command) { search->opponent = command.words[0]; });
  server.AddCommand("opponent ai", "they find a computer, whose shots their game simulates",
                    [search](const Command&) { search->opponent = "ai"; });
  server.AddCommand("opponent nobody", "they wait until another player searches",
                    [search](const Command&) { search->opponent = "nobody"; });
  server.AddCommand("opponent none", "they find no opponent, and their games are notified at once",
                    [search](const Command&) { search->opponent = "none"; });
  server.AddCommand("opponent anybody", "they find any free opponent again",
                    [search](const Command&) { search->opponent = ""; });
  server.AddCommand("match win", "ends the player's match: the player wins", [](const Command& command) {
    const auto room = RoomOf(command);
    room->End(room->SeatOf(command.Player()), Room::kPlayedOut);
  });
  server.AddCommand("match again", "requests a rematch for the player", [](const Command& command) {
    const auto room = RoomOf(command);
    room->RequestRematch(command.Player());
  });
  server.AddCommand("match off", "cancels the match, and returns the entry fees", [](const Command& command) {
    const auto room = RoomOf(command);
    room->Cancel("Match ended", "The house had to end this match. Your entry fee is back in your purse.");
  });
  server.AddCommand("match lose", "ends the player's match: the player loses", [](const Command& command) {
    const auto room = RoomOf(command);
    room->End(1 - room->SeatOf(command.Player()), Room::kPlayedOut);
  });

  // ---- the rounds
  HandleAtTable<CCRoundPrepareRequest>(
      server, [](Room& room, Account& account, auto&) { room.HandlePrepared(account); });
  const auto handleShot = [](auto& account, auto& request, auto& answer) {
    const auto room = Room::Of(account);
    if (room) room->HandleShot(account, request, answer);
    return room != nullptr;
  };
  server.Answer<CCNewShootRequest, CCNewShootResponse>(handleShot);
  HandleAtTable<CCRoundResultRequest>(
      server, [](Room& room, Account& account, auto& request) { room.HandleResult(account, request.rrs()); });

  // ---- what the opponent sees
  HandleAtTable<CCPVPRequest>(
      server, [](Room& room, Account& account, auto& request) { room.HandleMovement(account, request); });
  HandleAtTable<CCChatRequest>(server, [](Room& room, Account& account, auto& request) {
    CCChatResponse phrase;
    phrase.set_id(request.id());
    phrase.set_pack_id(request.pack_id());
    if (const auto opponent = room.Opponent(account)) opponent->Send(phrase);
  });

  // ---- leaving and returning
  HandleAtTable<CCLeaveRoomRequest>(server, [&server](Room& room, Account& account, auto&) {
    room.GiveUp(account, Room::kGaveUp);
    server.Raise(PlayerQuit{account});
  });
  HandleAtTable<CCQuitRoomRequest>(server, [&server](Room& room, Account& account, auto&) {
    room.GiveUp(account, Room::kQuit);
    room.LeaveTable(account);
    server.Raise(PlayerQuit{account});
  });
  server.on<Disconnected>([search](Disconnected& event) {
    search->Remove(event.account);
    const auto room = Room::Of(event.account);
    if (!room) return;
    room->HandleDisconnect(event.account);
    room->LeaveTable(event.account);  // leaves the table only if the match is over
  });
  server.on<LoggedIn>([](LoggedIn& login) {
    auto& match = *login.answer.mutable_other()->mutable_cur_play_game_state();
    const auto room = Room::Of(login.account);
    constexpr int kMatchContinues = 0, kNoMatch = 1;
    match.set_state(room && !room->IsOver() ? kMatchContinues : kNoMatch);
    if (!room) return;
    room->HandleReconnect(login.account);
    match.set_room_type(room->Mode());
    *match.mutable_pvp_state()->mutable_oppo() = room->OpponentRecord(login.account);
    *match.mutable_pvp_state()->mutable_syncdata() = room->StateFor(login.account);
    room->LeaveTable(login.account);  // leaves the table if the match is over
  });

  // ---- rematches
  server.Handle<CCReMatchRequest>([](Account& account, auto&) {
    if (const auto room = Room::Of(account)) return room->RequestRematch(account);
    // The player lost the connection after the match, and so has left the table.
    CCXResponse refusal;
    refusal.mutable_status()->set_status(Var::STATUS_OK);
    account.Send(Room::kRematchRefused, refusal);
  });
  HandleAtTable<CCAcceptRequest>(server, [](Room& room, Account& account, auto& request) {
    request.is_accept() ? room.RequestRematch(account) : room.LeaveTable(account);
  });
}
