#pragma once
#include <fmt/format.h>

#include <chrono>
#include <deque>
#include <functional>
#include <map>
#include <optional>
#include <random>
#include <typeindex>

#include "proto/CodeOf.h"
#include "proto/Codec.h"
#include "proto/Messages.h"
#include "server/house/Account.h"
#include "server/house/Clock.h"
#include "server/house/Events.h"
#include "server/house/Gift.h"
#include "server/house/Orders.h"
#include "server/house/Season.h"
#include "server/house/Store.h"
#include "server/line/ServerTime.h"

class ServerSocket;

/// The house where everybody meets: it knows who is here, keeps their accounts, hands each message to the
/// feature that answers it, and tells the others what happened. The features stand in features/, one file
/// each; README.md shows how to write one. One thread.
class TestServer {
 public:
  struct Setup {
    std::string folder;            ///< where the accounts are kept; none: in memory only
    std::optional<uint32_t> seed;  ///< fixes chance
    bool hasPeople = false;        ///< who come and go, play each other, and sit down with whoever searches
  };

  /// Opens with all features.
  explicit TestServer(const Setup& setup);
  TestServer() : TestServer(Setup()) {}
  /// Games may come in by this line.
  void Open(ServerSocket& line);

  // ---- what players ask. Each code has one answer; a second one throws.

  /// `answer(account, request, reply)` fills the reply, which is then sent. Unless told otherwise it says
  /// that all went well; where it has room for the player's record, that is added. When the function returns
  /// false, nothing is sent.
  template <class Request, class Reply, class F>
  void Answer(F answer) {
    Answer<Request, Reply>(CodeOf<Request>, CodeOf<Reply>, std::move(answer));
  }
  /// With its codes, for the few messages that have several.
  template <class Request, class Reply, class F>
  void Answer(int code, int replyCode, F answer);
  /// A message without an answer of its own: `take(account, message)`.
  template <class Message, class F>
  void Take(F take) {
    Take<Message>(CodeOf<Message>, std::move(take));
  }
  template <class Message, class F>
  void Take(int code, F take);
  /// From anybody, logged in or not: `take(client, message)`.
  template <class Message, class F>
  void TakeFromAnybody(F take) {
    TakeFromAnybody<Message>(CodeOf<Message>, std::move(take));
  }
  template <class Message, class F>
  void TakeFromAnybody(int code, F take);

  /// What one kind of thing contains when somebody buys it (12): `sell(account, request, reply)` takes the
  /// price, gives it, notes in the reply what to show, and returns the result.
  using Sale = std::function<int(Account&, const CCBuyItemRequest&, CCBuyItemResponse&)>;
  void AddSale(int itemType, Sale sell) { AddOnce(sales_, itemType, std::move(sell), "sell"); }
  int Sell(Account& account, const CCBuyItemRequest& request, CCBuyItemResponse& reply);
  /// The same for rewards that lie ready (40), by REWARD_TYPE_....
  using Payout = std::function<int(Account&, const CCGetRewardReqest&, CCGetRewardResponse&)>;
  void AddPayout(int rewardType, Payout pay) { AddOnce(payouts_, rewardType, std::move(pay), "pay"); }
  int Pay(Account& account, const CCGetRewardReqest& request, CCGetRewardResponse& reply);

  /// Before all answers; true when it has dealt with the message, which then goes no further.
  std::function<bool(Client&, int code, const std::string& body)> before = [](auto&, int, auto&) {
    return false;
  };

  /// Every message between a game and the house: '>' for one that comes, '<' for one that goes, as in the
  /// schema. Null when no feature takes it.
  std::function<void(char way, int code, const google::protobuf::Message*)> onMessage = [](char, int, auto*) {
  };

  // ---- what is asked over https

  struct Visit {
    std::string method, path, body;
  };
  struct Page {
    std::string body;
    int status = 200;
    bool hangs = false;  ///< takes the request and says nothing
  };
  /// Answers that path and all below it.
  void Web(const std::string& path, std::function<Page(const Visit&)> answer) {
    AddOnce(pages_, path, std::move(answer), "show");
  }
  Page Show(const Visit& visit) const;
  std::string webAddress;  ///< "https://localhost:1234"; empty while nothing is served

  // ---- what happens, see Events.h

  template <class Event, class F>
  void on(F hear) {
    listeners_[typeid(Event)].push_back([hear](void* event) mutable { hear(*static_cast<Event*>(event)); });
  }
  template <class Event>
  void Raise(Event&& event) {
    for (const auto& hear : listeners_[typeid(Event)]) hear(&event);
  }

  // ---- what people and scripts order, see Orders.h

  /// `obey(order)` may return a text to tell.
  template <class F>
  void AddCommand(const std::string& pattern, const std::string& what, F obey) {
    orders_.Add(pattern, what, [obey](const Order& order) -> std::string {
      if constexpr (std::is_void_v<decltype(obey(order))>)
        return obey(order), "";
      else
        return obey(order);
    });
  }
  /// `player`: the id of whom it concerns; else it is who came last. Throws `Order::Error`.
  std::string Execute(const std::string& line, const std::string& player = "");

  // ---- who is here

  std::shared_ptr<Account> Find(const std::string& id) const;  ///< null: nobody
  const People& Everybody() const { return accounts_; }
  /// Somebody new, under the next free id unless one is given, and with a token of their own.
  std::shared_ptr<Account> Welcome(std::string id = "");
  void Forget(const std::string& id);

  // ---- time and chance

  int64_t Now() const { return clock.Now(); }
  /// Jumps ahead. Games learn the time when they log in, so every line ends and they come back.
  void Later(int64_t ms);
  /// When a festival runs: by the date, unless an order has moved it.
  Season SeasonOf(int activity) const;
  void Celebrate(int activity, const Season& season) { store_.notes.seasons[activity] = season; }
  /// How long an activity runs (5 the winter festival, 3 midsummer, 10000 the event centre); 0: it doesn't.
  int64_t RunsUntil(int activity) const {
    const Season season = SeasonOf(activity);
    return season.Runs(Now()) ? season.end : 0;
  }
  int Random(int below) { return below > 1 ? int(chance() % uint32_t(below)) : 0; }

  ServerClock clock;
  std::mt19937 chance;

  /// When an answer with that code leaves over a line.
  std::function<ServerTime::time_point(int code)> due = [](int) { return ServerTime::now(); };
  ServerSocket& Line();  ///< throws when there is none
  bool HasLine() const { return line_; }

  // ---- the ways in

  /// Whatever a player says, over a line or from within the house. A message that comes while another one is
  /// being answered waits its turn.
  void Receive(Client& client, int code, const std::string& body);
  void Enter(Client& client, const std::shared_ptr<Account>& account);  ///< after a login that holds
  void Leave(Client& client);                                           ///< the client has gone
  void Run();                                                           ///< what is due by the clock

 private:
  template <class Map, class F>
  static void AddOnce(Map& map, const typename Map::key_type& key, F value, const char* what) {
    if (!map.emplace(key, std::move(value)).second)
      throw std::logic_error(fmt::format("two features {} {}", what, key));
  }
  template <class F>
  void Guarded(const char* what, F call);
  void AwaitMidnight();
  void Settle();

  Store store_;
  People accounts_;
  std::map<int, std::function<void(Client&, const std::string& body)>> answers_;
  std::map<int, Sale> sales_;
  std::map<int, Payout> payouts_;
  std::map<std::string, std::function<Page(const Visit&)>, std::less<>> pages_;
  std::map<std::type_index, std::vector<std::function<void(void*)>>> listeners_;
  struct Message {
    std::shared_ptr<Client> from;
    int code;
    std::string body;
  };
  std::deque<Message> said_;
  bool busy_ = false;  ///< answering the first of them
  ServerSocket* line_ = nullptr;
  Orders orders_;
  std::weak_ptr<Account> lastPlayer_;  ///< who came in by a line
};

/// Calls every function of features/; written by the build.
void AddFeatures(TestServer& server);

template <class Message, class F>
void TestServer::TakeFromAnybody(int code, F take) {
  const auto read = [this, code, take](Client& client, const std::string& body) {
    const auto message = Decode<Message>(body);
    if (!message) return;
    if (!client.account || !client.account->isBot) onMessage('>', code, message.get());
    take(client, *message);
  };
  AddOnce(answers_, code, read, "answer");
}

template <class Message, class F>
void TestServer::Take(int code, F take) {
  TakeFromAnybody<Message>(code, [take](Client& client, const Message& message) {
    if (const auto account = client.account) take(*account, message);
  });
}

template <class Request, class Reply, class F>
void TestServer::Answer(int code, int replyCode, F answer) {
  Take<Request>(code, [=](Account& account, const Request& request) {
    Reply reply;
    if constexpr (requires { reply.set_result(0); }) reply.set_result(0);
    if constexpr (requires { reply.mutable_status()->set_status(1); }) reply.mutable_status()->set_status(1);
    if constexpr (std::is_same_v<decltype(answer(account, request, reply)), bool>) {
      if (!answer(account, request, reply)) return;
    } else {
      answer(account, request, reply);
    }
    if constexpr (requires { reply.mutable_player()->coin(); })
      if (!reply.has_player()) *reply.mutable_player() = account.player;
    account.Send(replyCode, reply);
  });
}
