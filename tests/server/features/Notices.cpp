#include <charconv>

#include "core/values/Var.h"
#include "data/tables/offers/SystemRewardsData.h"
#include "data/tables/play/ExpData.h"
#include "server/features/Files.h"
#include "server/house/TestServer.h"

// What a login tells, and what a new level brings. A gift is given in the moment in which it is announced,
// and announced once.

namespace {

enum SystemReward { kForUpdating = 4, kForComingBack = 5 };  ///< rows of SystemRewards

struct NoticeState {
  std::string version;  ///< with which the player came last
  int64_t stake = 0;    ///< on the table of a match that runs
  int64_t owed = 0;     ///< coins of a match that the house has broken off
  bool updated = false;
  std::vector<CCBonus> words;  ///< gifts with the house's own words
  SAVED(NoticeState, version, stake, owed, updated, words)
};

/// The house's, not a player's.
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

/// 50 coins for each level so far, on every fifth level gems instead; and points for the VIP card. Several at
/// once add up, and all of them pay as the last one does: the game tells of one gift.
void RewardLevels(MatchOver& over) {
  constexpr int kCoins = 50, kGems = 5;
  const int last = over.account.player.lv() + 1;  // as the player counts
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

/// One match before that level.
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

  // Whose match runs while the house closes gets the fee back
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
