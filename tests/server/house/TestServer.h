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

/// The game server for development and tests. It keeps the accounts, passes each message to the feature that
/// answers it, and notifies the other features with events. The features are in features/, one file each;
/// README.md shows how to write a feature. One thread.
class TestServer {
 public:
  struct Setup {
    std::string folder;            ///< folder of the accounts; empty: in memory only
    std::optional<uint32_t> seed;  ///< fixes all random numbers
    bool hasPeople = false;        ///< bots log in and play by themselves
  };

  /// Starts with all features.
  explicit TestServer(const Setup& setup);
  TestServer() : TestServer(Setup()) {}
  /// Accepts games that connect to this socket.
  void Open(ServerSocket& line);

  // ---- requests from players. Each message code has one handler; a second handler throws.

  /// `answer(account, request, reply)` fills the reply, which is then sent. The reply starts with the result
  /// "OK". If it has a field for the player's record and `answer` doesn't fill that, the record is added. If
  /// `answer` returns false, nothing is sent.
  template <class Request, class Reply, class F>
  void Answer(F answer) {
    Answer<Request, Reply>(CodeOf<Request>, CodeOf<Reply>, std::move(answer));
  }
  /// With explicit codes, for the few messages that have several.
  template <class Request, class Reply, class F>
  void Answer(int code, int replyCode, F answer);
  /// Handles a message that has no answer: `take(account, message)`.
  template <class Message, class F>
  void Take(F take) {
    Take<Message>(CodeOf<Message>, std::move(take));
  }
  template <class Message, class F>
  void Take(int code, F take);
  /// The same for clients that may not be logged in yet: `take(client, message)`.
  template <class Message, class F>
  void TakeFromAnybody(F take) {
    TakeFromAnybody<Message>(CodeOf<Message>, std::move(take));
  }
  template <class Message, class F>
  void TakeFromAnybody(int code, F take);

  /// Handles purchases of one item type (12): `sell(account, request, reply)` takes the price, gives the
  /// item, fills the reply with what the game shows, and returns the result.
  using Sale = std::function<int(Account&, const CCBuyItemRequest&, CCBuyItemResponse&)>;
  void AddSale(int itemType, Sale sell) { AddOnce(sales_, itemType, std::move(sell), "sell"); }
  int Sell(Account& account, const CCBuyItemRequest& request, CCBuyItemResponse& reply);
  /// The same for rewards that the player collects (40), by REWARD_TYPE_....
  using Payout = std::function<int(Account&, const CCGetRewardReqest&, CCGetRewardResponse&)>;
  void AddPayout(int rewardType, Payout pay) { AddOnce(payouts_, rewardType, std::move(pay), "pay"); }
  int Pay(Account& account, const CCGetRewardReqest& request, CCGetRewardResponse& reply);

  /// Called before the handler of each message. If it returns true, the message is not handled any further.
  std::function<bool(Client&, int code, const std::string& body)> before = [](auto&, int, auto&) {
    return false;
  };

  /// Called for every message between a game and the server. `way` is '>' for a message from the game and '<'
  /// for one to the game, as in the schema. The message is null if no feature handles it.
  std::function<void(char way, int code, const google::protobuf::Message*)> onMessage = [](char, int, auto*) {
  };

  // ---- https requests

  struct Visit {
    std::string method, path, body;
  };
  struct Page {
    std::string body;
    int status = 200;
    bool hangs = false;  ///< the request is accepted but never answered
  };
  /// Handles requests for this path and all paths below it.
  void Web(const std::string& path, std::function<Page(const Visit&)> answer) {
    AddOnce(pages_, path, std::move(answer), "show");
  }
  Page Show(const Visit& visit) const;
  std::string webAddress;  ///< such as "https://localhost:1234"; empty without a web server

  // ---- events, see Events.h

  template <class Event, class F>
  void on(F hear) {
    listeners_[typeid(Event)].push_back([hear](void* event) mutable { hear(*static_cast<Event*>(event)); });
  }
  template <class Event>
  void Raise(Event&& event) {
    for (const auto& hear : listeners_[typeid(Event)]) hear(&event);
  }

  // ---- commands from people and scripts, see Orders.h

  /// `obey(order)` may return a text, which is printed.
  template <class F>
  void AddCommand(const std::string& pattern, const std::string& what, F obey) {
    orders_.Add(pattern, what, [obey](const Order& order) -> std::string {
      if constexpr (std::is_void_v<decltype(obey(order))>)
        return obey(order), "";
      else
        return obey(order);
    });
  }
  /// Executes a command for the player with this id, or else for the player who logged in last. Throws
  /// `Order::Error`.
  std::string Execute(const std::string& line, const std::string& player = "");

  // ---- accounts

  std::shared_ptr<Account> Find(const std::string& id) const;  ///< null for an unknown id
  const People& Everybody() const { return accounts_; }
  /// Creates an account with a new token. Without an id, or if the id is taken, it gets the next free one.
  std::shared_ptr<Account> Welcome(std::string id = "");
  void Forget(const std::string& id);

  // ---- time and random numbers

  int64_t Now() const { return clock.Now(); }
  /// Moves the clock ahead. Games get the server's time only at login, so all connections are closed, and the
  /// games log in again.
  void Later(int64_t ms);
  /// The time of a festival or of the event centre: by the date, unless a command has changed it.
  Season SeasonOf(int activity) const;
  void Celebrate(int activity, const Season& season) { store_.notes.seasons[activity] = season; }
  /// When an activity ends (5: winter festival, 3: midsummer, 10000: event centre); 0 if it isn't running.
  int64_t RunsUntil(int activity) const {
    const Season season = SeasonOf(activity);
    return season.Runs(Now()) ? season.end : 0;
  }
  int Random(int below) { return below > 1 ? int(chance() % uint32_t(below)) : 0; }

  ServerClock clock;
  std::mt19937 chance;

  /// Returns the time at which an answer with this code is sent to a game; used to delay answers.
  std::function<ServerTime::time_point(int code)> due = [](int) { return ServerTime::now(); };
  ServerSocket& Line();  ///< throws without a socket
  bool HasLine() const { return line_; }

  // ---- clients

  /// Handles a message from a game or a bot. If another message is being handled, the new one waits.
  void Receive(Client& client, int code, const std::string& body);
  void Enter(Client& client, const std::shared_ptr<Account>& account);  ///< after a successful login
  void Leave(Client& client);                                           ///< after a client has disconnected
  void Run();                                                           ///< runs the calls that are due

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
  bool busy_ = false;  ///< the first message in `said_` is being handled
  ServerSocket* line_ = nullptr;
  Orders orders_;
  std::weak_ptr<Account> lastPlayer_;  ///< who logged in last, bots excluded
};

/// Calls the function of every file in features/. The build generates this function.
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
