#include <charconv>

#include "core/values/Var.h"
#include "data/tables/offers/SystemRewardsData.h"
#include "data/tables/play/ExpData.h"
#include "server/features/Files.h"
#include "server/house/TestServer.h"

// Notices and gifts at login, and rewards for new levels. A gift is given when it is announced, and only
// once.

namespace {

enum SystemReward { kForUpdating = 4, kForComingBack = 5 };  ///< rows of SystemRewards

struct NoticeState {
  std::string version;  ///< the game's version at the last login
  int64_t stake = 0;    ///< fee of the running match
  int64_t owed = 0;     ///< fee of a cancelled match, to be returned
  bool updated = false;
  std::vector<CCBonus> words;  ///< gifts with a text from the server
  SAVED(NoticeState, version, stake, owed, updated, words)
};

/// The version settings, which are the same for all players.
struct Edition {
  int state = Var::VERSION_STATE_VALID;
  bool news = false;
};

/// "2.2.5.0" is older than "2.2.10.0".
bool IsNewer(std::string_view now, std::string_view before) {
  const auto next = [](std::string_view& text) {
    int number = 0;
    const size_t end = std::min(text.find('.'), text.size());
    std::from_chars(text.data(), text.data() + end, number);
    text.remove_prefix(std::min(end + 1, text.size()));
    return number;
  };
  while (!now.empty() || !before.empty())
    if (const int a = next(now), b = next(before); a != b) return a > b;
  return false;
}

void Announce(Account& account, CCBonus& bonus, int type, int64_t num) {
  const CCItem gift = Gift(account, -1, type, 0, num);
  bonus.set_result(Var::RESULT_OK);
  bonus.set_type(gift.type());
  bonus.set_num(gift.num());
}

void Announce(Account& account, CCBonus& bonus, SystemReward reward) {
  const auto* row = SystemRewardsData::GetSystemRewardsDataById(reward);
  if (row) Announce(account, bonus, row->m_Type, row->m_Num);
}

void Greet(const TestServer& server, const Edition& edition, LoggedIn& login) {
  auto& state = login.account.state<NoticeState>();
  auto& other = *login.answer.mutable_other();
  login.answer.set_version_state(edition.state);
  if (edition.state != Var::VERSION_STATE_VALID) login.answer.set_server_version("2.3.0");
  const bool hasUpdate = edition.state != Var::VERSION_STATE_VALID;
  if (const auto picture = hasUpdate || edition.news ? Package(server, "Update_Info") : std::nullopt) {
    other.set_upgrade_tip_state(edition.news ? 2 : 1);
    *other.mutable_upgrade_rs_file_item() = *picture;
  }

  const std::string before = std::exchange(state.version, login.request.sub_cv());
  if (std::exchange(state.updated, false) || (!before.empty() && IsNewer(state.version, before)))
    Announce(login.account, *other.mutable_client_upgrade_bonus(), kForUpdating);
  if (const int64_t owed = std::exchange(state.owed, 0))
    Announce(login.account, *other.mutable_pvp_back_bonus(), Var::ITEM_TYPE_COIN, owed);
  if (state.words.empty()) return;
  *other.mutable_server_upgrade_bonus() = state.words.front();
  state.words.erase(state.words.begin());
  Announce(login.account, *other.mutable_server_upgrade_bonus(), kForComingBack);
}

/// Gives the rewards for new levels: 50 coins times the level, or gems for every fifth level, and points for
/// the VIP card. The game shows only one gift. So the rewards for several levels are added up, and all are
/// paid in the currency of the last level.
void RewardLevels(MatchOver& over) {
  constexpr int kCoins = 50, kGems = 5;
  const int last = over.account.player.lv() + 1;  // levels are shown from 1
  const bool isFifth = last % 5 == 0;
  int gift = 0, points = 0;
  for (int level = last - over.levels + 1; level <= last; ++level) {
    gift += isFifth ? kGems : kCoins * level;
    points += (level + 20) / 20 * 2 + 8;
  }
  *over.answer.mutable_lv_up_bonus() =
      Gift(over.account, -1, isFifth ? Var::ITEM_TYPE_GEM : Var::ITEM_TYPE_COIN, 0, gift);
  *over.answer.mutable_vip_exp_item() = GiftVipPoints(over.account, points);
}

/// Sets the player's experience so that the next match reaches this level.
void SetLevel(Account& account, int64_t level) {
  int64_t exp = 0;
  for (int i = 0; i < level - 1 && i < ExpData::Datas().size(); ++i) exp += ExpData::Datas().At(i)->m_Value;
  account.player.set_exp(std::max<int64_t>(exp - 1, 0));
  account.player.set_lv(ExpData::GetLvByExp(account.player.exp()).lv);
}

}  // namespace

void Notices(TestServer& server) {
  const auto edition = std::make_shared<Edition>();
  server.on<LoggedIn>([&server, edition](LoggedIn& login) { Greet(server, *edition, login); });

  // A player whose match was running when the server closed gets the fee back
  server.on<MatchBegun>([](MatchBegun& match) { match.account.state<NoticeState>().stake = match.fee; });
  server.on<MatchOver>([](MatchOver& over) {
    over.account.state<NoticeState>().stake = 0;
    if (over.levels > 0) RewardLevels(over);
  });
  server.on<MatchBroken>([](MatchBroken& match) { match.account.state<NoticeState>().stake = 0; });
  server.on<Opened>([&server](Opened&) {
    for (const auto& [id, account] : server.Everybody()) {
      auto& state = account->state<NoticeState>();
      state.owed += std::exchange(state.stake, 0);
    }
  });

  server.AddCommand("version must", "the game is too old",
                    [edition](const Order&) { edition->state = Var::VERSION_STATE_INVALID; });
  server.AddCommand("version may", "there is a newer game",
                    [edition](const Order&) { edition->state = Var::VERSION_STATE_COMPATITABLE; });
  server.AddCommand("version newest", "as always",
                    [edition](const Order&) { edition->state = Var::VERSION_STATE_VALID; });
  server.AddCommand("news", "logins show what is new", [edition](const Order&) { edition->news = true; });
  server.AddCommand("gift update", "the next login thanks for updating",
                    [](const Order& order) { order.Player().state<NoticeState>().updated = true; });
  server.AddCommand("gift match", "the next login makes up for a match that the house broke off",
                    [](const Order& order) { order.Player().state<NoticeState>().owed += 1000; });
  server.AddCommand("gift server TITLE TEXT", "the next login brings a gift with these words",
                    [](const Order& order) {
                      CCBonus words;
                      words.set_title(order.words[0]);
                      words.set_dsp(order.words[1]);
                      words.set_dsp2("");
                      order.Player().state<NoticeState>().words.push_back(words);
                    });
  server.AddCommand("level N", "the player's next match brings this level",
                    [](const Order& order) { SetLevel(order.Player(), order.Number(0)); });
}
