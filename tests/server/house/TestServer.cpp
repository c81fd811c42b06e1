/*
 * Connects the features with the games, the clock and the store. Features register their handlers
 * while the constructor runs; later, messages pass through a queue in Receive to the handler for
 * their code, and timed calls run from the clock. Both paths catch exceptions in Guarded and end
 * in Settle, which saves and sets the next timer. Everything shares the accounts and the notes in
 * the store, so handlers must not run in parallel.
 */
#include "server/house/TestServer.h"

#include <cstdio>

#include "core/values/Var.h"
#include "server/line/ServerSocket.h"

TestServer::TestServer(const Setup& setup)
    : chance(setup.seed ? *setup.seed : std::random_device()()),
      store_(setup.folder),
      accounts_(store_.Load()) {
  clock.ahead = store_.notes.ahead;
  // The features must be there before Opened is raised and before Run, or they would miss these
  // events and those of the days that passed meanwhile.
  AddFeatures(*this);
  if (store_.notes.day == 0) store_.notes.day = clock.Day();  // a new server
  AwaitMidnight();
  Raise(Opened{setup.hasPeople});
  Run();
}

void TestServer::Open(ServerSocket& line) {
  line_ = &line;
  line.onMessage = [this](Client& client, int code, const std::string& body) { Receive(client, code, body); };
  line.onGone = [this](Client& client) { Leave(client); };
  line.onWake = [this] { Run(); };
  line.onSend = [this](int code, auto& message) { onMessage('<', code, &message); };
  line.due = [this](int code) { return due(code); };
  // No timer could be set without a line, so this sets one for the calls that already wait.
  Settle();
}

ServerSocket& TestServer::Line() {
  if (!line_) throw Order::Error("there is no line");
  return *line_;
}

std::string TestServer::Execute(const std::string& line, const std::string& player) {
  auto account = Find(player);
  if (!account) account = lastPlayer_.lock();
  const auto answer = orders_.Execute(line, account);
  Settle();
  return answer;
}

/// Waits for the next midnight, and raises NewDay and NewWeek. If days have passed while the server was
/// closed, their events come first, one day after the other.
void TestServer::AwaitMidnight() {
  const int64_t day = store_.notes.day + 1;
  // Each midnight schedules the next. If the stored day is 100 and it is now day 103, the calls
  // for 101, 102 and 103 are all due, and the one for 104 waits.
  clock.At(day * ServerClock::kDay, [this, day] {
    store_.notes.day = day;
    Raise(NewDay{day});
    if (ServerClock::WeekOf(day) != ServerClock::WeekOf(day - 1)) Raise(NewWeek{ServerClock::WeekOf(day)});
    AwaitMidnight();
  });
}

std::shared_ptr<Account> TestServer::Find(const std::string& id) const {
  const auto found = accounts_.find(id);
  return found == accounts_.end() ? nullptr : found->second;
}

// A free id is used as it is. Otherwise the counter runs past taken ids: with nextId 10001 and
// 10001 taken, the account gets 10002 and nextId becomes 10003. The account is in the map before
// NewAccount is raised, so listeners can find it.
std::shared_ptr<Account> TestServer::Welcome(std::string id) {
  while (id.empty() || accounts_.contains(id)) id = std::to_string(store_.notes.nextId++);
  std::random_device secret;  // not from `chance`, which can be predicted
  const auto account = accounts_[id] = std::make_shared<Account>();
  account->player.set_id(id);
  account->token = std::to_string(secret()) + std::to_string(secret());
  Raise(NewAccount{*account});
  return account;
}

void TestServer::Forget(const std::string& id) { accounts_.erase(id); }

Season TestServer::SeasonOf(int activity) const {
  const auto ordered = store_.notes.seasons.find(activity);
  return ordered != store_.notes.seasons.end() ? ordered->second : Season::ByDate(activity, Now());
}

void TestServer::Later(int64_t ms) {
  Guarded("the clock", [&] { clock.Jump(ms); });
  store_.notes.ahead = clock.ahead;
  if (line_) line_->HangUp();
  Settle();
}

void TestServer::Receive(Client& client, int code, const std::string& body) {
  // A handler may cause another Receive; that call only appends its message and returns, and the
  // loop below handles it next in turn. The entry shares ownership of the client, which thus lives
  // until its message is done.
  said_.push_back({client.shared_from_this(), code, body});
  if (busy_) return;
  busy_ = true;
  for (; !said_.empty(); said_.pop_front()) {
    const auto& message = said_.front();
    Guarded(std::to_string(message.code).c_str(), [&] {
      if (before(*message.from, message.code, message.body)) return;
      if (const auto account = message.from->account)
        Raise(RequestReceived{*account, message.code, message.from->at});
      const auto answer = answers_.find(message.code);
      if (answer == answers_.end()) return onMessage('>', message.code, nullptr);
      answer->second(*message.from, message.body);
    });
  }
  busy_ = false;
  Settle();
}

int TestServer::Sell(Account& account, const CCBuyItemRequest& request, CCBuyItemResponse& reply) {
  const auto sale = sales_.find(request.type());
  return sale == sales_.end() ? Var::RESULT_ERR_INVALID : sale->second(account, request, reply);
}

int TestServer::Pay(Account& account, const CCGetRewardReqest& request, CCGetRewardResponse& reply) {
  const auto payout = payouts_.find(request.type());
  return payout == payouts_.end() ? Var::RESULT_ERR_INVALID : payout->second(account, request, reply);
}

TestServer::Page TestServer::Show(const Visit& visit) const {
  // The longest registered path wins: "/a/b?x=1" tries "/a/b", then "/a", and ends at the empty
  // path.
  for (auto path = std::string_view(visit.path).substr(0, visit.path.find('?')); path.starts_with('/');
       path = path.substr(0, path.rfind('/')))
    if (const auto page = pages_.find(path); page != pages_.end()) return page->second(visit);
  return {"", 404};
}

void TestServer::Enter(Client& client, const std::shared_ptr<Account>& account) {
  if (client.account && client.account != account)
    client.account->client.reset();  // another account on the same connection
  client.account = account;
  account->client = client.weak_from_this();
  if (!account->isBot) lastPlayer_ = account;
}

void TestServer::Leave(Client& client) {
  const auto account = client.account;
  // After a login elsewhere, the account points to the newer client, so the end of the old
  // connection must not disconnect the player.
  if (!account || account->client.lock().get() != &client) return;  // connected elsewhere
  // A delayed login may arrive after the login on the next connection, which is still open. Then the player
  // is connected there.
  if (line_)
    for (const auto& other : line_->Clients())
      if (other->account == account) return void(account->client = other);
  account->client.reset();
  Guarded("a player who leaves", [&] { Raise(Disconnected{*account}); });
  Settle();
}

void TestServer::Run() {
  Guarded("the clock", [&] { clock.Run(); });
  Settle();
}

/// Saves the accounts, and sets the timer for the next call that is due. Called after everything that
/// happens.
void TestServer::Settle() {
  // While messages are being handled, saving waits until Receive has emptied the queue.
  if (busy_) return;
  store_.Save(accounts_);
  // Server time may run faster than real time: a call due in 6000 ms at speed 2 gives 3.
  if (const auto next = clock.Next(); next && line_)
    line_->WakeIn(double(*next - Now()) / 1000 / clock.speed);
}

/// Runs the call and prints its exception, so that a fault in one feature doesn't stop the server.
template <class F>
void TestServer::Guarded(const char* what, F call) {
  try {
    call();
  } catch (const std::exception& fault) {
    std::fprintf(stderr, "%s: %s\n", what, fault.what());
  }
}
