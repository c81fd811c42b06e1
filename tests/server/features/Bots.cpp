#include <strings.h>

#include <algorithm>

#include "data/tables/play/VsModeData.h"
#include "server/bots/Bot.h"
#include "server/house/Room.h"

// The bots log in and out, play each other, and play against players who find no other opponent.

namespace {

constexpr size_t kPresent = 17;  // at least so many bots are online
constexpr size_t kFree = 6;      // at least so many of them are free

class BotPopulation {
 public:
  explicit BotPopulation(TestServer& server) : server_(server) {}

  void MoveIn() {
    for (const Person& person : Persons())
      all_.push_back(std::make_shared<Bot>(server_, person, AccountOf(server_, person)));
  }

  void BeAbout() {
    isAbout_ = true;
    for (size_t i = 0; i < all_.size(); ++i)
      if (i < kPresent || server_.Random(2)) all_[i]->Come();
    for (const auto& bot : all_)
      if (server_.Random(2)) Invite(*bot);
    LiveOn();
  }

  /// Sends a bot to a player who searches for an opponent: the bot that a command has chosen, or any suitable
  /// one. While the bots only act on command, there must be a choice.
  void Join(const std::shared_ptr<Account>& player, int mode, const std::string& wish) {
    if (!player->IsHere() || Room::IsPlaying(*player)) return;
    Bot* bot = !wish.empty() ? Named(wish) : isAbout_ ? Choose(*player) : nullptr;
    if (!bot) return;
    if (!wish.empty()) bot->DropEverything();
    bot->Search(mode);
  }

  /// Returns the bot with this name. "opposite" is the player's current opponent.
  Bot& The(const Order& order) {
    Bot* bot = Named(order.words[0]);
    if (order.words[0] == "opposite")
      if (const auto room = Room::Of(order.Player()))
        if (const auto opponent = room->Opponent(order.Player())) bot = Named(opponent->Id());
    if (!bot) throw Order::Error("who is " + order.words[0] + "?");
    return *bot;
  }

 private:
  Bot* Named(const std::string& name) const {
    for (const auto& bot : all_)
      if (bot->Id() == name || strcasecmp(bot->Who().name, name.c_str()) == 0) return bot.get();
    return nullptr;
  }

  /// Chooses a free opponent: for a player who has never won a match the weakest bot, for all others a bot of
  /// about the same level.
  Bot* Choose(const Account& player) const {
    std::vector<Bot*> free;
    for (const auto& bot : all_)
      if (bot->IsFree() && !bot->IsCommanded() && &bot->Self() != &player) free.push_back(bot.get());
    if (free.empty()) return nullptr;
    const auto level = [](const Bot* bot) { return bot->Who().level; };
    if (IsNewcomer(player.player)) return *std::ranges::min_element(free, {}, level);
    const auto apart = [&](const Bot* bot) { return std::abs(level(bot) - player.player.lv()); };
    std::ranges::stable_sort(free, {}, apart);
    // One of the four bots with the closest level, but none that is over 8 levels further away than the first
    int near = std::min(int(free.size()), 4);
    while (near > 1 && apart(free[size_t(near) - 1]) > apart(free[0]) + 8) --near;
    return free[size_t(server_.Random(near))];
  }

  /// Every few seconds, a random bot does something: it logs in or out, contacts its friends, or starts a
  /// match.
  void LiveOn() {
    server_.clock.At(server_.Now() + (8 + server_.Random(15)) * ServerClock::kSecond, [this] {
      LiveOn();
      if (server_.clock.IsJumping()) return;
      Bot& bot = *all_[size_t(server_.Random(int(all_.size())))];
      if (bot.IsHere()) bot.AsFriend().Mingle();
      if (bot.IsCommanded()) return;
      const size_t here = Count([](const Bot& other) { return other.IsHere(); });
      if (!bot.IsHere())
        bot.Come();
      else if (here > kPresent && bot.IsFree() && server_.Random(4) == 0)
        bot.AsFriend().Part(), bot.Go();
      else
        Invite(bot);
    });
  }

  /// Lets the bot play against another bot, in a mode that is open to both. Some bots always stay free for
  /// the players.
  void Invite(Bot& bot) {
    if (!bot.IsFree() || Count([](const Bot& other) { return other.IsFree(); }) <= kFree) return;
    Bot* other = Choose(bot.Self());
    if (!other || other->Who().isGentle || bot.Who().isGentle) return;
    std::vector<int> modes;
    for (const auto& mode : VsModeData::Datas())
      if (mode.m_Id < 200 && mode.m_LockLv <= std::min(bot.Who().level, other->Who().level) + 1)
        modes.push_back(mode.m_Id);
    const int mode = modes[size_t(server_.Random(int(modes.size())))];
    bot.Search(mode);
    other->Search(mode);
  }

  template <class F>
  size_t Count(F is) const {
    return size_t(std::ranges::count_if(all_, [is](const auto& bot) { return is(*bot); }));
  }

  TestServer& server_;
  bool isAbout_ = false;
  std::vector<std::shared_ptr<Bot>> all_;
};

}  // namespace

void Bots(TestServer& server) {
  const auto people = std::make_shared<BotPopulation>(server);
  server.on<Opened>([people](Opened& opened) {
    people->MoveIn();
    if (opened.hasPeople) people->BeAbout();
  });
  server.on<LoggedIn>([&server](LoggedIn& login) {
    BotFriend::LeaveInPeace(login.account, server.Now() + 4 * ServerClock::kMinute);
  });
  server.on<SearchStarted>([&server, people](SearchStarted& search) {
    if (search.account.isBot || search.mode >= 200) return;
    const std::weak_ptr<Room> before = Room::Of(search.account);
    server.clock.After(1.5 + server.Random(3), [=, player = search.account.shared_from_this()] {
      // Another opponent may have been faster, and that match may even be over.
      if (const auto room = Room::Of(*player); room && room != before.lock()) return;
      people->Join(player, search.mode, search.wish);
    });
  });

  const auto obeys = [&](const std::string& what, const std::string& text, auto act) {
    server.AddCommand("bot NAME " + what, text,
                      [people, act](const Order& order) { act(people->The(order), order); });
  };
  obeys("says PHRASE", "a person of the house, or \"opposite\", says a line of the chat table",
        [](Bot& bot, const Order& order) { bot.Talk(int(order.Number(1))); });
  obeys("leaves", "in the middle of the match", [](Bot& bot, auto&) { bot.LeaveMatch(); });
  obeys("waits", "lets the time of the next turn run out", [](Bot& bot, auto&) { bot.Dawdle(); });
  obeys("cut TIME", "loses the line for so long",
        [](Bot& bot, const Order& order) { bot.Lose(double(order.Time(1)) / 1000); });
  obeys("rematch yes", "wants another match after this one, when asked",
        [](Bot& bot, auto&) { bot.Want(true); });
  obeys("rematch asks", "and says so first", [](Bot& bot, auto&) { bot.Want(true, true); });
  obeys("rematch no", "or not", [](Bot& bot, auto&) { bot.Want(false); });
  obeys("comes", "and stays free", [](Bot& bot, auto&) { bot.Stay(true); });
  obeys("is free", "fails when somebody has been promised a match, or plays", [](Bot& bot, auto&) {
    if (!bot.IsFree()) throw Order::Error("no");
  });
  obeys("goes", "until told to come", [](Bot& bot, auto&) { bot.Stay(false); });

  const auto friendObeys = [&](const std::string& what, const std::string& text, auto act) {
    obeys(what, text,
          [act](Bot& bot, const Order& order) { act(bot.AsFriend(), order.Player().Id(), order); });
  };
  friendObeys("asks", "to be friends", [](BotFriend& bot, auto& id, auto&) { bot.Ask(id); });
  friendObeys("gift", "gives the player a present", [](BotFriend& bot, auto& id, auto&) { bot.Give(id); });
  friendObeys("writes LINE", "to the player",
              [](BotFriend& bot, auto& id, const Order& order) { bot.Write(id, order.words[1]); });
  friendObeys("challenge MODE", "knocks",
              [](BotFriend& bot, auto& id, const Order& order) { bot.Challenge(id, int(order.Number(1))); });
  friendObeys("answers no", "to every challenge", [](BotFriend& bot, auto&, auto&) { bot.Answers(false); });
  friendObeys("thinks TIME", "before each answer to a challenge",
              [](BotFriend& bot, auto&, const Order& order) { bot.Thinks(double(order.Time(1)) / 1000); });
  friendObeys("answers yes", "the same", [](BotFriend& bot, auto&, auto&) { bot.Answers(true); });

  obeys("searches MODE", "an opponent in that mode", [](Bot& bot, const Order& order) {
    bot.DropEverything();
    bot.Search(int(order.Number(1)));
  });
}
