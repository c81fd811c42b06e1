/*
 * Runs the game's house: it holds the accounts, passes messages to the handlers that features have
 * registered, and moves the clock. Client messages, typed orders, clock alarms and leaving clients
 * come in from outside; the work they cause runs and then ends in Settle, which saves the accounts
 * and sets the next alarm. Messages are queued, so one is finished before the next begins.
 * Features hear of what happens through Raise. Without a line the house still works, but nothing
 * wakes it by itself.
 */
#include "server/house/House.h"

#include <cstdio>

#include "core/values/Var.h"
#include "server/line/GameServer.h"

// `accounts_` is read from `store_`, so `store_` must be declared before it. In the body the clock
// gets its kept lead before anyone asks for the day, and the features are added before Opened is
// raised, or they would miss it.
House::House(const Setup& setup)
    : chance(setup.seed ? *setup.seed : std::random_device()()),
      store_(setup.folder),
      accounts_(store_.Load()) {
  clock.ahead = store_.notes.ahead;
  AddFeatures(*this);
  if (store_.notes.day == 0) store_.notes.day = clock.Day();  // the first of all
  AwaitMidnight();
  Raise(Opened{setup.hasPeople});
  Run();
}

// The callbacks hold `this`, so the house must outlive the line's use of them. Settle comes last
// because alarms can be set only once `line_` is known.
void House::Open(GameServer& line) {
  line_ = &line;
  line.onMessage = [this](Client& client, int code, const std::string& body) { Receive(client, code, body); };
  line.onGone = [this](Client& client) { Leave(client); };
  line.onWake = [this] { Run(); };
  line.onSend = [this](int code, auto& message) { onMessage('<', code, &message); };
  line.due = [this](int code) { return due(code); };
  Settle();
}

GameServer& House::Line() {
  if (!line_) throw Order::Wrong("there is no line");
  return *line_;
}

std::string House::Carry(const std::string& line, const std::string& player) {
  // An unknown id falls back to the last player who came, which may be nobody.
  auto account = Find(player);
  if (!account) account = lastPlayer_.lock();
  const auto answer = orders_.Carry(line, account);
  Settle();
  return answer;
}

/// Days that passed while the house was closed come first, one by one.
void House::AwaitMidnight() {
  // Each midnight books its day, tells the features and then orders the next. If day 100 was kept
  // and today is 103, then 101, 102 and 103 are already due and 104 waits.
  const int64_t day = store_.notes.day + 1;
  clock.At(day * HouseClock::kDay, [this, day] {
    store_.notes.day = day;
    Raise(NewDay{day});
    if (HouseClock::WeekOf(day) != HouseClock::WeekOf(day - 1)) Raise(NewWeek{HouseClock::WeekOf(day)});
    AwaitMidnight();
  });
}

std::shared_ptr<Account> House::Find(const std::string& id) const {
  const auto found = accounts_.find(id);
  return found == accounts_.end() ? nullptr : found->second;
}

// Keeps a wanted id if it is free, else counts on to the next free number: with "7" taken and
// nextId at 7, the account becomes "8".
std::shared_ptr<Account> House::Welcome(std::string id) {
  while (id.empty() || accounts_.contains(id)) id = std::to_string(store_.notes.nextId++);
  std::random_device secret;  // never from `chance`, which can be told
  const auto account = accounts_[id] = std::make_shared<Account>();
  account->player.set_id(id);
  account->token = std::to_string(secret()) + std::to_string(secret());
  Raise(NewAccount{*account});
  return account;
}

// Only the house lets go here; a client that still holds the account keeps it alive.
void House::Forget(const std::string& id) { accounts_.erase(id); }

Season House::SeasonOf(int activity) const {
  const auto ordered = store_.notes.seasons.find(activity);
  return ordered != store_.notes.seasons.end() ? ordered->second : Season::ByDate(activity, Now());
}

// The lead is stored so that the constructor can restore it after a restart.
void House::Later(int64_t ms) {
  Guarded("the clock", [&] { clock.Jump(ms); });
  store_.notes.ahead = clock.ahead;
  if (line_) line_->HangUp();
  Settle();
}

void House::Receive(Client& client, int code, const std::string& body) {
  // The queue holds the client itself, so it lives until its message is handled. A message that
  // arrives during a handler is only appended, and the loop below takes it in its turn. `before`
  // can swallow a message; otherwise the features hear Asks ahead of the handler.
  said_.push_back({client.shared_from_this(), code, body});
  if (busy_) return;
  busy_ = true;
  for (; !said_.empty(); said_.pop_front()) {
    const auto& message = said_.front();
    Guarded(std::to_string(message.code).c_str(), [&] {
      if (before(*message.from, message.code, message.body)) return;
      if (const auto account = message.from->account) Raise(Asks{*account, message.code, message.from->at});
      const auto answer = answers_.find(message.code);
      if (answer == answers_.end()) return onMessage('>', message.code, nullptr);
      answer->second(*message.from, message.body);
    });
  }
  busy_ = false;
  Settle();
}

int House::Sell(Account& account, const CCBuyItemRequest& request, CCBuyItemResponse& reply) {
  const auto sale = sales_.find(request.type());
  return sale == sales_.end() ? Var::RESULT_ERR_INVALID : sale->second(account, request, reply);
}

int House::Pay(Account& account, const CCGetRewardReqest& request, CCGetRewardResponse& reply) {
  const auto payout = payouts_.find(request.type());
  return payout == payouts_.end() ? Var::RESULT_ERR_INVALID : payout->second(account, request, reply);
}

House::Page House::Show(const Visit& visit) const {
  // Cuts the query off, then tries ever shorter paths: "/a/b?x" looks for "/a/b", then "/a". The
  // page "/" answers only for itself.
  for (auto path = std::string_view(visit.path).substr(0, visit.path.find('?')); path.starts_with('/');
       path = path.substr(0, path.rfind('/')))
    if (const auto page = pages_.find(path); page != pages_.end()) return page->second(visit);
  return {"", 404};
}

void House::Enter(Client& client, const std::shared_ptr<Account>& account) {
  if (client.account && client.account != account)
    client.account->client.reset();  // another game by the same line
  client.account = account;
  account->client = client.weak_from_this();
  if (!account->isBot) lastPlayer_ = account;
}

void House::Leave(Client& client) {
  const auto account = client.account;
  if (!account || account->client.lock().get() != &client) return;  // has come back by another line
  // A login that was held up on its way comes after that of the next line, which still stands.
  if (line_)
    for (const auto& other : line_->Clients())
      if (other->account == account) return void(account->client = other);
  account->client.reset();
  Guarded("a player who leaves", [&] { Raise(Gone{*account}); });
  Settle();
}

void House::Run() {
  Guarded("the clock", [&] { clock.Run(); });
  Settle();
}

/// After everything that happens: accounts are kept, the alarm clock is set.
void House::Settle() {
  // Receive settles once when its queue is empty, so calls from within handlers do nothing.
  if (busy_) return;
  store_.Save(accounts_);
  if (const auto next = clock.Next(); next && line_)
    line_->WakeIn(double(*next - Now()) / 1000 / clock.speed);
}

/// A fault in one feature doesn't end the game of all others.
template <class F>
void House::Guarded(const char* what, F call) {
  try {
    call();
  } catch (const std::exception& fault) {
    std::fprintf(stderr, "%s: %s\n", what, fault.what());
  }
}
