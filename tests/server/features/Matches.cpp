#include <strings.h>

#include <set>

#include "core/values/Var.h"
#include "data/tables/play/VsModeData.h"
#include "server/house/Room.h"

// Finds opponents, and passes the players' messages on to their table: see house/Room.h.

namespace {

constexpr double kAlone = 8;            // s until a computer joins, if no other opponent is found
constexpr int64_t kStillThere = 15000;  // ms in which a game must confirm that the player still waits

CCPlayer Computer(TestServer& server, const Account& likeWhom) {
  constexpr const char* kNames[] = {"Maren", "Old Tobias",   "Quick Nell", "Ferryman",
                                    "Ida",   "Captain Rook", "Jon",        "Wilma"};
  const int who = server.Random(int(std::size(kNames)));
  CCPlayer computer;
  computer.set_id("computer" + std::to_string(server.Random(1 << 30)));
  computer.set_name(kNames[who]);
  computer.set_lv(likeWhom.player.lv());
  computer.set_coin(likeWhom.player.coin());
  computer.set_region(-1);
  computer.set_icon_id(who);
  computer.mutable_asset_data()->set_cue_id(0);
  computer.mutable_statis_data()->set_win_8(1 + server.Random(200));
  return computer;
}

/// The players who search for an opponent, by mode.
class Search {
 public:
  explicit Search(TestServer& server) : server_(server) {}

  void Begin(Account& account, int modeId) {
    const auto* mode = VsModeData::GetVsModeDataById(modeId);
    Forget(account);
    if (!mode || !Room::CanPay(account, *mode) || opponent == "none") return TellNobody(account, modeId);
    const auto self = account.shared_from_this();
    if (modeId >= Var::TYPE_8BALL_TOUR_START_ID) return server_.Raise(SearchStarted{account, modeId});
    server_.Raise(PlayerQuit{account});  // cancels an earlier search, and leaves a tournament
    if (account.isBot && !IsWished(account)) return;
    if (const auto other = waiting_[modeId].lock(); other && other->IsHere() && Room::CanPay(*other, *mode)) {
      Forget(*other);
      return Room::Open(server_, other, self, modeId), void();
    }
    waiting_[modeId] = self;
    ++searches_[modeId];
    if (opponent == "ai") return Later(0, self, modeId);
    if (opponent != "nobody") server_.Raise(SearchStarted{account, modeId, opponent});
    if (!account.isBot) Later(kAlone, self, modeId);
  }

  void Forget(const Account& account) {
    std::erase_if(waiting_, [&](const auto& entry) { return entry.second.lock().get() == &account; });
  }

  void Confirm(const Account& account) { stillThere_.insert(account.Id()); }

  std::string opponent;  ///< chosen by a command: a name, "ai", "nobody" or "none"

 private:
  /// Whether this bot may join. When a command has chosen an opponent for the player, other bots must not.
  bool IsWished(const Account& person) const {
    return opponent.empty() || opponent == person.Id() ||
           strcasecmp(opponent.c_str(), person.player.name().c_str()) == 0;
  }

  void Later(double seconds, const std::shared_ptr<Account>& self, int mode) {
    server_.clock.After(seconds, [this, self, mode, search = searches_[mode]] {
      if (waiting_[mode].lock() != self || searches_[mode] != search) return;
      if (opponent == "nobody") return AskAgain(self, mode);
      Forget(*self);
      Room::Open(server_, self, Computer(server_, *self), mode);
    });
  }

  /// Asks the game whether the player still waits. Without an answer, the search ends.
  void AskAgain(const std::shared_ptr<Account>& self, int mode) {
    CCMatchConfirmResponse question;
    question.set_result(Var::RESULT_OK);
    question.set_contest_type(mode);
    self->Send(question);
    stillThere_.erase(self->Id());
    server_.clock.At(server_.Now() + kStillThere, [this, self, mode, search = searches_[mode]] {
      if (waiting_[mode].lock() != self || searches_[mode] != search) return;
      stillThere_.contains(self->Id()) ? Later(0, self, mode) : Forget(*self);
    });
  }

  static void TellNobody(const Account& account, int mode) {
    CCNewMatchResponse nobody;
    nobody.set_result(Var::RESULT_OK);
    nobody.set_room_type(mode);
    account.Send(nobody);
  }

  TestServer& server_;
  std::map<int, std::weak_ptr<Account>> waiting_;
  std::map<int, int> searches_;  // number of searches; a new search restarts the waiting time
  std::set<std::string> stillThere_;
};

/// Handles a message for the player's table. Without a table, it is ignored.
template <class M, class F>
void TakeAtTable(TestServer& server, int code, F take) {
  server.Take<M>(code, [take](Account& account, const M& message) {
    if (const auto room = Room::Of(account)) take(*room, account, message);
  });
}

}  // namespace

void Matches(TestServer& server) {
  server.Answer<CCRoomMgrStateRequest, CCRoomMgrStateResponse>(
      47, 347, [&server](auto&, auto&, auto& answer) {
        std::map<int, int> playing;
        for (const auto& [id, account] : server.Everybody())
          if (Room::IsPlaying(*account)) ++playing[Room::Of(*account)->Mode()];
        for (const auto& mode : VsModeData::Datas()) {
          auto& state = *answer.add_room_mgr_states();
          state.set_id(mode.m_Id);
          state.set_player_num(playing[mode.m_Id]);
        }
      });

  // ---- finding an opponent
  const auto search = std::make_shared<Search>(server);
  server.Take<CCMatchRequest>(
      2, [search](auto& account, auto& request) { search->Begin(account, request.contest_type()); });
  server.Take<CCMatchQuitRequest>(11, [&server, search](auto& account, auto&) {
    search->Forget(account);
    server.Raise(StopsSearch{account});
    server.Raise(PlayerQuit{account});
  });
  server.on<MatchBegun>([search](MatchBegun& match) { search->Forget(match.account); });
  server.Take<CCMatchConfirmRequest>(91, [search](auto& account, auto&) { search->Confirm(account); });

  server.AddCommand("opponent NAME", "who sits down with whoever searches",
                    [search](const Order& order) { search->opponent = order.words[0]; });
  server.AddCommand("opponent ai", "a computer, whose shots the game itself plays",
                    [search](const Order&) { search->opponent = "ai"; });
  server.AddCommand("opponent nobody", "searches find nobody",
                    [search](const Order&) { search->opponent = "nobody"; });
  server.AddCommand("opponent none", "the same, and they are told so at once",
                    [search](const Order&) { search->opponent = "none"; });
  server.AddCommand("opponent anybody", "as always", [search](const Order&) { search->opponent = ""; });
  server.AddCommand("match win", "the player's match ends at once, won", [](const Order& order) {
    const auto room = Room::Of(order.Player());
    if (!room) throw Order::Error("there is no match");
    room->End(room->SeatOf(order.Player()), Room::kPlayedOut);
  });
  server.AddCommand("match again", "the player wants another one, without a press", [](const Order& order) {
    const auto room = Room::Of(order.Player());
    if (!room) throw Order::Error("there is no match");
    room->WishAgain(order.Player());
  });
  server.AddCommand("match off", "the house breaks it off and gives the fees back", [](const Order& order) {
    const auto room = Room::Of(order.Player());
    if (!room) throw Order::Error("there is no match");
    room->BreakOff("Match ended", "The house had to end this match. Your entry fee is back in your purse.");
  });
  server.AddCommand("match lose", "the same, lost", [](const Order& order) {
    const auto room = Room::Of(order.Player());
    if (!room) throw Order::Error("there is no match");
    room->End(1 - room->SeatOf(order.Player()), Room::kPlayedOut);
  });

  // ---- the rounds
  TakeAtTable<CCRoundPrepareRequest>(server, 86, [](Room& room, Account& own, auto&) { room.Prepare(own); });
  server.Answer<CCNewShootRequest, CCNewShootResponse>(84, 384, [](auto& own, auto& request, auto& answer) {
    const auto room = Room::Of(own);
    if (room) room->Strike(own, request, answer);
    return room != nullptr;
  });
  TakeAtTable<CCRoundResultRequest>(
      server, 87, [](Room& room, Account& own, auto& request) { room.Report(own, request.rrs()); });

  // ---- what the opponent sees
  TakeAtTable<CCPVPRequest>(server, 3,
                            [](Room& room, Account& own, auto& request) { room.Move(own, request); });
  TakeAtTable<CCChatRequest>(server, 18, [](Room& room, Account& own, auto& request) {
    CCChatResponse heard;
    heard.set_id(request.id());
    heard.set_pack_id(request.pack_id());
    if (const auto opponent = room.Opponent(own)) opponent->Send(heard);
  });

  // ---- leaving, and coming back
  TakeAtTable<CCLeaveRoomRequest>(server, 4, [&server](Room& room, Account& own, auto&) {
    room.GiveUp(own, Room::kGaveUp);
    server.Raise(PlayerQuit{own});
  });
  TakeAtTable<CCQuitRoomRequest>(server, 54, [&server](Room& room, Account& own, auto&) {
    room.GiveUp(own, Room::kQuit);
    room.Part(own);
    server.Raise(PlayerQuit{own});
  });
  server.on<Disconnected>([search](Disconnected& gone) {
    search->Forget(gone.account);
    const auto room = Room::Of(gone.account);
    if (!room) return;
    room->LineLost(gone.account);
    room->Part(gone.account);
  });
  server.on<LoggedIn>([](LoggedIn& login) {
    auto& match = *login.answer.mutable_other()->mutable_cur_play_game_state();
    const auto room = Room::Of(login.account);
    match.set_state(room && !room->IsOver() ? 0 : 1);
    if (!room) return;
    room->LineFound(login.account);
    match.set_room_type(room->Mode());
    *match.mutable_pvp_state()->mutable_oppo() = room->OpponentCard(login.account);
    *match.mutable_pvp_state()->mutable_syncdata() = room->For(login.account);
    room->Part(login.account);  // leaves the table if the match is over
  });

  // ---- rematches
  server.Take<CCReMatchRequest>(7, [](Account& own, auto&) {
    if (const auto room = Room::Of(own)) return room->WishAgain(own);
    CCXResponse refusal;  // the player lost the connection after the match, and with it the table
    refusal.mutable_status()->set_status(Var::STATUS_OK);
    own.Send(108, refusal);
  });
  TakeAtTable<CCAcceptRequest>(server, 8, [](Room& room, Account& own, auto& request) {
    request.is_accept() ? room.WishAgain(own) : room.Part(own);
  });
}
