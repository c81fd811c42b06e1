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
#include "server/core/Account.h"
#include "server/core/Bonus.h"
#include "server/core/Clock.h"
#include "server/core/Commands.h"
#include "server/core/Events.h"
#include "server/core/Season.h"
#include "server/core/Store.h"
#include "server/net/ServerTime.h"

class ServerSocket;

/// The game server for development and tests. It keeps the accounts, passes each message to the feature that
/// answers it, and notifies the other features with events. The features are in features/, one file each;
/// README.md shows how to write a feature. One thread.
class TestServer {
 public:
  struct Setup {
    std::string folder;            ///< folder of the accounts; empty: in memory only
    std::optional<uint32_t> seed;  ///< of `randomNumbers`; empty: a random seed
    bool hasActiveBots = false;    ///< bots log in and play by themselves
    std::optional<int64_t> start;  ///< Unix ms at which a new server starts; empty: now
  };

  /// Starts with all features.
  explicit TestServer(const Setup& setup);
  TestServer() : TestServer(Setup()) {}
  /// Accepts the games that connect to this socket.
  void AcceptGames(ServerSocket& socket);

  // ---- requests from players. Each message code has one handler; a second handler throws.

  /// Registers the handler of a request: `answer(account, request, reply)` fills the reply, which is then
  /// sent. The reply starts with the result "OK". If it has a field for the player's record and `answer`
  /// doesn't fill that, the record is added. If `answer` returns false, nothing is sent.
  template <class Request, class Reply, class F>
  void Answer(F answer) {
    Answer<Request, Reply>(CodeOf<Request>, CodeOf<Reply>, std::move(answer));
  }
  /// With explicit codes, for the few messages that have several.
  template <class Request, class Reply, class F>
  void Answer(int code, int replyCode, F answer);
  /// Registers the handler of a message that has no answer: `handle(account, message)`.
  template <class Message, class F>
  void Handle(F handle) {
    Handle<Message>(CodeOf<Message>, std::move(handle));
  }
  template <class Message, class F>
  void Handle(int code, F handle);
  /// The same for clients that may not be logged in yet: `handle(client, message)`.
  template <class Message, class F>
  void HandleFromAnyClient(F handle) {
    HandleFromAnyClient<Message>(CodeOf<Message>, std::move(handle));
  }
  template <class Message, class F>
  void HandleFromAnyClient(int code, F handle);

  /// Registers how one item type is sold (message 12): `sell(account, request, reply)` takes the price, gives
  /// the item, fills the reply with what the game shows, and returns the result.
  using Sale = std::function<int(Account&, const CCBuyItemRequest&, CCBuyItemResponse&)>;
  void AddSale(int itemType, Sale sell) { AddOnce(sales_, itemType, std::move(sell), "sell item type"); }
  int Sell(Account& account, const CCBuyItemRequest& request, CCBuyItemResponse& reply);
  /// The same for rewards that the player collects (message 40), by `Var::REWARD_TYPE_...`.
  using Payout = std::function<int(Account&, const CCGetRewardReqest&, CCGetRewardResponse&)>;
  void AddPayout(int rewardType, Payout pay) {
    AddOnce(payouts_, rewardType, std::move(pay), "pay out reward type");
  }
  int PayOut(Account& account, const CCGetRewardReqest& request, CCGetRewardResponse& reply);

  /// Called before the handler of each message. If it returns true, the message is not handled any further.
  std::function<bool(Client&, int code, const std::string& body)> intercept = [](auto&, int, auto&) {
    return false;
  };

  /// Called for every message between a game and the server, except those that `intercept` has stopped or
  /// that can't be decoded. `direction` is '>' for a message from the game and '<' for a message to the game,
  /// as in the .proto files. The message is null if no feature handles it.
  std::function<void(char direction, int code, const google::protobuf::Message*)> onMessage = [](char, int,
                                                                                                 auto*) {};

  // ---- https requests

  struct WebRequest {
    std::string method, path, body;
  };
  struct WebPage {
    std::string body;
    int status = 200;
    bool hangs = false;  ///< the request is accepted but never answered
  };
  /// Registers the page for this path and all paths below it.
  void AddPage(const std::string& path, std::function<WebPage(const WebRequest&)> answer) {
    AddOnce(pages_, path, std::move(answer), "serve the page");
  }
  WebPage GetPage(const WebRequest& request) const;
  std::string webAddress;  ///< such as "https://localhost:1234"; empty without a web server

  // ---- events, see Events.h

  template <class Event, class F>
  void on(F listener) {
    listeners_[typeid(Event)].push_back(
        [listener](void* event) mutable { listener(*static_cast<Event*>(event)); });
  }
  template <class Event>
  void Raise(Event&& event) {
    for (const auto& listener : listeners_[typeid(Event)]) listener(&event);
  }

  // ---- commands from people and scripts, see Commands.h

  /// `execute(command)` may return a text, which is printed.
  template <class F>
  void AddCommand(const std::string& pattern, const std::string& description, F execute) {
    commands_.Add(pattern, description, [execute](const Command& command) -> std::string {
      if constexpr (std::is_void_v<decltype(execute(command))>) {
        execute(command);
        return "";
      } else {
        return execute(command);
      }
    });
  }
  /// Executes a command for the player with this id, or else for the player who logged in last. Throws
  /// `Command::Error`.
  std::string Execute(const std::string& line, const std::string& player = "");

  // ---- accounts

  std::shared_ptr<Account> Find(const std::string& id) const;  ///< null for an unknown id
  const AccountsById& Accounts() const { return accounts_; }
  /// Creates an account with a new token. Without an id, or if the id is taken, it gets the next free one.
  std::shared_ptr<Account> CreateAccount(std::string id = "");
  void DeleteAccount(const std::string& id);

  // ---- time and random numbers

  int64_t Now() const { return clock.Now(); }
  /// Moves the clock ahead. Games get the server's time only at login, so all connections are closed, and the
  /// games log in again.
  void JumpAhead(int64_t ms);
  /// Returns when a festival or the event centre starts and ends: the usual dates (see `Season::ByDate`),
  /// unless a command has changed them.
  Season SeasonOf(int activity) const;
  void SetSeason(int activity, const Season& season) { store_.general.seasons[activity] = season; }
  /// When an activity ends (5: winter festival, 3: midsummer, 10000: event centre); 0 if it isn't running.
  int64_t EndTimeIfRunning(int activity) const {
    const Season season = SeasonOf(activity);
    return season.IsRunning(Now()) ? season.end : 0;
  }
  /// Returns a random number from 0 to `below` - 1.
  int Random(int below) { return below > 1 ? int(randomNumbers() % uint32_t(below)) : 0; }

  ServerClock clock;
  std::mt19937 randomNumbers;

  /// Returns the time when a message with this code is sent to a game; used to delay messages.
  std::function<ServerTime::time_point(int code)> sendTime = [](int) { return ServerTime::now(); };
  ServerSocket& Socket();  ///< throws without a socket
  bool HasSocket() const { return socket_; }

  // ---- clients

  /// Disconnects games that send nothing for 45 seconds. A test whose game doesn't run all the time turns
  /// this off.
  bool disconnectsFrozenGames = true;

  /// Handles a message from a game or a bot. If another message is being handled, the new one waits.
  void Receive(Client& client, int code, const std::string& body);
  void OnLoggedIn(Client& client, const std::shared_ptr<Account>& account);
  void OnDisconnected(Client& client);
  void RunDueCalls();  ///< the calls that were planned with `clock.At`

 private:
  template <class Map, class F>
  static void AddOnce(Map& map, const typename Map::key_type& key, F value, const char* action) {
    if (!map.emplace(key, std::move(value)).second)
      throw std::logic_error(fmt::format("two features {} {}", action, key));
  }
  template <class F>
  void LogExceptions(const char* source, F call);
  void ScheduleMidnight();
  void SaveAndStartTimer();

  Store store_;
  AccountsById accounts_;
  std::map<int, std::function<void(Client&, const std::string& body)>> handlers_;  ///< by message code
  std::map<int, Sale> sales_;
  std::map<int, Payout> payouts_;
  std::map<std::string, std::function<WebPage(const WebRequest&)>, std::less<>> pages_;
  std::map<std::type_index, std::vector<std::function<void(void*)>>> listeners_;
  struct Message {
    std::shared_ptr<Client> from;
    int code;
    std::string body;
  };
  std::deque<Message> unhandled_;
  bool isHandling_ = false;  ///< the first message in `unhandled_` is being handled
  ServerSocket* socket_ = nullptr;
  Commands commands_;
  std::weak_ptr<Account> lastPlayer_;  ///< who logged in last, bots excluded
};

/// Calls the function of every file in features/. The build generates this function.
void AddFeatures(TestServer& server);

template <class Message, class F>
void TestServer::HandleFromAnyClient(int code, F handle) {
  const auto read = [this, code, handle](Client& client, const std::string& body) {
    const auto message = Decode<Message>(body);
    if (!message) return;
    if (!client.account || !client.account->isBot) onMessage('>', code, message.get());
    handle(client, *message);
  };
  AddOnce(handlers_, code, read, "handle message");
}

template <class Message, class F>
void TestServer::Handle(int code, F handle) {
  HandleFromAnyClient<Message>(code, [handle](Client& client, const Message& message) {
    if (const auto account = client.account) handle(*account, message);
  });
}

template <class Request, class Reply, class F>
void TestServer::Answer(int code, int replyCode, F answer) {
  Handle<Request>(code, [=](Account& account, const Request& request) {
    Reply reply;
    // New messages have the field `result`, where 0 is "OK". Old messages have `status`, where 1 is "OK".
    if constexpr (requires { reply.set_result(0); }) reply.set_result(0);
    if constexpr (requires { reply.mutable_status()->set_status(1); }) reply.mutable_status()->set_status(1);
    if constexpr (std::is_same_v<decltype(answer(account, request, reply)), bool>) {
      if (!answer(account, request, reply)) return;
    } else {
      answer(account, request, reply);
    }
    if constexpr (requires { reply.mutable_player()->coin(); })  // the player's record
      if (!reply.has_player()) *reply.mutable_player() = account.player;
    account.Send(replyCode, reply);
  });
}
