#include "server/core/TestServer.h"

#include <cstdio>

#include "core/values/Var.h"
#include "server/net/ServerSocket.h"

TestServer::TestServer(const Setup& setup)
    : randomNumbers(setup.seed ? *setup.seed : std::random_device()()),
      store_(setup.folder),
      accounts_(store_.Load()) {
  const bool isNew = store_.general.day == 0;
  if (isNew && setup.start) store_.general.ahead = *setup.start - clock.Now();
  clock.aheadMs = store_.general.ahead;
  AddFeatures(*this);
  if (isNew) store_.general.day = clock.Day();
  ScheduleMidnight();
  Raise(ServerStarted{setup.hasActiveBots});
  RunDueCalls();
}

void TestServer::AcceptGames(ServerSocket& socket) {
  socket_ = &socket;
  socket.onMessage = [this](Client& client, int code, const std::string& body) {
    Receive(client, code, body);
  };
  socket.onDisconnected = [this](Client& client) { OnDisconnected(client); };
  socket.onTimer = [this] { RunDueCalls(); };
  socket.onSend = [this](int code, auto& message) { onMessage('<', code, &message); };
  socket.sendTime = [this](int code) { return sendTime(code); };
  SaveAndStartTimer();
}

ServerSocket& TestServer::Socket() {
  if (!socket_) throw Command::Error("The server has no socket.");
  return *socket_;
}

std::string TestServer::Execute(const std::string& line, const std::string& player) {
  auto account = Find(player);
  if (!account) account = lastPlayer_.lock();
  const auto answer = commands_.Execute(line, account);
  SaveAndStartTimer();
  return answer;
}

/// Raises NewDay at the next midnight, and NewWeek on Mondays. For days that have passed while the server was
/// closed, it raises the events at the start, one day after the other.
void TestServer::ScheduleMidnight() {
  const int64_t day = store_.general.day + 1;
  clock.At(day * ServerClock::kDay, [this, day] {
    store_.general.day = day;
    Raise(NewDay{day});
    if (ServerClock::WeekOf(day) != ServerClock::WeekOf(day - 1)) Raise(NewWeek{ServerClock::WeekOf(day)});
    ScheduleMidnight();
  });
}

std::shared_ptr<Account> TestServer::Find(const std::string& id) const {
  const auto found = accounts_.find(id);
  return found == accounts_.end() ? nullptr : found->second;
}

std::shared_ptr<Account> TestServer::CreateAccount(std::string id) {
  while (id.empty() || accounts_.contains(id)) id = std::to_string(store_.general.nextId++);
  std::random_device generator;  // not from `randomNumbers`, which can be predicted
  const auto account = accounts_[id] = std::make_shared<Account>();
  account->player.set_id(id);
  account->token = std::to_string(generator()) + std::to_string(generator());
  Raise(NewAccount{*account});
  return account;
}

void TestServer::DeleteAccount(const std::string& id) { accounts_.erase(id); }

Season TestServer::SeasonOf(int activity) const {
  const auto changed = store_.general.seasons.find(activity);
  return changed != store_.general.seasons.end() ? changed->second : Season::ByDate(activity, Now());
}

void TestServer::JumpAhead(int64_t ms) {
  LogExceptions("a planned call", [&] { clock.Jump(ms); });
  store_.general.ahead = clock.aheadMs;
  if (socket_) socket_->CloseConnections();
  SaveAndStartTimer();
}

void TestServer::Receive(Client& client, int code, const std::string& body) {
  unhandled_.push_back({client.shared_from_this(), code, body});
  if (isHandling_) return;
  isHandling_ = true;
  for (; !unhandled_.empty(); unhandled_.pop_front()) {
    const auto& message = unhandled_.front();
    LogExceptions(fmt::format("message {}", message.code).c_str(), [&] {
      if (intercept(*message.from, message.code, message.body)) return;
      if (const auto account = message.from->account)
        Raise(RequestReceived{*account, message.code, message.from->lastMessageTime});
      const auto handler = handlers_.find(message.code);
      if (handler == handlers_.end()) return onMessage('>', message.code, nullptr);
      handler->second(*message.from, message.body);
    });
  }
  isHandling_ = false;
  SaveAndStartTimer();
}

int TestServer::Sell(Account& account, const CCBuyItemRequest& request, CCBuyItemResponse& reply) {
  const auto sale = sales_.find(request.type());
  return sale == sales_.end() ? Var::RESULT_ERR_INVALID : sale->second(account, request, reply);
}

int TestServer::PayOut(Account& account, const CCGetRewardReqest& request, CCGetRewardResponse& reply) {
  const auto payout = payouts_.find(request.type());
  return payout == payouts_.end() ? Var::RESULT_ERR_INVALID : payout->second(account, request, reply);
}

TestServer::WebPage TestServer::GetPage(const WebRequest& request) const {
  for (auto path = std::string_view(request.path).substr(0, request.path.find('?')); path.starts_with('/');
       path = path.substr(0, path.rfind('/')))
    if (const auto page = pages_.find(path); page != pages_.end()) return page->second(request);
  return {"", 404};
}

void TestServer::OnLoggedIn(Client& client, const std::shared_ptr<Account>& account) {
  if (client.account && client.account != account)
    client.account->client.reset();  // another account on the same connection
  client.account = account;
  account->client = client.weak_from_this();
  if (!account->isBot) lastPlayer_ = account;
}

void TestServer::OnDisconnected(Client& client) {
  const auto account = client.account;
  if (!account || account->client.lock().get() != &client) return;  // the player has another connection
  // The connection that has ended may be an old one, whose delayed login arrived after the login on the new
  // connection. Then the player is still connected: use the new connection again.
  if (socket_)
    for (const auto& other : socket_->Clients())
      if (other->account == account) {
        account->client = other;
        return;
      }
  account->client.reset();
  LogExceptions("a lost connection", [&] { Raise(Disconnected{*account}); });
  SaveAndStartTimer();
}

void TestServer::RunDueCalls() {
  LogExceptions("a planned call", [&] { clock.RunDueCalls(); });
  SaveAndStartTimer();
}

/// Saves the accounts, and starts the timer for the next planned call. Call after everything that may change
/// an account or plan a call.
void TestServer::SaveAndStartTimer() {
  if (isHandling_) return;  // `Receive` does it when all messages are handled
  store_.Save(accounts_);
  if (const auto next = clock.NextCallTime(); next && socket_)
    socket_->StartTimer(double(*next - Now()) / 1000 / clock.speed);
}

/// Runs the call and prints its exception, so that a fault in one feature doesn't stop the server.
template <class F>
void TestServer::LogExceptions(const char* source, F call) {
  try {
    call();
  } catch (const std::exception& error) {
    std::fprintf(stderr, "error in %s: %s\n", source, error.what());
  }
}
