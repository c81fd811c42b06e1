#include <strings.h>

#include <algorithm>

#include "core/values/Var.h"
#include "data/tables/play/VsModeData.h"
#include "server/bots/Bot.h"
#include "server/core/Room.h"

// The bots log in and out, play each other, and play against players who find no other opponent.

namespace {

// Bots log out only while more than kMinOnline bots are online. They play each other only while more than
// kMinFree bots are free, so that players find opponents.
constexpr size_t kMinOnline = 17, kMinFree = 6;

/// All bots, and what they do by themselves.
class BotPopulation {
 public:
  explicit BotPopulation(TestServer& server) : server_(server) {}

  void CreateBots() {
    for (const BotProfile& profile : BotProfiles())
      bots_.push_back(std::make_shared<Bot>(server_, profile, BotAccount(server_, profile)));
  }

  void Activate() {
    isActive_ = true;
    for (size_t i = 0; i < bots_.size(); ++i)
      if (i < kMinOnline || server_.Random(2)) bots_[i]->LogIn();
    for (const auto& bot : bots_)
      if (server_.Random(2)) StartMatchBetweenBots(*bot);
    ScheduleNextAction();
  }

  /// Sends a bot to a player who searches for an opponent. `opponentName`: the bot that a command has chosen.
  /// If it is empty, any suitable bot comes, but only while the bots also act without commands.
  void SendOpponent(const std::shared_ptr<Account>& player, int mode, const std::string& opponentName) {
    if (!player->IsOnline() || Room::IsPlaying(*player)) return;
    Bot* bot = !opponentName.empty() ? FindByName(opponentName)
               : isActive_           ? ChooseOpponent(*player)
                                     : nullptr;
    if (!bot) return;
    if (!opponentName.empty()) bot->BecomeFree();
    bot->Search(mode);
  }

  /// Returns the bot with this name. "opposite" is the player's current opponent.
  Bot& BotFor(const Command& command) {
    Bot* bot = FindByName(command.words[0]);
    if (command.words[0] == "opposite")
      if (const auto room = Room::Of(command.Player()))
        if (const auto opponent = room->Opponent(command.Player())) bot = FindByName(opponent->Id());
    if (!bot) throw Command::Error("there is no bot " + command.words[0]);
    return *bot;
  }

 private:
  Bot* FindByName(const std::string& name) const {
    for (const auto& bot : bots_)
      if (bot->Id() == name || strcasecmp(bot->Profile().name, name.c_str()) == 0) return bot.get();
    return nullptr;
  }

  /// Chooses a free opponent: for a player who has never won a match the weakest bot, for all others a bot of
  /// about the same level.
  Bot* ChooseOpponent(const Account& player) const {
    std::vector<Bot*> free;
    for (const auto& bot : bots_)
      if (bot->IsFree() && !bot->IsCommanded() && &bot->GetAccount() != &player) free.push_back(bot.get());
    if (free.empty()) return nullptr;
    const auto level = [](const Bot* bot) { return bot->Profile().level; };
    if (IsNewcomer(player.player)) return *std::ranges::min_element(free, {}, level);
    const auto levelDistance = [&](const Bot* bot) { return std::abs(level(bot) - player.player.lv()); };
    std::ranges::stable_sort(free, {}, levelDistance);
    // One of the four bots with the closest level, but none that is over 8 levels further away than the
    // closest bot
    int candidateCount = std::min(int(free.size()), 4);
    while (candidateCount > 1 && levelDistance(free[size_t(candidateCount) - 1]) > levelDistance(free[0]) + 8)
      --candidateCount;
    return free[size_t(server_.Random(candidateCount))];
  }

  /// Every few seconds, a random bot does something: it logs in or out, contacts its friends, or starts a
  /// match.
  void ScheduleNextAction() {
    server_.clock.At(server_.Now() + (8 + server_.Random(15)) * ServerClock::kSecond, [this] {
      ScheduleNextAction();
      if (server_.clock.IsJumping()) return;  // the bots do nothing in the time that a jump skips
      Bot& bot = *bots_[size_t(server_.Random(int(bots_.size())))];
      if (bot.IsOnline()) bot.Friend().ContactFriends();
      if (bot.IsCommanded()) return;
      const size_t online = CountBots([](const Bot& other) { return other.IsOnline(); });
      if (!bot.IsOnline()) {
        bot.LogIn();
      } else if (online > kMinOnline && bot.IsFree() && server_.Random(4) == 0) {
        bot.Friend().SayGoodbye();
        bot.LogOut();
      } else {
        StartMatchBetweenBots(bot);
      }
    });
  }

  /// Lets the bot play against another bot, in a mode that is open to both. Some bots always stay free for
  /// the players.
  void StartMatchBetweenBots(Bot& bot) {
    if (!bot.IsFree() || CountBots([](const Bot& other) { return other.IsFree(); }) <= kMinFree) return;
    Bot* opponent = ChooseOpponent(bot.GetAccount());
    // Gentle bots stay free for players who have never won a match.
    if (!opponent || opponent->Profile().isGentle || bot.Profile().isGentle) return;
    // `m_LockLv` counts levels from 1, the profile from 0.
    std::vector<int> modes;
    for (const auto& mode : VsModeData::Datas())
      if (mode.m_Id < Var::TYPE_8BALL_TOUR_START_ID &&
          mode.m_LockLv <= std::min(bot.Profile().level, opponent->Profile().level) + 1)
        modes.push_back(mode.m_Id);
    const int mode = modes[size_t(server_.Random(int(modes.size())))];
    bot.Search(mode);
    opponent->Search(mode);
  }

  template <class F>
  size_t CountBots(F predicate) const {
    return size_t(std::ranges::count_if(bots_, [predicate](const auto& bot) { return predicate(*bot); }));
  }

  TestServer& server_;
  bool isActive_ = false;  ///< the bots also act without commands
  std::vector<std::shared_ptr<Bot>> bots_;
};

}  // namespace

void Bots(TestServer& server) {
  const auto population = std::make_shared<BotPopulation>(server);
  server.on<ServerStarted>([population](ServerStarted& event) {
    population->CreateBots();
    if (event.hasActiveBots) population->Activate();
  });
  server.on<LoggedIn>([&server](LoggedIn& login) {
    BotFriend::PreventChallenges(login.account, server.Now() + 4 * ServerClock::kMinute);
  });
  server.on<SearchStarted>([&server, population](SearchStarted& search) {
    if (search.account.isBot || search.mode >= Var::TYPE_8BALL_TOUR_START_ID) return;
    const std::weak_ptr<Room> roomBefore = Room::Of(search.account);
    server.clock.AfterPause(1.5 + server.Random(3), [=, player = search.account.shared_from_this()] {
      // If the player has a new room, another opponent was faster. No bot must come then, even if that match
      // is already over.
      if (const auto room = Room::Of(*player); room && room != roomBefore.lock()) return;
      population->SendOpponent(player, search.mode, search.opponentName);
    });
  });

  const auto addCommand = [&](const std::string& pattern, const std::string& description, auto handler) {
    server.AddCommand("bot NAME " + pattern, description, [population, handler](const Command& command) {
      handler(population->BotFor(command), command);
    });
  };
  addCommand("says PHRASE",
             "sends the player this row of the chat table; NAME \"opposite\": the bot in the player's match",
             [](Bot& bot, const Command& command) { bot.SendPhrase(int(command.Number(1))); });
  addCommand("leaves", "leaves the match", [](Bot& bot, auto&) { bot.LeaveMatch(); });
  addCommand("waits", "does nothing in the next turn, until its time is over",
             [](Bot& bot, auto&) { bot.SkipNextTurn(); });
  addCommand("cut TIME", "loses the connection for this time",
             [](Bot& bot, const Command& command) { bot.LoseConnection(double(command.Time(1)) / 1000); });
  addCommand("rematch yes", "accepts a rematch after this match",
             [](Bot& bot, auto&) { bot.SetRematch(true); });
  addCommand("rematch asks", "requests a rematch after this match",
             [](Bot& bot, auto&) { bot.SetRematch(true, /*requestsFirst=*/true); });
  addCommand("rematch no", "refuses a rematch after this match",
             [](Bot& bot, auto&) { bot.SetRematch(false); });
  addCommand("comes", "logs in, and stays free for the player", [](Bot& bot, auto&) { bot.SetOnline(true); });
  addCommand("is free", "fails if the bot plays, or has agreed to a match", [](Bot& bot, auto&) {
    if (!bot.IsFree()) throw Command::Error("the bot is not free");
  });
  addCommand("goes", "logs out, and stays offline", [](Bot& bot, auto&) { bot.SetOnline(false); });

  const auto addFriendCommand = [&](const std::string& pattern, const std::string& description,
                                    auto handler) {
    addCommand(pattern, description, [handler](Bot& bot, const Command& command) {
      handler(bot.Friend(), command.Player().Id(), command);
    });
  };
  addFriendCommand("asks", "sends the player a friend request",
                   [](BotFriend& bot, auto& id, auto&) { bot.SendFriendRequest(id); });
  addFriendCommand("gift", "sends the player a gift",
                   [](BotFriend& bot, auto& id, auto&) { bot.SendGift(id); });
  addFriendCommand(
      "writes LINE", "sends the player a chat message",
      [](BotFriend& bot, auto& id, const Command& command) { bot.SendChat(id, command.words[1]); });
  addFriendCommand(
      "challenge MODE", "challenges the player to a match",
      [](BotFriend& bot, auto& id, const Command& command) { bot.Challenge(id, int(command.Number(1))); });
  addFriendCommand("answers no", "refuses every challenge from now on",
                   [](BotFriend& bot, auto&, auto&) { bot.SetAnswer(false); });
  addFriendCommand("thinks TIME", "waits for this time before each answer to a challenge",
                   [](BotFriend& bot, auto&, const Command& command) {
                     bot.SetAnswerPause(double(command.Time(1)) / 1000);
                   });
  addFriendCommand("answers yes", "accepts every challenge from now on",
                   [](BotFriend& bot, auto&, auto&) { bot.SetAnswer(true); });

  addCommand("searches MODE", "searches for an opponent in this mode", [](Bot& bot, const Command& command) {
    bot.BecomeFree();
    bot.Search(int(command.Number(1)));
  });
}
